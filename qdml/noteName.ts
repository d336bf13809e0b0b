import { qdmlToSnippet } from './plainText';

/** What is known of a note wherever it is named. */
export interface NamedNote {
  label: string;
  isUntitled: boolean;
  /** The first words of its text; null while they aren't known. */
  snippet: string | null;
}
const LONGEST_NAME = 60;
/** Of a longer line. Lists show the text from there on, and rows that are narrow or have large type have no room for more. */
const SHORTENED_NAME = 32;
const NAME_SNIPPET = 160;

/**
 * What people call a note: its title, or else its first line. `snippet` is then the text after that. Nothing of this is
 * stored.
 */
export function nameOf({ label, isUntitled, snippet }: NamedNote): { title: string; snippet: string } {
  if (!isUntitled || !snippet) return { title: label, snippet: snippet ?? '' };
  const [first = '', ...others] = snippet.split(' · ');
  if (first.length <= LONGEST_NAME) return { title: first, snippet: others.join(' · ') };
  const start = first.slice(0, SHORTENED_NAME).replace(/\s+\S*$/, '');
  // The ellipsis never stands alone on the next line.
  return { title: `${start}\u00a0…`, snippet: snippet.slice(start.length).trimStart() };
}

/** The same for those who have the whole text. */
export const nameByText = (label: string, isUntitled: boolean, qdml: string): string =>
  isUntitled ? nameOf({ label, isUntitled, snippet: qdmlToSnippet(qdml, NAME_SNIPPET) }).title : label;
