/**
 * Devices and a service that is started anew and put back to backups while people write. The service may lose what came after
 * a backup; then the devices that have it bring it back.
 */
import { chanceOf } from '../../../core/chance';
import { firstStashEntry } from '../../../core/stash';
import { pause } from './clock';
import { Device, linesOf } from './device';
import { textOf } from './people';
import { notesOf, placeOf, type ServiceThing, type StormLibrary, titleOf } from './service';

/**
 * What runReturns needs of a service that can be restarted and put back. runReturns calls
 * service() again at each use and keeps no earlier result over a restart or a return, so an
 * implementation may hand out a new object afterwards.
 */
interface ReturningService {
  url: string;
  service(): {
    accounts: { create(given: { email: string; password: string }): { id: number } };
    library(userID: number): StormLibrary;
    journal: { table(name: string): ReadonlyMap<string, unknown> };
  };
  restart(): Promise<void>;
  save(): void;
  putBack(): Promise<void>;
  end(): Promise<void>;
}
export const emptyReturns = () => ({
  ...{ edits: 0, tasks: 0, renamed: 0, moved: 0, thrownAway: 0, tidied: 0, guestsEdits: 0, passedOn: 0 },
  ...{ restarts: 0, returns: 0, kills: 0, copies: 0 },
});

/** What has a name that no other of its kind may have, and how that is changed. */
const NAMED = [
  ['Notebook', 'notebookRename', 'notebook', 'label'],
  ['Tag', 'tagSetName', 'tag', 'name'],
] as const;
const STEPS = 40;
const ROUNDS = 12;

/**
 * The seed decides the choices: forty random steps, then rounds in which the devices sync until
 * they agree with the service and no word is missing, or else an error. It ends the service that
 * it is given, so each run needs one of its own.
 */
export async function runReturns(
  seed: number,
  running: ReturningService,
  tally = emptyReturns(),
  tell: (text: string) => void = () => {},
): Promise<void> {
  const chance = chanceOf(seed);
  const person = { email: 'ann@example.com', password: 'secret1' };
  const { id: userID } = running.service().accounts.create(person);
  const library = () => running.service().library(userID);
  const words: string[] = [];
  // The x closes the number, so word1x isn't found inside word12x. A word counts as written from
  // here on, and the end looks for it unless it is popped or forgotten.
  const newWord = () => {
    words.push(`word${words.length + 1}x`);
    return words.at(-1)!;
  };
  /** There are so few that many are taken. */
  const newName = () => `Name ${chance.below(5)}`;
  const newLine = () => `<div>${newWord()}</div>`;
  const isStreaming = seed % 2 === 0;
  /** What neither the backup nor any device had when the service was put back, such as a guest's words in the trash. */
  const forgotten = new Set<string>();
  // This reads guestID, which is declared further down, so it mustn't be called before the
  // friend's account is made. The guest's own library counts too, because the guest may move a
  // shared note there. Task labels are looked for in the JSON of the entities.
  const textsAtService = () => {
    const service = running.service();
    const notes = [library(), service.library(guestID)].flatMap(notesOf);
    return [
      ...notes.map(({ content }) => content),
      JSON.stringify([...service.journal.table('entities').values()]),
    ];
  };
  const place = library().createNotebook({ seed: 'place', name: 'Place' }).guid!;
  for (let i = 0; i < 4; i++) {
    const note = { seed: `${i}`, title: `Note ${i}`, content: textOf([newLine()]) };
    library().createNote({ ...note, ...(i > 1 && { notebookGuid: place }) });
  }
  // newName picks from Name 0 to Name 4, so three of its five names are taken from the start, for
  // notebooks and for tags alike.
  for (const name of ['Name 0', 'Name 1', 'Name 2']) {
    library().createNotebook({ seed: name, name });
    library().createTag({ seed: name, name });
  }
  const friend = { email: 'ben@example.com', password: 'secret1' };
  const { id: guestID } = running.service().accounts.create(friend);
  // With this first backup, a return has something to go back to even if no 'back up' step came
  // before it. It is made after both accounts, so that a return doesn't take them away.
  running.save();
  const newDevice = (of: typeof person) =>
    new Device({ url: running.url, person: of, isStreaming, carry: (ask) => ask() });
  const devices = [newDevice(person), newDevice(person)];
  const guest = newDevice(friend);
  const everyone = [...devices, guest];
  const acts: [weight: number, name: string, act: (device: Device) => Promise<unknown>][] = [
    [
      8,
      'write',
      async (device) => {
        const from = await device.openNote(chance.of(await device.notes())!.id);
        if (!from) return;
        tell(`  in ${from.id}`);
        // The line is added to those the device has just read, so an edit takes no earlier word
        // out of the note.
        await device.type(from, textOf([...linesOf(from.text), newLine()]));
        await device.save();
        await device.dropDraft();
        tally.edits++;
        if (device === guest && notesOf(library()).some(({ guid }) => guid === from.id)) tally.guestsEdits++;
      },
    ],
    [
      3,
      'task',
      async (device) => {
        // Without a stream, commands wait.
        if (!isStreaming) return;
        const note = chance.of(await device.notes())!;
        if (note.isTrashed) return;
        const task = { container: note.id, label: newWord(), taskGroupNoteLevelID: 'g' };
        // A refused task counts as not written, so its word is taken back; otherwise it could be
        // reported as lost. Steps run one at a time, so the last word is this one, and its number
        // is used again.
        await device.run('taskCreate', task).catch((error) => {
          words.pop();
          throw error;
        });
        tally.tasks++;
      },
    ],
    [1, 'new note', (device) => device.run('noteCreate', { label: 'New', noteContent: textOf([newLine()]) })],
    [
      1,
      'rename',
      async (device) => {
        const note = chance.of(await device.notes())!.id;
        await device.run('noteSetLabel', { note, label: newName() });
        tally.renamed++;
      },
    ],
    [
      1,
      'move',
      async (device) => {
        const note = chance.of(await device.notes())!.id;
        const places = (await device.things('Notebook')).map(({ id }) => id);
        const isNew = device !== guest && chance.below(3) === 0;
        const made = isNew && (await device.run('notebookCreate', { label: newName() }));
        await device.run('noteMove', { note, targetContainer: made || chance.of(places)! });
        tally.moved++;
      },
    ],
    [
      1,
      'throw away or bring back',
      async (device) => {
        const { id: note, isTrashed } = chance.of(await device.notes())!;
        await device.run(isTrashed ? 'noteRestore' : 'noteDelete', { note });
        tally.thrownAway++;
      },
    ],
    [
      5,
      'tidy up',
      async (device) => {
        if (device === guest) return;
        const note = chance.of(await device.notes())!.id;
        const tag = chance.of(await device.ids('Tag'));
        const search = chance.of(await device.nodes('SavedSearch'))?.id;
        const others = (await device.ids('Notebook')).filter((id) => id !== device.ownNotebook());
        const notebook = chance.of(others);
        const name = newName();
        const [what, args] = chance.of<[string, Record<string, string | undefined>]>([
          ['tagCreate', { name, note }],
          ['tagAddNote', { tag, note }],
          ['tagSetName', { tag, name }],
          ['tagDelete', { tag }],
          ['tagAddChildTag', { parent: chance.of(await device.ids('Tag')), child: tag }],
          ['notebookRename', { notebook, label: name }],
          ['notebookDelete', { notebook }],
          ['notebookSetAsDefault', { notebook }],
          ['stackCreate', { notebook, name }],
          ['savedSearchCreate', { label: name, query: name }],
          ['savedSearchSetLabel', { search, label: name }],
          ['savedSearchDelete', { search }],
          ['shortcutCreate', { source: chance.of([note, notebook, tag, search]), weight: name }],
        ])!;
        tell(`  ${what} ${JSON.stringify(args)}`);
        // An id is undefined if the device has nothing to pick from. With no saved search, for
        // example, savedSearchDelete is skipped and not counted.
        if (Object.values(args).includes(undefined)) return;
        await device.run(what, args as Record<string, string>);
        tally.tidied++;
      },
    ],
    [
      5,
      'pass a name on',
      async (device) => {
        if (device === guest) return;
        const [type, rename, id, label] = chance.of(NAMED)!;
        const things = (await device.things(type)).filter((one) => one.id !== device.ownNotebook());
        const [first, second] = [chance.of(things), chance.of(things)];
        // Both draws may hit the same thing, and a thing can't pass its name on to itself, so such
        // a step ends here.
        if (!first || !second || first === second) return;
        const isSwap = chance.below(2) === 0;
        tell(`  ${isSwap ? 'swaps' : 'deletes'} ${JSON.stringify([first, second])}`);
        const call = (thing: typeof first, name: string) =>
          device.run(rename, { [id]: thing.id, [label]: name });
        // A name can't be held twice, so a swap goes by a third one: with Name 0 and Name 1, the
        // first becomes Between, the second Name 0 and then the first Name 1. Without a swap, the
        // first is deleted and the second takes its name.
        if (isSwap) await call(first, 'Between');
        else await device.run(`${id}Delete`, { [id]: first.id });
        await call(second, first.label);
        if (isSwap) await call(first, second.label);
        tally.passedOn++;
      },
    ],
    [4, 'sync', async (device) => device.isOnline && device.sync(5000)],
    [2, 'on or off line', async (device) => device.setOnline(!device.isOnline)],
    [
      1,
      'kill',
      async (device) => {
        tally.kills++;
        await device.kill();
      },
    ],
    [1, 'back up', async () => running.save()],
    [
      1,
      'restart',
      async () => {
        tally.restarts++;
        await running.restart();
      },
    ],
    [
      1,
      'put back',
      async () => {
        tally.returns++;
        // The devices are read before the return and the service after it. A word found in neither
        // can't be brought back by anybody, so the end doesn't ask for it.
        const here = await Promise.all(everyone.map((one) => one.texts(one === guest)));
        await running.putBack();
        const left = wordsIn([...here, ...textsAtService()]);
        for (const word of words) if (!left.has(word)) forgotten.add(word);
      },
    ],
  ];
  // Each act is repeated by its weight, so that one even draw respects the weights: they add up to
  // 35, and write comes up in 8 of 35 steps on average.
  const habits = acts.flatMap((act) => Array.from({ length: act[0] }, () => act));
  try {
    for (const device of everyone) {
      await device.start();
      await device.sync(5000).catch(() => {});
    }
    // The backup knows nothing of this.
    const what = `notebook: "${place}", emails: ["${friend.email}"], privilege: EDIT`;
    await devices[0]!.client.ask(`mutation { notebookInvite(${what}) { result } }`);
    // Joining is tried up to 100 times with a pause after each failure. If it doesn't succeed, the
    // steps begin all the same.
    for (let tries = 0; tries < 100 && !(await guest.joinAll()); tries++) await pause(20);
    await guest.sync(5000).catch(() => {});
    for (let i = 0; i < STEPS; i++) {
      const at = chance.below(everyone.length);
      const [, name, act] = chance.of(habits)!;
      tell(`${i} device ${at} ${name}, ${words.length} words`);
      // Steps may fail, for example on a name that is taken, and a failure is only told. What
      // counts is the state after the rounds below.
      await act(everyone[at]!).catch((error) => tell(`  refused: ${error.name} ${error.message}`));
    }
    let problems: string[] = [];
    // One round may not be enough: the devices sync one after another, so the first can't yet have
    // what the last one sends. The pauses between rounds grow: 0, 20, 40 and so on.
    for (let round = 0; round < ROUNDS; round++) {
      for (const device of everyone) {
        device.setOnline(true);
        await device.signIn();
        await device.sync(5000).catch((error) => tell(`  no sync: ${error.message}`));
      }
      problems = await whatIsWrong(devices, guest, library());
      const safe = wordsIn([...textsAtService(), ...everyone.map((one) => one.kept())]);
      const lost = words.filter((word) => !safe.has(word) && !forgotten.has(word));
      problems.push(...lost.map((word) => `${word} is lost`));
      for (const [i, device] of devices.entries())
        tell(
          `  device ${i}: ${JSON.stringify((await device.notes()).map(({ id }) => [id, device.cached(id)]))}`,
        );
      if (!problems.length) break;
      tell(`not yet: ${problems.join('; ')}`);
      await pause(20 * round);
    }
    const copies = notesOf(library()).filter(({ attributes }) => attributes.conflictSourceNoteGuid);
    tally.copies += copies.length;
    if (!problems.length) return;
    tell(JSON.stringify(notesOf(library()), null, 1));
    throw new Error(`Seed ${seed}: ${problems.join('; ')}`);
  } finally {
    // An error on closing is dropped, so that it neither hides the error of the run nor keeps the
    // service from being ended.
    await Promise.all(everyone.map((device) => device.close().catch(() => {})));
    await running.end();
  }
}

/**
 * Without a match, match gives null, and new Set(null) is an empty set. The texts "a word3x" and
 * "word12x word3x" give word3x and word12x, once each.
 */
const wordsIn = (texts: readonly string[]): ReadonlySet<string> => new Set(texts.join().match(/word\d+x/g));

/**
 * Gives a line for each difference found, and an empty list when there is none. The guest is only
 * asked for what is unsent; notebooks, tags, searches, shortcuts and notes are compared for the
 * person's own devices, whose library this is.
 */
async function whatIsWrong(
  devices: readonly Device[],
  guest: Device,
  library: StormLibrary,
): Promise<string[]> {
  const notes = notesOf(library);
  const problems: string[] = [];
  for (const [i, device] of [...devices, guest].entries()) {
    const unsent = await device.unsent();
    if (unsent.length) problems.push(`Device ${i} keeps ${unsent}`);
    for (const id of device.heldAlone()) problems.push(`Device ${i} hasn't sent ${id} again`);
  }
  for (const [i, device] of devices.entries()) {
    for (const [type, table] of [
      ['Notebook', 'notebook'],
      ['Tag', 'tag'],
      ['SavedSearch', 'search'],
    ] as const) {
      const here = (await device.things(type)).map((one) => `${one.id} ${one.label} ${one.place}`).sort();
      const things = [...library.table<ServiceThing>(table)];
      const there = things.map(([id, thing]) => `${id} ${thing.name} ${placeOf(thing)}`).sort();
      if (here.join() !== there.join()) problems.push(`Device ${i} has the ${type}s ${here} for ${there}`);
    }
    const kept = library.table<{ values: Record<string, string[]> }>('preferences').get('all')?.values;
    // Those to what is gone aren't shown.
    const isThere = (id: string | undefined) =>
      ['note', 'notebook', 'tag', 'search'].some((table) => library.table(table).has(id ?? ''));
    // Each stored shortcut is a JSON array with the id of its source in second place. Without
    // saved preferences, none are expected.
    const sources = (kept?.['quilldex.shortcuts'] ?? []).map((entry) => JSON.parse(entry)[1]);
    const shortcuts = await device.nodes('Shortcut');
    const shownSources = shortcuts.map(({ inputs }) => firstStashEntry(inputs.source)?.srcID);
    const [has, wanted] = [shownSources, sources].map((ids) => ids.filter(isThere).sort().join());
    if (has !== wanted) problems.push(`Device ${i} has shortcuts to ${has} for ${wanted}`);
    // The fields are joined in the same order as in state below, and the two must be changed
    // together. Tags are taken as they come here but sorted there, so device.notes() has to give
    // them sorted.
    const shown = new Map(
      (await device.notes()).map(({ id, ...note }) => [
        id,
        [note.hash, note.label, note.isTrashed, note.parent, ...note.tags].join(),
      ]),
    );
    for (const note of notes) {
      const { hash, deleted, notebookGuid, tagGuids } = note;
      const state = [hash, titleOf(note), Boolean(deleted), notebookGuid, ...tagGuids.toSorted()].join();
      if (shown.get(note.guid) !== state)
        problems.push(`Device ${i} has ${note.guid} as ${shown.get(note.guid)} for ${state}`);
    }
    // The loop above finds notes that the device lacks or shows differently; this one finds those
    // that the service doesn't have.
    for (const id of shown.keys())
      if (!notes.some(({ guid }) => guid === id)) problems.push(`Device ${i} alone has ${id}`);
  }
  return problems;
}
