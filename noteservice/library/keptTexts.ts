/**
 * When several people edit a note at once, one of their devices saves the present text as a copy before it writes over it.
 * If only the note is shared, and not its notebook, each of them sees only copies in their own account.
 */
import { md5 } from '../../core/md5';
import type { TNote } from '../../protocol/service';
import { taskGroupsIn } from '../../qdml';
import type { UserRecord } from '../accounts/accounts';
import { runCommand } from '../commands/commands';
import { BESIDE, type Copies, type Desk, type FormerText, Level } from '../desk';
import { conflict, denied } from '../failures';
import type { Service } from '../service';
import type { NoteRecord } from '.';

export function createNote(service: Service, desk: Desk, given: TNote): TNote {
  const { library, actor, guest } = desk;
  const sourceID = given.attributes?.conflictSourceNoteGuid;
  if (guest?.note && sourceID) return keepBeside(service, desk, given);
  const made = desk.createNote(given, !(sourceID && isAwaited(service, actor, sourceID, given)));
  const source = library.table<NoteRecord>('note').get(sourceID ?? '');
  if (source?.hash === made.hash && desk.levelOfNote(source) >= Level.EDIT) {
    remember(desk, source, BESIDE, made);
    keepForWriters(service, desk, source, made, given.seed);
  }
  return desk.showNote(made);
}

/**
 * Whether this is a copy of what another person has written in the note. The user's device doesn't send their own text
 * before the copy exists, so it is accepted even if the account is full.
 */
function isAwaited(service: Service, user: UserRecord, sourceID: string, copy: TNote): boolean {
  const { entities } = service;
  const source = entities.noteOf(sourceID);
  if (!source || entities.levelOf(user, sourceID) < Level.EDIT) return false;
  const library = service.library(entities.libraryOf(sourceID)!);
  const former = library.table<FormerText[]>('formerTexts').get(sourceID) ?? [];
  const present: FormerText = { hash: source.hash, by: source.attributes.lastEditorId };
  const hash = md5(copy.content ?? '');
  return [...former, present].some((text) => text.hash === hash && text.by !== user.id);
}

/**
 * Guests of a single note can't write beside it. They may only keep its present text there before they write over it, and
 * only if it has words that no copy there has yet.
 */
function keepBeside(service: Service, desk: Desk, { seed, content, notebookGuid, attributes }: TNote): TNote {
  const { library, actor } = desk;
  const source = desk.note(attributes?.conflictSourceNoteGuid, 'canUpdateMetadata');
  if (notebookGuid !== source.notebookGuid) throw denied('Note.notebookGuid');
  if (content !== source.content) throw conflict('Note.content');
  let copy = copyIn(library.notesIn(notebookGuid), desk, source, BESIDE);
  if (!copy) {
    // With a seed alone, guests could find out which other notes there are.
    copy = library.keepBeside(source, `${source.guid} ${seed}`, actor.id);
    const { accounts } = service;
    // Guests' devices can't copy the tasks, since guests may not write in this copy.
    const keeper = accounts.byID(library.owner) ?? accounts.byID(source.attributes.creatorId ?? 0);
    if (keeper) takeTasksAlong(service, keeper, copy);
  }
  remember(desk, source, BESIDE, copy);
  keepForWriters(service, desk, source, copy, seed);
  // The guest mustn't see how the owner has changed an earlier copy, either.
  return { guid: copy.guid, title: source.title, attributes: { conflictSourceNoteGuid: source.guid } };
}

/** Gives the present text of a note to all who have written in it and can't see the copy that was made. */
function keepForWriters(
  service: Service,
  desk: Desk,
  source: NoteRecord,
  copy: NoteRecord,
  seed: string | null | undefined,
): void {
  const { library, actor } = desk;
  const writers = Object.keys(library.table<Copies>('copies').get(source.guid) ?? {}).map(Number);
  for (const id of new Set([...writers, source.attributes.lastEditorId ?? 0])) {
    const writer = service.accounts.byID(id);
    if (!writer || id === actor.id) continue;
    const canSee = ({ guid }: NoteRecord) => service.entities.levelOf(writer, guid) > Level.NONE;
    if (!canSee(source) || canSee(copy)) continue;
    const own = service.library(id);
    let theirs = copyIn([...own.table<NoteRecord>('note').values()], desk, source, id);
    if (!theirs) {
      theirs = own.keepFrom(library, source, seed, actor.id);
      takeTasksAlong(service, writer, theirs);
    }
    remember(desk, source, id, theirs);
  }
}

/** The copy in which these people already find all that they have written in the note. */
function copyIn(
  notes: readonly NoteRecord[],
  { library }: Desk,
  source: NoteRecord,
  writer: string | number,
): NoteRecord | undefined {
  const known = library.table<Copies>('copies').get(source.guid)?.[writer];
  return notes.find(
    ({ guid, hash, deleted, attributes }) =>
      !deleted &&
      (known?.guid === guid
        ? known.hash === hash
        : attributes.conflictSourceNoteGuid === source.guid && hash === source.hash),
  );
}
function remember(
  { library }: Desk,
  { guid: source }: NoteRecord,
  writer: string | number,
  { guid, hash }: NoteRecord,
): void {
  const copies = library.table<Copies>('copies').get(source);
  library.put('copies', source, { ...copies, [writer]: { guid, hash } } satisfies Copies);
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
