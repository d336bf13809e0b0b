/** What is stored of shares and spaces, and of the texts of shared notes. */
import type { TWorkspaceResponse } from '../../protocol/service';

export interface Share {
  person: number;
  privilege: number;
  sharer: number;
  created: number;
  updated: number;
  /** When the recipient accepted it. */
  joined?: number;
}
export interface ShareRecord extends Share {
  id: number;
  globalId: string;
  notebookGuid: string;
}
export interface NoteShareRecord extends Share {
  noteGuid: string;
}
export interface SpaceRecord {
  usn: number;
  workspace: NonNullable<TWorkspaceResponse['workspace']>;
  members: Record<
    number,
    { guid: string; privilege: number; sharer: number; created: number; updated: number }
  >;
  /** Users who have opened it, and those who have asked for access. */
  viewed: number[];
  requests: Record<number, number>;
}
/**
 * The copies in which people find what they have written in a singly shared note: those who see its notebook find one
 * beside the note, all others in their own account, by their ids. Null if they have written more since.
 */
export type Copies = Readonly<Record<string, { guid: string; hash: string } | null>>;
export const BESIDE = 'beside';
/** A text that stood in a singly shared note, and who had written it last. */
export interface FormerText {
  hash: string;
  by: number | null | undefined;
}
export interface Guest {
  notebook?: string;
  note?: string;
}
