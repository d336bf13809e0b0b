/**
 * Two devices and the service, with lost answers, dropped connections and killed apps at random. Each edit writes a
 * unique word. At the end every word that wasn't deleted must be there, and nothing twice.
 * FIRST and SEEDS choose other runs: FIRST=1000 SEEDS=600 npx vitest run --project unit chance
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import type { NoteRecord } from '../../noteservice/library';
import { type TestDevice, type TestService, testDevice, testService, trc } from '../../test/device';
import { PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { NodeRecord } from '../contracts/graph';
import { OfflineContentStrategy } from '../contracts/plugins';
import { decodeAuthData } from '../service';
import { fetchAndCacheNoteContentData } from './noteContent';

const first = Number(process.env.FIRST ?? 1);
const count = Number(process.env.SEEDS ?? 25);
const STEPS = 40;

let service: TestService;
beforeAll(async () => {
  service = await testService();
});
afterAll(() => service.close());

/**
 * Random numbers that depend on the seed alone, so that a failed run can be repeated. The state is
 * kept to 32 bits, and `>>> 0` makes the result unsigned before the division, which puts `next` at
 * 0 or above and below 1. `pick` needs a list that isn't empty, otherwise it returns undefined in
 * spite of its type.
 */
function chance(seed: number) {
  let state = seed;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
  return { next, pick: <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)]! };
}

/** What the editor shows: the text on the device, else the service's. */
async function textOf(device: TestDevice, id: string): Promise<string | null> {
  const { store, thriftComm, localSettings } = device;
  const cached = await store.combined.getNodeCachedField(
    trc(),
    null,
    { id, type: 'Note' },
    'content.content',
  );
  const text = cached?.values['content.content'];
  // A stale text is passed over, because an edit based on it would start from the wrong words. If
  // the service can't be asked either, the result is null and the caller skips its step.
  if (typeof text === 'string' && !cached?.isStale) return text;
  const auth = decodeAuthData((await device.metadata()).authToken ?? null);
  const { NONE } = OfflineContentStrategy;
  return fetchAndCacheNoteContentData(
    trc(),
    thriftComm,
    auth,
    id,
    PERSONAL_USER_CONTEXT,
    store,
    localSettings,
    NONE,
  ).catch(() => null);
}
const wordsIn = (text: string): string[] => text.match(/w\d+/g) ?? [];
/**
 * Sorting by label and version makes a pick independent of the order in which the store lists its
 * nodes.
 */
const byLabel = (a: NodeRecord, b: NodeRecord) => (a.label + a.version < b.label + b.version ? -1 : 1);

type Change = [mutator: string, params: Record<string, unknown>];
/** All other changes that a user can make on the device. */
async function changes(
  device: TestDevice,
  note: string,
  step: number,
  pick: ReturnType<typeof chance>['pick'],
) {
  // Gives a function that draws anew at each call, or null if there is no such node. Two draws in
  // one change may hit the same node, for example a tag that is to become its own child.
  const of = async (type: Parameters<TestDevice['all']>[0]) => {
    const nodes = (await device.all(type)).sort(byLabel);
    return nodes.length ? () => pick(nodes).id : null;
  };
  const notebook = (await of('Notebook'))!;
  const [tag, stack, shortcut] = [await of('Tag'), await of('Stack'), await of('Shortcut')];
  // Differs for each step: step 7 gives `571`, step 12 gives `5121`.
  const weight = `5${step}1`;
  // All entries are built before one is picked, so each draw in them uses up a random number even
  // if its change isn't chosen. Adding or moving an entry therefore changes what a given seed
  // does. Names such as `same1` return every third step, so that both devices come to create
  // things with equal names.
  const list: Change[] = [
    ['tagCreate', { name: `same${step % 3}`, note }],
    ['notebookCreate', { label: `same${step % 3}` }],
    ['noteSetLabel', { note, label: `l${step}` }],
    ['noteMoveInternal', { note, targetContainer: notebook() }],
    ['notebookRename', { notebook: notebook(), label: `r${step}` }],
    ['notebookDelete', { notebook: notebook() }],
    ['stackCreate', { name: `s${step % 4}`, notebook: notebook() }],
    ['savedSearchCreate', { label: `q${step}`, query: 'x' }],
    ['shortcutCreate', { source: note, weight }],
    ['shortcutCreate', { source: notebook(), weight }],
    ['noteSetReminder', { note, reminderTime: step * 1000 }],
    ['noteSetLocation', { note, latitude: 0, longitude: step }],
    ['noteDelete', { note }],
    ['noteExpunge', { note }],
  ];
  if (tag)
    list.push(
      ['tagAddNote', { tag: tag(), note }],
      ['tagRemoveNote', { tag: tag(), note }],
      ['tagDelete', { tag: tag() }],
      ['tagSetName', { tag: tag(), name: `x${step}` }],
      ['tagAddChildTag', { parent: tag(), child: tag() }],
      ['tagRemoveParent', { tag: tag() }],
    );
  if (stack)
    list.push(
      ['stackRename', { stack: stack(), name: `s${step % 4}` }],
      ['stackDelete', { stack: stack() }],
      ['stackRemoveNotebook', { notebook: notebook() }],
    );
  if (shortcut) list.push(['shortcutRemove', { id: shortcut() }]);
  return list;
}

/**
 * Takes the first edge at the port and reads its source; without an edge the result is null, which
 * is also what the service's side gives for a missing parent.
 */
const parentOf = ({ inputs }: NodeRecord, port = 'parent') =>
  Object.values(inputs[port] ?? {})[0]?.srcID ?? null;
/**
 * Sorts the given list itself and returns it. Both sides need the same order, since they are
 * compared as lists.
 */
const inOrder = <T extends { id?: unknown }>(list: T[]) => list.sort((a, b) => (a.id! < b.id! ? -1 : 1));

async function stateOf(device: TestDevice) {
  const of = async <T extends object>(
    type: Parameters<TestDevice['all']>[0],
    more: (node: NodeRecord) => T = () => ({}) as T,
  ) => inOrder((await device.all(type)).map((node) => ({ id: node.id, label: node.label, ...more(node) })));
  return {
    notes: await of('Note', (node) => ({
      hash: (node.NodeFields.content as { hash: string }).hash,
      isDeleted: Boolean(node.NodeFields.deleted),
      parent: parentOf(node),
      tags: Object.values(node.outputs.tags ?? {})
        .map((edge) => edge.dstID)
        .sort(),
    })),
    notebooks: await of('Notebook', (node) => ({ stack: parentOf(node, 'stack') })),
    tags: await of('Tag', (node) => ({ parent: parentOf(node) })),
    searches: await of('SavedSearch'),
  };
}
/**
 * Brings the service's records into the same shape as `stateOf`, so that the two can be compared
 * directly. A stack is only a name on the notebook there, while the device has a node for it,
 * hence the `Stack:` in front.
 */
function stateOfService(userID: number) {
  const of = <T>(name: string, more: (record: never) => T): T[] =>
    [...service.service.library(userID).table(name).values()].map((record) => more(record as never));
  type Named = { guid: string; name: string; stack?: string; parentGuid?: string };
  return {
    notes: inOrder(
      of('note', (n: NoteRecord) => ({
        id: n.guid,
        label: n.title,
        hash: n.hash,
        isDeleted: Boolean(n.deleted),
        parent: n.notebookGuid,
        tags: [...n.tagGuids].sort(),
      })),
    ),
    notebooks: inOrder(
      of('notebook', (n: Named) => ({
        id: n.guid,
        label: n.name,
        stack: n.stack ? `Stack:${n.stack}` : null,
      })),
    ),
    tags: inOrder(of('tag', (n: Named) => ({ id: n.guid, label: n.name, parent: n.parentGuid ?? null }))),
    searches: inOrder(of('search', (n: Named) => ({ id: n.guid, label: n.name }))),
  };
}

/**
 * Counts over all seeds. The test reads it at the end to see that the runs really met these
 * troubles.
 */
const happened = { conflicts: 0, lostAnswers: 0, drops: 0, restarts: 0 };

async function run(seed: number): Promise<void> {
  const { next, pick } = chance(seed);
  const user = service.newUser();
  const devices = [await testDevice(service, user), await testDevice(service, user)] as const;
  const written: string[] = [];
  const deleted = new Set<string>();
  // About a quarter of this user's calls fail. Of those, 70 percent lose only the answer, after
  // the service has done the work, and the rest are dropped before it. The user is compared first,
  // so that calls of others use up no random numbers.
  service.service.switches.chance = (_method, who) => {
    if (who !== user || next() > 0.25) return undefined;
    const isLost = next() < 0.7;
    happened[isLost ? 'lostAnswers' : 'drops']++;
    return { drop: isLost ? 'after' : 'before' };
  };

  for (let step = 0; step < STEPS; step++) {
    const device = pick(devices);
    const notes = (await device.all('Note')).filter((note) => !note.NodeFields.deleted).sort(byLabel);
    const word = `w${step}`;
    // One number chooses the step: 10 percent create a note, 40 edit one, 15 make another change,
    // 3 restart the app, 17 push and 15 pull. Without a note on the device, the step creates one.
    const choice = next();
    if (choice < 0.1 || notes.length === 0) {
      written.push(word);
      const noteContent = `<qd-note><div>${word}</div></qd-note>`;
      await device.run('noteCreate', { label: `t${step}`, noteContent });
    } else if (choice < 0.5) {
      const note = pick(notes).id;
      const before = await textOf(device, note);
      // Reading the text may have taken a while, so the note is looked up again before anything is
      // written to it.
      if (before === null || (await device.get('Note', note))?.NodeFields.deleted) continue;
      const noteContent = before.replace('</qd-note>', `<div>${word}</div></qd-note>`);
      // The note may be deleted at this very moment. Then the editor keeps the text.
      await device.run('noteSetContent', { note, noteContent, prevNoteHash: md5(before) }).then(
        () => written.push(word),
        () => {},
      );
    } else if (choice < 0.65) {
      const note = pick(notes).id;
      const [name, params] = pick(await changes(device, note, step, pick));
      // Notes whose text goes away with this change. Deleting a notebook takes the notes in it
      // along, so their words must be excused as well.
      const gone =
        name === 'notebookDelete'
          ? await device.at('Notebook', params.notebook as string, 'children')
          : name === 'noteDelete' || name === 'noteExpunge'
            ? [note]
            : [];
      const texts = await Promise.all(gone.map((id) => textOf(device, id)));
      // If a text can't be read, nobody knows which words to excuse, so the change isn't made at
      // all.
      if (texts.includes(null)) continue;
      // The words are noted before the change runs, while the texts can still be read. This only
      // lifts the demand that they be there at the end; a word that survives is no failure.
      for (const text of texts) for (const each of wordsIn(text!)) deleted.add(each);
      // Some changes aren't allowed, such as a circle of tags, or deleting the default notebook.
      await device.run(name, params).catch(() => {});
    } else if (choice < 0.68) {
      happened.restarts++;
      await device.restart();
    } else if (choice < 0.85) await device.push();
    else await device.pull().catch(() => {});
  }

  // From here on no call fails by chance, so the devices can settle.
  service.service.switches.clear();
  // One device's push can give the other something to merge and send, so several rounds may be
  // needed. The loop ends early once neither has a change waiting.
  for (let round = 0; round < 20; round++) {
    for (const device of devices) {
      await device.push();
      await device.pull();
    }
    if (devices.every(({ engine }) => engine.pending.length === 0)) break;
  }
  // In the last round the second device pushed after the first had pulled, so the first has to
  // catch up once more.
  await devices[0].pull();

  const expected = stateOfService(user);
  for (const device of devices) {
    // Comparing names instead of a length shows in a failure which changes got stuck.
    expect(device.engine.pending.map(({ name }) => name)).toEqual([]);
    expect(await stateOf(device)).toEqual(expected);
    await device.close();
  }
  const notes = [...service.service.library(user).table<NoteRecord>('note').values()];
  // Copies made for conflicts are notes too, so a word counts as present if it survived only in
  // such a copy.
  const present = new Set(notes.filter((note) => !note.deleted).flatMap((note) => wordsIn(note.content)));
  expect(written.filter((word) => !present.has(word) && !deleted.has(word))).toEqual([]);
  // Each note begins with a word of its own, so two equal hashes would mean that one note was
  // created twice. Deleted notes are included.
  expect(new Set(notes.map(({ hash }) => hash)).size).toBe(notes.length);
  happened.conflicts += notes.filter((note) => note.attributes.conflictSourceNoteGuid).length;
}

test('nothing is lost and nothing is there twice', { timeout: 600_000 }, async () => {
  for (let seed = first; seed < first + count; seed++)
    await run(seed).catch((error: Error) => {
      // The number in front of the message is what to pass as FIRST to repeat just this run.
      error.message = `Seed ${seed}: ${error.message}`;
      throw error;
    });
  console.log(`${count} runs:`, happened);
  // A run without conflicts, lost answers, drops or restarts would prove little, so each must have
  // occurred. With very few seeds this can fail although no word was lost.
  for (const times of Object.values(happened)) expect(times).toBeGreaterThan(0);
});
