/*
 * Runs task commands against a live test service and checks what a shared note's owner and its
 * reader end up with. The fixture makes two new accounts, a note with one task labelled 'Pack' and
 * an accepted share, then hands back helpers that send commands as either user. Tests compare the
 * labels stored for a note, the labels that reach the reader, or the refused params. One service
 * serves the whole run, so a test relies only on what its own fixture has made.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ClientVantleTypes } from '../../../protocol/vantle';
import { runCommand } from '../../commands/commands';
import { Desk } from '../../desk';
import { type TestService, testService } from '../../testClient';

const { TASK } = ClientVantleTypes.EntityType;
let running: TestService;
/**
 * Counts on across fixtures, since accounts with the same email would meet in the one service.
 */
let people = 0;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

/** Ann's note has a task, and Ben may only read it. */
function readersTask() {
  const { service } = running;
  const [ann, ben] = [0, 1].map(() =>
    service.accounts.create({ email: `${++people}@example.com`, password: 'secret1' }),
  ) as [ReturnType<typeof service.accounts.create>, ReturnType<typeof service.accounts.create>];
  const library = service.library(ann.id);
  const { guid } = library.createNote({ seed: 'x', title: 'Trip', content: '<qd-note></qd-note>' });
  const own = service
    .library(ben.id)
    .createNote({ seed: 'y', title: 'Mine', content: '<qd-note></qd-note>' });
  let runs = 0;
  const refused: object[] = [];
  const run = (user: typeof ann, name: string, params: object) => {
    // The counter keeps a repeated command from having the id of an earlier one. This id is also
    // offered for a new task or reminder, so what a taskCreate returns here can be passed on as
    // `task`.
    const id = `${name} ${user.id} ${++runs}`;
    const ids = { 'Task|': ['', id], 'Reminder|': ['', id] };
    const request = { mutationID: id, name, params, timestamp: 1000 + runs, ids };
    const { error } = runCommand(service, user, request as never);
    // Errors are only collected, so a test that expects none must look at `refused` itself.
    if (error) refused.push(params);
    return id;
  };
  const place = { container: guid, taskGroupNoteLevelID: 'g', noteLevelID: 'p' };
  const task = run(ann, 'taskCreate', { ...place, label: 'Pack' });
  const desk = new Desk(library, ann, ann.id, service.people, null);
  const share = desk.shareNote(guid, service.people.ofUser(ben).id, 0);
  new Desk(library, ben, ben.id, service.people, { note: guid }).acceptShare();
  // Lists by the note's audience. A version that a reader has made is stored under another
  // audience and doesn't show up here.
  const labels = (note: string) => service.entities.list({ note }, TASK).map(({ label }) => label);
  const asReader = (name: string, params: object) => run(ben, name, params);
  const asOwner = (name: string, params: object) => run(ann, name, params);
  const unshare = () => desk.unshareNote(share);
  /** What the reader's devices have got. */
  const received = () => service.entities.since(ben.id, 0).map(({ instance }) => instance.label);
  return {
    ...{ guid, own: own.guid, place, task, labels, received, refused, asOwner, asReader },
    ...{ library, desk, reader: ben, unshare },
  };
}

test('who may only read changes no task, also when the version of their own is gone', () => {
  const { guid, place, task, labels, asReader } = readersTask();
  asReader('taskDelete', { task });
  // The first delete made a version for the reader and removed it. Now its id is known but has no
  // task, so lateVersion gives null and nothing happens.
  asReader('taskDelete', { task });
  expect(labels(guid)).toEqual(['Pack']);
  asReader('taskCreate', { ...place, label: 'Pack all' });
  asReader('taskUpdate', { task, label: 'Unpack' });
  expect(labels(guid)).toEqual(['Pack']);
});

test('a task that a reader has deleted doesn’t come along into a note of their own', () => {
  const { guid, own, task, labels, asReader } = readersTask();
  asReader('taskDelete', { task });
  // The owner's 'Pack' is still in the source note, but is skipped because the id of the reader's
  // version is already known.
  asReader('taskCopyIntoNote', { noteID: own, sourceNoteID: guid, taskGroupNoteLevelIDs: ['g'] });
  expect(labels(own)).toEqual([]);
});

test('who may no longer read a note takes along its tasks as they were then', () => {
  const { guid, own, place, task, labels, unshare, asOwner, asReader } = readersTask();
  unshare();
  asOwner('taskUpdate', { task, label: 'Call the lawyer' });
  const later = asOwner('taskCreate', { ...place, label: 'Sue them' });
  for (const one of [task, later])
    asReader('taskMove', { task: one, destNoteID: own, destTaskGroupNoteLevelID: 'g' });
  // The first move brings 'Pack', the label from when access ended. The later task isn't among
  // those the reader had, so nothing arrives for it.
  expect([guid, own].map(labels)).toEqual([['Call the lawyer', 'Sue them'], ['Pack']]);
});

test('guests of a notebook don’t get the tasks of another one that was deleted', () => {
  const { library, desk, reader, received, place, asOwner } = readersTask();
  const home = library.defaultNotebook.guid!;
  desk.share(home, desk.people.ofUser(reader).id, 0);
  new Desk(library, reader, reader.id, desk.people, { notebook: home }).acceptShare();
  const diary = library.createNotebook({ name: 'Diary' }).guid!;
  const { guid: container } = library.createNote({ title: 'Monday', notebookGuid: diary });
  asOwner('taskCreate', { ...place, container, label: 'Call the lawyer' });
  library.expungeNotebook(diary);
  expect(received()).not.toContain('Call the lawyer');
  library.updateNote({ guid: container, active: true });
  // Shows that the check before the note's return could have failed: the same label does reach the
  // guest now.
  expect(received()).toContain('Call the lawyer');
});

test('a reader’s words from before go into a note of their own, though the owner has found others', () => {
  const { guid, own, task, labels, asOwner, asReader } = readersTask();
  asOwner('taskUpdate', { task, label: 'Pack all' });
  // The present label is 'Pack all', not 'Pack', but this isn't refused, as the words go into the
  // reader's own version.
  asReader('taskUpdate', { task, label: 'Pack two', formerLabel: 'Pack' });
  asReader('taskCopyIntoNote', { noteID: own, sourceNoteID: guid, taskGroupNoteLevelIDs: ['g'] });
  expect([guid, own].map(labels)).toEqual([['Pack all'], ['Pack two']]);
});

test('where one of two wordings is empty, the other stays without a question', () => {
  const { guid, task, labels, refused, asOwner } = readersTask();
  const reword = (label: string, formerLabel?: string) => {
    asOwner('taskUpdate', { task, label, formerLabel });
    return labels(guid)[0];
  };
  // The empty label is dropped because 'Pack all' is neither 'Pack' nor empty, yet no conflict is
  // answered for empty words.
  expect([reword('Pack all'), reword('', 'Pack')]).toEqual(['Pack all', 'Pack all']);
  // Without a former label, '' is simply stored. An empty present label never counts as reworded,
  // so 'Pack two' gets in.
  expect([reword(''), reword('Pack two', 'Pack')]).toEqual(['', 'Pack two']);
  expect(refused).toEqual([]);
});

test('words that were written before those of others were seen don’t overwrite them', () => {
  const { guid, task, labels, refused, asOwner } = readersTask();
  // The third pair still starts from 'Pack' when the task says 'Pack it all', so it alone is
  // refused.
  for (const [formerLabel, label] of [
    ['Pack', 'Pack all'],
    ['Pack all', 'Pack it all'],
    ['Pack', 'Pack two'],
  ])
    asOwner('taskUpdate', { task, label, formerLabel });
  expect(labels(guid)).toEqual(['Pack it all']);
  expect(refused).toMatchObject([{ label: 'Pack two' }]);
});
