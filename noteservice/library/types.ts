/** What a library stores for each thing. */
import type { TNoteAttributes, TNotebook, TResourceAttributes } from '../../protocol/service';
import type { Limits } from '../accounts/accountLimits';
import type { Uploads } from '../accounts/uploads';
import type { Journal } from '../journal';

export interface NoteRecord {
  guid: string;
  usn: number;
  title: string;
  content: string;
  hash: string;
  created: number;
  updated: number;
  deleted: number | null;
  notebookGuid: string;
  tagGuids: string[];
  attributes: TNoteAttributes;
  appData: Record<string, string>;
  resources: string[];
  /** The last part of its public address. */
  publicKey?: string | null;
  /** The user who has published it. */
  publishedBy?: number;
  /** When it was published. Old records don't have this. */
  published?: number;
  /** The guest who has changed it last, and what their own account counted then. */
  guestChange?: { by: number; count: number };
  /** It came to the trash with a notebook that is gone, so the readers of the present one don't see it there. */
  isFromGone?: boolean;
}
export interface NoteVersion {
  usn: number;
  title: string;
  updated: number;
  /** When another text replaced it. */
  left: number;
}
export interface NotebookRecord extends TNotebook {
  /** The space whose own notes are in it. It is never shown as a notebook. */
  backs?: string;
  /** Only in a business. */
  creator?: number;
  /** Who has taken it over from its creator. */
  keeper?: number;
  /** Whether it was made as the one that its creator always has. */
  isHome?: boolean;
}
export interface ResourceRecord {
  guid: string;
  usn: number;
  noteGuid: string;
  hash: string;
  size: number;
  mime: string;
  width: number;
  height: number;
  active: boolean;
  attributes: TResourceAttributes;
  appData: Record<string, string>;
}
export interface Meta {
  usn: number;
  defaultNotebook: string;
}
export interface LibraryParts {
  journal: Journal;
  now(): number;
  limits(): Limits;
  uploads: Uploads;
  /** The user id from which clients derive the ids of what they create. */
  owner: number;
  /** The name of its notebook, if the library is new. */
  firstNotebook?: string | undefined;
  /** The library of a business, where each member has their own notebook. */
  isShared?: boolean;
}
