/**
 * The keys of rows. A stack among the shortcuts, and each notebook under it, has one of its own, since both stand in
 * other sections as well; all others have their node's id.
 */
const inShortcuts = '+shortcut.';

/** Escapes full stops, since they separate the ids in a key. */
const escapeCollectionListId = (id: string): string => id.replaceAll('%', '%25').replaceAll('.', '%2E');
const unescaped = (text: string): string => text.replaceAll('%2E', '.').replaceAll('%25', '%');

export const shortcutStackKey = (stackID: string): string =>
  `${inShortcuts}${escapeCollectionListId(stackID)}`;
export const stackedNotebookKey = (stackID: string, notebookID: string): string =>
  `+${escapeCollectionListId(stackID)}.${escapeCollectionListId(notebookID)}`;

export function idFromCollectionListKey(key: string): string {
  if (key.startsWith(inShortcuts)) return unescaped(key.slice(inShortcuts.length));
  return key.startsWith('+') ? unescaped(key.slice(key.indexOf('.') + 1)) : key;
}
