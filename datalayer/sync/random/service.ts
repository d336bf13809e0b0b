/** What storms need from the note service. */
import type { NoteStore } from '../../../protocol/service';
import type { ResultOf } from '../../../protocol/thrift/types';
import type { Misfortune } from './trouble';

interface Caller {
  id: number;
  note<M extends keyof typeof NoteStore & string>(
    method: M,
    args?: object,
  ): Promise<ResultOf<(typeof NoteStore)[M]>>;
}
export interface StormService {
  url: string;
  service: {
    accounts: {
      create(given: { email: string; password: string }): { id: number };
      byID(id: number): { limits: object } | null | undefined;
      update(id: number, change: { limits: object }): void;
      setPassword(id: number, password: string): void;
      endSessions(userID: number, how: 'expired'): void;
      newToken(userID: number, device: string): string;
    };
    platform: { revokeAll(userID: number): void };
    library(userID: number): StormLibrary;
    entities: {
      list(
        audience: { user: number } | { note: string },
        type: number,
      ): { ref: { id: string }; [field: string]: unknown }[];
    };
    /**
     * An undefined answer means that nothing goes wrong with the call. stormsOf sets this
     * function.
     */
    switches: { chance: ((method: string, userID: number | null) => Misfortune | undefined) | undefined };
  };
  signIn(email: string): Promise<Caller>;
  withToken(token: string): Omit<Caller, 'id'>;
}
export interface StormLibrary {
  table<T>(name: string): ReadonlyMap<string, T>;
  createNote(given: { seed: string; title: string; content: string; notebookGuid?: string }): unknown;
  createNotebook(given: { seed: string; name: string }): { guid?: string | null };
  createTag(given: { seed: string; name: string }): unknown;
}
export interface ServiceNote {
  guid: string;
  title: string;
  content: string;
  hash: string;
  usn: number;
  deleted: number | null;
  notebookGuid: string;
  tagGuids: string[];
  resources: string[];
  attributes: { conflictSourceNoteGuid?: string | null };
}
/** The title that people see. */
export const titleOf = ({ title }: ServiceNote): string => title || 'Untitled';
/** A notebook or a tag. */
export interface ServiceThing {
  name: string;
  stack?: string | null;
  parentGuid?: string | null;
}
/**
 * A stack comes before a parent, and a thing with neither gives an empty place.
 */
export const placeOf = ({ stack, parentGuid }: ServiceThing): string => stack ?? parentGuid ?? '';
export interface ServiceFile {
  hash: string;
  noteGuid: string;
  active: boolean;
  usn: number;
}
/**
 * This makes a new array on each call. Trashed notes are in it too; deleted tells them apart.
 */
export const notesOf = (library: StormLibrary): ServiceNote[] => [
  ...library.table<ServiceNote>('note').values(),
];

/** Several storms can use one service, each with its own account. */
type Trouble = (method: string) => Misfortune | undefined;
/**
 * The keys are held weakly, so the troubles of a service can go once its switches are no longer
 * used.
 */
const storms = new WeakMap<object, Map<number, Trouble>>();
/**
 * The first call for a service installs one chance function, and later calls give the same map. A
 * storm joins by setting its trouble under its user's id; a user without an entry has no trouble.
 */
export function stormsOf({ switches }: StormService['service']): Map<number, Trouble> {
  let known = storms.get(switches);
  if (!known) {
    // As a const, made keeps its type inside the function below, which known, a let, wouldn't.
    const made = new Map<number, Trouble>();
    storms.set(switches, (known = made));
    // Calls without a user look under 0. The map is read at each call, so entries may be set or
    // removed while the service runs.
    switches.chance = (method, userID) => made.get(userID ?? 0)?.(method);
  }
  return known;
}
