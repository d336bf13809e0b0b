/** What the app and the page in which foreign pages are read say to each other. */

export interface ClipSource {
  html: string;
  /** What the links and pictures of the page are relative to; empty if it has none. */
  address: string;
  /** The address that was asked for. The site may have redirected it, for example to its sign-in page. */
  source: string;
  title: string;
}
export interface ClippedFile {
  /** The hash by which the clip names it. */
  hash: string;
  mime: string;
  data: Blob;
}

export type ClipperCommand =
  | { name: 'show'; source: ClipSource }
  | { name: 'file'; url: string; file: ClippedFile | null }
  /** Answered once all files have come or are known not to. */
  | { name: 'clip' };

export type ClipperMessage =
  | { name: 'title'; title: string }
  | { name: 'wanted'; url: string }
  | { name: 'shown' }
  | { name: 'clipped'; noteContent: string }
  | { name: 'failed'; reason: string };
