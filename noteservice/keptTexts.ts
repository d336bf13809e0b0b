/**
 * When two people write in a note at once, the device of one of them keeps the other's text in a copy before writing over
 * it. If a note is shared alone, each of them sees only copies in their own account.
 */
import { taskGroupsIn } from '../qdml';
import type { UserRecord } from './accounts';
import { runCommand } from './commands';
import { type Desk, Level } from './desk';
import type { NoteRecord } from './library';
import type { Service } from './service';

/** Completes a copy that a device has just made with this seed. */
export function completeCopy(service: Service, desk: Desk, copy: NoteRecord, seed: string): void {
  const { library, actor, guest } = desk;
  const source = library.table<NoteRecord>('note').get(copy.attributes.conflictSourceNoteGuid ?? '');
  if (!source || desk.levelOfNote(source) < Level.EDIT) return;
  const { creatorId, lastEditorId } = source.attributes;
  // Guests may not write in this copy, so their devices can't do it.
  const keeper = service.accounts.byID(library.owner) ?? service.accounts.byID(creatorId ?? 0);
  if (guest?.note && keeper) takeTasksAlong(service, keeper, copy);

  const writer = service.accounts.byID(lastEditorId ?? 0);
  if (!writer || writer.id === actor.id || source.hash !== copy.hash) return;
  const canSee = (note: NoteRecord) => service.entities.levelOf(writer, note.guid) > Level.NONE;
  if (!canSee(source) || canSee(copy)) return;
  const own = service.library(writer.id).keepFrom(library, source, seed);
  if (own) takeTasksAlong(service, writer, own);
}

function takeTasksAlong(service: Service, user: UserRecord, { guid, content, attributes }: NoteRecord): void {
  const taskGroupNoteLevelIDs = taskGroupsIn(content);
  if (!taskGroupNoteLevelIDs.length) return;
  const params = { noteID: guid, sourceNoteID: attributes.conflictSourceNoteGuid, taskGroupNoteLevelIDs };
  const mutationID = `tasks of ${guid}`;
  runCommand(service, user, {
    mutationID,
    name: 'taskCopyIntoNote',
    params,
    ids: {},
    timestamp: service.now(),
  });
}
