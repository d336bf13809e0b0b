/** What a library keeps of each thing. */
import type { TAccountLimits, TNoteAttributes, TNotebook, TResourceAttributes } from '../../protocol/service';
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
  /** The end of its public address. */
  publicKey?: string | null;
  /** Since when that opens; records of old don't say. */
  published?: number;
}
export interface NoteVersion {
  usn: number;
  title: string;
  updated: number;
  /** When another text took its place. */
  left: number;
}
export interface NotebookRecord extends TNotebook {
  /** The space whose own notes lie in it; nobody sees it as a notebook. */
  backs?: string;
  /** In a business. */
  creator?: number;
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
  uploaded: number;
  defaultNotebook: string;
}
export interface LibraryParts {
  journal: Journal;
  now(): number;
  limits(): TAccountLimits;
  /** The user id with which the client derives the ids of what it makes. */
  owner: number;
  /** Of a business, where everybody has a notebook of their own. */
  isShared?: boolean;
}
