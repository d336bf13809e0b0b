/** Calls that devices may repeat because an answer got lost. Each change is carried out once. */
import { fromHex, toHex } from '../../core/hex';
import type { TNote } from '../../protocol/service';
import { type Call, writeReply } from '../../protocol/thrift/call';
import type { MethodDef } from '../../protocol/thrift/types';
import { once } from '../commands/once';
import type { CallContext } from './types';

/** Writes a file instead of a record, and may still be carried out only once. */
const TICKET = 'fileSupportTicket';

/** What only the first answer knew of a note. The rest comes from the request, or from the note as it is now. */
type NoteThen = Required<Pick<TNote, 'guid' | 'updateSequenceNum' | 'contentLength'>> &
  Pick<TNote, 'guestUpdateCount'> & { hash: string; editor?: number | null };
/** What is stored of an answer. A note may be long, so an answer with a note is composed again. */
type Remembered = string | NoteThen;
interface NoteAnswer {
  updated?: boolean;
  note?: TNote;
}
const isNoteUpdate = ({ name }: Call): boolean => name === 'updateNoteIfUsnMatches';
const noteIn = (call: Call, result: unknown): TNote | undefined => {
  if (isNoteUpdate(call)) return (result as NoteAnswer).note;
  return ['createNote', 'updateNote', 'copyNote'].includes(call.name) ? (result as TNote) : undefined;
};
function presentNote({ desk }: CallContext, guid: string): TNote | undefined {
  try {
    return desk().showNote(desk().note(guid));
  } catch {
    // It was deleted for good, or isn't shared any more. The device hears of that by itself.
    return undefined;
  }
}
/** Confirms the device's change. The device fetches later changes by others as usual. */
function workOut(call: Call, context: CallContext, { hash, editor, ...then }: NoteThen): unknown {
  const present = presentNote(context, then.guid!);
  const isSame = present?.updateSequenceNum === then.updateSequenceNum;
  const { seed: _, content: __, ...sent } = (call.args.note ?? {}) as TNote;
  // Guests tell by the last editor and the count whether the text is theirs, also if they can't see the note any more.
  const attributes = { ...present?.attributes, ...sent.attributes, lastEditorId: editor };
  const note = isSame ? present : { ...present, ...sent, ...then, attributes, contentHash: fromHex(hash) };
  return isNoteUpdate(call) ? { updated: true, note } : note;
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
      const { guid, updateSequenceNum = 0, contentLength = 0, contentHash, guestUpdateCount } = note;
      const hash = toHex(contentHash ?? new Uint8Array());
      const editor = note.attributes?.lastEditorId;
      return { guid, updateSequenceNum, contentLength, guestUpdateCount, hash, editor };
    },
    // Calls that have changed nothing can simply be carried out again.
    () => !isRefused && (service.journal.hasChanges || call.name === TICKET),
  );
  if (reply) return reply;
  if (typeof remembered === 'string') return Buffer.from(remembered, 'base64');
  return writeReply(call, method, workOut(call, context, remembered));
}
