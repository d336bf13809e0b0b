/** Calls that devices may repeat because an answer got lost. Each change is carried out once. */
import type { TNote } from '../protocol/service';
import { type Call, writeReply } from '../protocol/thrift/call';
import type { MethodDef } from '../protocol/thrift/types';
import { once } from './once';
import type { CallContext } from './stores/types';

/** Calls that change nothing here, and may still be carried out only once. */
const LETTERS: ReadonlySet<string> = new Set(['sendNoteByEmail', 'fileSupportTicket']);

/**
 * What is remembered of an answer. One with a note may be long, so it is worked out again: with the note if it is still the same,
 * else with what was sent.
 */
type Remembered = string | { note: string; usn: number };
interface NoteAnswer {
  updated?: boolean;
  note?: TNote;
}
const isNoteUpdate = ({ name }: Call): boolean => name === 'updateNoteIfUsnMatches';
const noteIn = (call: Call, result: unknown): TNote | undefined => {
  if (isNoteUpdate(call)) return (result as NoteAnswer).note;
  return ['createNote', 'updateNote', 'copyNote'].includes(call.name) ? (result as TNote) : undefined;
};
function noteAgain({ desk }: CallContext, guid: string): TNote | undefined {
  try {
    return desk().showNote(desk().note(guid), true);
  } catch {
    // It was deleted for good, or isn't shared any more. The device hears of that by itself.
    return undefined;
  }
}
function workOut(
  call: Call,
  context: CallContext,
  { note: guid, usn }: { note: string; usn: number },
): unknown {
  const now = noteAgain(context, guid);
  // What others have written since isn't the answer to this change: the device would take it for its own text.
  const note = now?.updateSequenceNum === usn ? now : undefined;
  if (isNoteUpdate(call)) return { updated: true, ...(note && { note }) } satisfies NoteAnswer;
  const { seed: _, ...sent } = (call.args.note ?? {}) as TNote;
  return note ?? { ...sent, guid, updateSequenceNum: usn };
}

export function replyOnce(
  call: Call,
  method: MethodDef | undefined,
  context: CallContext,
  change: string,
  carryOut: () => unknown,
): Uint8Array {
  const { service } = context;
  let reply: Uint8Array | undefined;
  let isRefused = false;
  const remembered = once(
    service,
    `changes:${context.desk().actor.id}`,
    `${call.name} ${change}`,
    (): Remembered => {
      const result = carryOut();
      reply = writeReply(call, method, result);
      isRefused = isNoteUpdate(call) && !(result as NoteAnswer).updated;
      const note = noteIn(call, result);
      if (!note?.guid) return Buffer.from(reply).toString('base64');
      return { note: note.guid, usn: note.updateSequenceNum ?? 0 };
    },
    // Others are carried out again.
    () => !isRefused && (service.journal.hasChanges || LETTERS.has(call.name)),
  );
  if (reply) return reply;
  if (typeof remembered === 'string') return Buffer.from(remembered, 'base64');
  return writeReply(call, method, workOut(call, context, remembered));
}
