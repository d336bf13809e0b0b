/**
 * The service worker puts what is shared here: a folder for each, whose description is written last. Systems hand over less
 * than the longest text; only a web page would send more, to keep the app busy.
 */
export const SHARED_IN = {
  folder: 'documents/shared-in',
  about: 'about.json',
  marks: 'marks.json',
  longestText: 1_000_000,
};

interface SharedFile {
  /** Of a copy that belongs to this app. */
  path: string;
  name: string;
  mime: string;
  size: number;
}
/** What the app has found out about a shared thing. */
export interface SharedMarks {
  /** Who was signed in when the app first saw it. It is for nobody else. */
  owner?: number;
  /** The user was asked about it before, and the app may have ended while it drew a picture of it. */
  isShown?: boolean;
  /** What the page at its address calls itself; empty from the moment at which it is asked. */
  pageTitle?: string;
  /** What the user has written as the title of its note. */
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
   * The id of what has opened the app, for the first caller. `read` answers null for it when there was no room to keep
   * it, of which the user should hear.
   */
  takeOpened(): string | null;
  /** The ids, oldest first. */
  list(): Promise<string[]>;
  read(id: string): Promise<SharedThing | null>;
  /** Adds to what is known about it. */
  mark(id: string, marks: SharedMarks): Promise<void>;
  /** With its files: copy before what is still needed. */
  remove(id: string): Promise<void>;
}
