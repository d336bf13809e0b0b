import { qdmlToSnippet, SNIPPET_LENGTH } from './plainText';

/** What is known of a note wherever it is named. */
export interface NamedNote {
  label: string;
  isUntitled: boolean;
  /** The first words of its text; null while they aren't known. */
  snippet: string | null;
}
const LONGEST_NAME = 60;
/** Rows that are narrow or have large type have no room for more. */
const LONGEST_ABOVE_PREVIEW = 32;

/**
 * What people call a note: its title, or else its first line. `snippet` is then the text after that. Nothing of this is
 * stored.
 */
export function nameOf(
  { label, isUntitled, snippet }: NamedNote,
  longest = LONGEST_NAME,
): { title: string; snippet: string } {
  if (!isUntitled || !snippet) return { title: label, snippet: snippet ?? '' };
  const [first = '', ...others] = snippet.split(' · ');
  if (first.length <= LONGEST_NAME) return { title: first, snippet: others.join(' · ') };
  // Where words have no spaces between them, it ends within them, but not within an emoji.
  const start = first.slice(0, longest).replace(/\s+\S*$|[\ud800-\udbff]$/, '');
  // The ellipsis never stands alone on the next line.
  return { title: `${start}\u00a0…`, snippet: snippet.slice(start.length).trimStart() };
}

/** The same where the preview stands below the name, so that the words between them can be read. */
export const nameAbovePreview = (note: NamedNote) => nameOf(note, LONGEST_ABOVE_PREVIEW);

/** The same for those who have the whole text. `ofTasks` are the names of its tasks, which stand for its words if it has none. */
export function nameByText(label: string, isUntitled: boolean, qdml: string, ofTasks = ''): string {
  if (!isUntitled) return label;
  return nameOf({ label, isUntitled, snippet: qdmlToSnippet(qdml, SNIPPET_LENGTH) || ofTasks }).title;
}
