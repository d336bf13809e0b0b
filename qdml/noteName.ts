import { qdmlToSnippet } from './plainText';

/** What is known of a note wherever it is named. */
export interface NamedNote {
  label: string;
  isUntitled: boolean;
  /** The first words of its text; null while they aren't known. */
  snippet: string | null;
}
const LONGEST_NAME = 60;
const NAME_SNIPPET = 160;

/**
 * What people call a note: its title, or else its first line, which then isn't shown again below the name. Nothing of this
 * is stored.
 */
export function nameOf({ label, isUntitled, snippet }: NamedNote): { title: string; snippet: string } {
  if (!isUntitled || !snippet) return { title: label, snippet: snippet ?? '' };
  const [first = '', ...others] = snippet.split(' · ');
  return first.length > LONGEST_NAME
    ? { title: `${first.slice(0, LONGEST_NAME).replace(/\s+\S*$/, '')} …`, snippet }
    : { title: first, snippet: others.join(' · ') };
}

/** The same for those who have the whole text. */
export const nameByText = (label: string, isUntitled: boolean, qdml: string): string =>
  isUntitled ? nameOf({ label, isUntitled, snippet: qdmlToSnippet(qdml, NAME_SNIPPET) }).title : label;
