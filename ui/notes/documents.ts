/*
 * Holds the queries for a page of the note list, for one row and for the number of notes, with the
 * types of their answers. The list query brings only an id, label and update time for a note; a
 * row's details are asked for by id. The types are written by hand beside the query texts, and
 * TypeScript doesn't compare the two, so a field has to be changed in both.
 */
import { gql } from '../data/client';

export interface ListedNote {
  id: string;
  label: string;
  updated: number;
}
export interface NotePage {
  list: ListedNote[];
  numPriorItems: number;
  numRemainingItems: number;
  prevPageKey: string | null;
  nextPageKey: string | null;
  updateNumber: number;
}
export interface NoteListVariables extends Record<string, unknown> {
  sorts: readonly { field: string; order: 'ASC' | 'DESC' }[];
  filters: readonly Record<string, unknown>[];
  pageInfo?: { pageSize: number; startKey: string | null };
}
export const notesQuery = gql<NotePage, NoteListVariables>(`
  query Notes($sorts: [NoteSort], $filters: [NoteFilter], $pageInfo: IndexPageInfo) {
    NoteList(sorts: $sorts, filters: $filters, pageInfo: $pageInfo) {
      list { id label updated }
      numPriorItems
      numRemainingItems
      prevPageKey
      nextPageKey
      updateNumber
    }
  }
`);

export interface RowNote {
  label: string;
  snippet: string | null;
  thumbnailUrl: string | null;
  created: number;
  updated: number;
  deleted: number | null;
  shareCount: number;
  Attributes: {
    Reminder: {
      reminderTime: number | null;
      reminderOrder: number | null;
      reminderDoneTime: number | null;
    } | null;
    Share: { shareDate: number | null } | null;
  };
  tags: { label: string }[];
}
export const noteRowQuery = gql<RowNote, { id: string }>(`
  query NoteRow($id: String!) {
    Note(id: $id) {
      label
      snippet
      thumbnailUrl
      created
      updated
      deleted
      shareCount
      Attributes { Reminder { reminderTime reminderOrder reminderDoneTime } Share { shareDate } }
      tags { label }
    }
  }
`);
/**
 * Typed as the bare number, not as the nested object that the query text spells out.
 */
export const noteCountQuery = gql<number>('{ NotesNotInTrash { count } }');
