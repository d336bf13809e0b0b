/**
 * Where the service worker puts what other apps share: a folder for each thing, in which the description is written last. No
 * system shares more than `longestText`. Only a web page would, to keep the app busy.
 */
export const SHARED_IN = {
  folder: 'documents/shared-in',
  about: 'about.json',
  marks: 'marks.json',
  longestText: 1_000_000,
};

interface SharedFile {
  /** The path of a copy that belongs to this app. */
  path: string;
  name: string;
  mime: string;
  size: number;
}
/** What the app has found out about a shared thing. */
export interface SharedMarks {
  /** The user who was signed in when the app first saw it. Nobody else gets to see it. */
  owner?: number;
  /** Whether the user was asked about it before. The app may have crashed while it drew the picture. */
  isShown?: boolean;
  /** The title of the page at its address. Empty while it is being fetched. */
  pageTitle?: string;
  /** The title that the user has typed for the note. */
  typedTitle?: string;
}
/** What was shared into the app in one go, from any app or page. */
export interface SharedThing extends SharedMarks {
  id: string;
  time: number;
  title: string;
  text: string;
  url: string;
  files: readonly SharedFile[];
}
/** Keeps what other apps share until it is removed, whichever user is signed in and however often the app ends. */
export interface SharedIn {
  /**
   * Returns the id of the thing that has opened the app, to the first caller only. If there was no room to keep it, `read`
   * returns null for this id, and the user should be told.
   */
  takeOpened(): string | null;
  /** The ids, oldest first. */
  list(): Promise<string[]>;
  read(id: string): Promise<SharedThing | null>;
  /** Adds to what the app has found out about it. */
  mark(id: string, marks: SharedMarks): Promise<void>;
  /** Also deletes its files. Copy those that are still needed before. */
  remove(id: string): Promise<void>;
}
