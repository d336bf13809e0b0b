/** What the page measures with each store, so that all of them do the same work on the same notes. */

export interface Note {
  id: string;
  label: string;
  created: number;
  updated: number;
  notebook: string;
  tags: string[];
  snippet: string;
}
export interface Row {
  id: string;
  label: string;
  updated: number;
}
export interface Data {
  notebooks: string[];
  tags: string[];
  notes: Note[];
}

export interface Contender {
  open(): Promise<void>;
  /** Resolves when all notes are on disk. */
  download(data: Data): Promise<void>;
  /** A page of 500 notes from `start` on, the newest first. */
  byUpdated(start: number): Promise<Row[]>;
  /** The notes of one notebook by their titles. */
  byLabel(notebook: string, start: number): Promise<Row[]>;
  /** Follows the newest 500, the first 500 of a notebook by title and the 500 created last. */
  follow(notebook: string, onChange: (list: number, rows: readonly Row[]) => void): Promise<() => void>;
  retitle(id: string, label: string): Promise<void>;
}

export const PAGE = 500;
export const fetchData = async (): Promise<Data> => (await fetch('/data.json')).json() as Promise<Data>;
