/** Ways to break synchronization. The storm must notice each of them, or it would not notice a fault of our own either. */
import type { SqlDatabase } from '../host/types';
import { noteStore } from '../noteservice/stores/note';
import { utilityStore } from '../noteservice/stores/utility';
import type { TNote, TSyncChunk } from '../protocol/service';

/**
 * The loose index signature lets any method be picked by its name, and the `undefined` in it is
 * why callers write `!`.
 */
type Method = (args: Record<string, never>, call: never) => unknown;
type Store = Record<string, Method | undefined>;
/**
 * The casts change only the types: these are the same objects that the stores export, so a
 * replaced method is met by whoever calls it through them.
 */
const notes = noteStore as unknown as Store;
const utility = utilityStore as unknown as Store;

/** Puts something between a method of the service and its caller. */
function bend(
  store: Store,
  name: string,
  change: (own: () => unknown, args: never, call: never) => unknown,
): void {
  // The earlier method is kept in the closure before it's replaced, so `own` still reaches it. It
  // gets the same `args` object, so whatever `change` alters in there before calling `own` is what
  // the service sees.
  const method = store[name]!;
  store[name] = (args, call) => change(() => method(args, call), args as never, call);
}
/**
 * Changes a chunk in place after the service has made it. The filter tells the directions apart: a
 * forward walk loses the first note of a chunk, one in `reverseOrder` the last.
 */
const chunks = (change: (chunk: TSyncChunk, filter: { reverseOrder?: boolean }) => void) => () =>
  bend(notes, 'getFilteredSyncChunk', (own, { filter }: { filter: { reverseOrder?: boolean } }) => {
    const chunk = own() as TSyncChunk;
    change(chunk, filter);
    return chunk;
  });
const sometimes = (often: number) => Math.random() < often;

/**
 * Both parts are optional: `begin` bends the stores, while `onKill` works on a database.
 */
export interface Sabotage {
  begin?(): void;
  /** Done to what a killed program has left on disk. */
  onKill?(database: SqlDatabase): void;
}
export const sabotages: Readonly<Record<string, Sabotage>> = {
  'a conflict leaves no copy': {
    // Answers with the existing note under its own guid and never calls `own`, so no copy comes
    // into being.
    begin: () =>
      bend(notes, 'copyNote', (_own, { noteGuid }: { noteGuid: never }, call) =>
        notes.getNote!({ guid: noteGuid }, call),
      ),
  },
  'a creation whose answer was lost is repeated under a new name': {
    begin: () =>
      bend(notes, 'createNote', (own, { note }: { note: TNote }) => {
        try {
          return own();
        } catch {
          // The new seed is set on the note that `own` passes on, so the second call differs from
          // the first. If that fails too, the caller gets the error.
          note.seed = `${Math.random()}`;
          return own();
        }
      }),
  },
  'the last one to write wins': {
    begin: () =>
      bend(utility, 'updateNoteIfUsnMatches', (own, { note }: { note: TNote }, call) => {
        // If the client sends 7 and 12 is stored, the request goes on with 12, so a stale change
        // no longer looks stale.
        const stored = notes.getNote!({ guid: note.guid as never }, call) as TNote;
        note.updateSequenceNum = stored.updateSequenceNum!;
        return own();
      }),
  },
  'a change is acknowledged but not made': {
    begin: () =>
      bend(utility, 'updateNoteIfUsnMatches', (own, { note }: { note: TNote }) => {
        // About one in twenty updates with content loses it before the service is called; the
        // other fields still go through.
        if (note.content && sometimes(0.05)) delete note.content;
        return own();
      }),
  },
  'deletions are not announced': { begin: chunks((chunk) => delete chunk.expungedNotes) },
  'a chunk forgets a note': {
    begin: chunks(
      (chunk, { reverseOrder }) => void (!reverseOrder && sometimes(0.2) && chunk.notes?.shift()),
    ),
  },
  'the walk backwards steps over a note': {
    begin: chunks((chunk, { reverseOrder }) => void (reverseOrder && sometimes(0.5) && chunk.notes?.pop())),
  },
  'a killed program forgets what was unsent': { onKill: (database) => database.exec('delete from pending') },
  'a text loses its last line on the way': {
    begin: () =>
      bend(notes, 'getNoteWithResultSpec', (own) => {
        // Only a last `div` without tags inside is cut: `<div>a</div><div>b</div></qd-note>`
        // becomes `<div>a</div></qd-note>`.
        const note = own() as TNote;
        if (note.content) note.content = note.content.replace(/<div>[^<]*<\/div><\/qd-note>$/, '</qd-note>');
        return note;
      }),
  },
  'a note that is written on stays in the trash': {
    begin: () =>
      bend(utility, 'updateNoteIfUsnMatches', (own, { note }: { note: TNote }) => {
        // Only a true `active` is dropped, so a note can still be moved to the trash with false.
        if (note.active) delete note.active;
        return own();
      }),
  },
};
