/**
 * Two devices and the service in a storm: edits on both sides while answers are lost, connections break, sessions end and
 * programs are killed. Each edit writes a word that exists once. When the storm is over, both devices and the service must
 * hold the same notes, every word that nobody has deleted must stand in a note outside the trash, and nothing twice.
 */
import { isEqual } from '../../core/immutable';
import { md5 } from '../../core/md5';
import { ClientVantleTypes } from '../../protocol/vantle';
import { Device, linesOf, type OpenNote, pause } from './randomDevice';

/** What the storm needs of the note service. */
export interface StormService {
  url: string;
  service: {
    accounts: {
      create(given: { email: string; password: string }): { id: number };
      byID(id: number): { limits: object } | null | undefined;
      update(id: number, change: { limits: object }): void;
      setPassword(id: number, password: string): void;
      endSessions(userID: number, how: 'expired'): void;
    };
    platform: { revokeAll(userID: number): void };
    library(userID: number): {
      table<T>(name: string): ReadonlyMap<string, T>;
      createNote(given: { seed: string; title: string; content: string }): unknown;
    };
    entities: {
      list(audience: { user: number }, type: number): { ref: { id: string }; label?: unknown }[];
    };
    /**
     * There is one such function for the whole service, so `stormsOf` shares it out by user.
     */
    switches: { chance: ((method: string, userID: number | null) => Misfortune | undefined) | undefined };
  };
}
/**
 * With `drop: 'after'` the service has done its work and the client doesn't hear of it, so a
 * repeated call must not do it twice. With `'before'` the connection breaks first.
 */
interface Misfortune {
  drop?: 'before' | 'after';
  status?: number;
  delay?: number;
}
/**
 * `resources` holds keys of the `resource` table, not hashes. `deleted` is set while the note is
 * in the trash; a note that is gone for good has no row.
 */
interface ServiceNote {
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
interface ServiceFile {
  hash: string;
  noteGuid: string;
  active: boolean;
}

/** How often each kind of trouble has really happened. */
export interface Tally {
  edits: number;
  files: number;
  /**
   * Counted after the calm from the copies that are in the library then, so one that has been
   * expunged is missing from the number.
   */
  conflicts: number;
  lostAnswers: number;
  brokenConnections: number;
  unavailable: number;
  expiredSessions: number;
  newPasswords: number;
  signOuts: number;
  /** Texts that the service had no room for. */
  refusedTexts: number;
  kills: number;
  /** Events that got lost, or whose connection did. */
  brokenStreams: number;
  boards: number;
  /** Kills over what was typed and not saved yet. */
  lostSaves: number;
}
/**
 * Makes a new object each time. `runStorm` adds to the one it is given, which lets several storms
 * share a tally.
 */
export const emptyTally = (): Tally => ({
  edits: 0,
  files: 0,
  conflicts: 0,
  lostAnswers: 0,
  brokenConnections: 0,
  unavailable: 0,
  expiredSessions: 0,
  newPasswords: 0,
  signOuts: 0,
  refusedTexts: 0,
  kills: 0,
  brokenStreams: 0,
  boards: 0,
  lostSaves: 0,
});

/** The same numbers for the same seed. */
export function chanceOf(seed: number) {
  // Seeds that follow each other get states far apart. The product may be larger than 32 bits; `|
  // 0` in `next` cuts it down.
  let state = seed * 2654435761;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    // `>>> 0` makes the number unsigned, so the quotient is at least 0 and stays below 1. That
    // keeps `below(4)` within 0 to 3 and `of` within its list.
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
  return {
    next,
    below: (end: number) => Math.floor(next() * end),
    // An empty list gives undefined, which callers have to expect: a device may have no notes or
    // notebooks yet.
    of: <T>(list: readonly T[]): T | undefined => list[Math.floor(next() * list.length)],
  };
}

const STEPS = 40;
const { BOARD } = ClientVantleTypes.EntityType;
/**
 * The closing x keeps one word from being the beginning of another: `word7001x` isn't found in
 * `word70012x`.
 */
const wordsOf = (text: string): string[] => text.match(/word\d+x/g) ?? [];
const filesOf = (text: string): string[] =>
  [...text.matchAll(/<qd-media [^>]*hash="(\w+)"/g)].map(([, hash]) => hash!);
const textOf = (lines: readonly string[]): string => `<qd-note>${lines.join('')}</qd-note>`;

/** Methods whose answers are worth losing: they have changed something. */
const CHANGES = /^(create|update|expunge|copy|rename|set|unset|upload)/;

/** Several storms can go over one service, each over an account of its own. */
type Trouble = (method: string) => Misfortune | undefined;
/**
 * Held weakly, so that the entry goes when the service's switches do.
 */
const storms = new WeakMap<object, Map<number, Trouble>>();
/**
 * The first storm on a service installs one `chance` that passes each call to the trouble of the
 * user who makes it; later storms just add themselves to the map. A user without an entry meets no
 * misfortune.
 */
function stormsOf({ switches }: StormService['service']): Map<number, Trouble> {
  let known = storms.get(switches);
  if (!known) {
    const made = new Map<number, Trouble>();
    storms.set(switches, (known = made));
    switches.chance = (method, userID) => made.get(userID ?? 0)?.(method);
  }
  return known;
}

/**
 * Sets up an account, lets two devices go through `STEPS` random actions, calms everything down
 * and then checks what is left. It throws one error that names the seed and lists each problem
 * found. The actions and the misfortunes draw from the same sequence of numbers, so the order in
 * which calls reach the service also shapes a run: the same seed can go another way the next time.
 */
export async function runStorm(
  seed: number,
  running: StormService,
  tally: Tally = emptyTally(),
  /** Told of each step, for whoever looks for the reason of a failure. */
  tell: (text: string) => void = () => {},
): Promise<void> {
  const chance = chanceOf(seed);
  const { service, url } = running;
  // The time and a random number let the same seed run again on one service. `Math.random` is used
  // here so that nothing is drawn from the seed's own sequence.
  const email = `storm${seed}-${Date.now()}${Math.floor(Math.random() * 1e6)}@example.com`;
  const person = { email, password: 'secret1' };
  const user = service.accounts.create(person);
  const library = service.library(user.id);

  let lastWord = 0;
  // Seed 12 gives `word12001x`, then `word12002x`.
  const newWord = () => `word${seed}${String(++lastWord).padStart(3, '0')}x`;
  // In the end each word in here must stand in a note outside the trash or be in `deleted`. A word
  // in `deleted` may still be alive; that is no problem.
  const written = new Set<string>();
  const deleted = new Set<string>();
  /** Notes that came out of the trash again. */
  const restored = new Set<string>();
  /** What each text says, by its hash: a device that shows a hash shows that text. */
  const texts = new Map<string, string>();
  const files = library.table<ServiceFile>('resource');
  /** Where each file has arrived first: it goes with that note when the note is deleted for good. */
  const arrived = new Map<string, string>();
  // Runs at each call of this user, also in the calm, because the library holds just the latest
  // text of a note while a device may still show an older hash. A text missed here would have its
  // words reported as lost when that note is thrown away.
  const remember = () => {
    for (const note of library.table<ServiceNote>('note').values()) texts.set(note.hash, note.content);
    for (const { hash, noteGuid } of files.values()) if (!arrived.has(hash)) arrived.set(hash, noteGuid);
  };
  // Zero to three notes are there before either device starts.
  for (let i = chance.below(4); i > 0; i--) {
    const word = newWord();
    written.add(word);
    library.createNote({ seed: word, title: word, content: textOf([`<div>${word}</div>`]) });
  }
  remember();

  // ------------------------------------------------------------------------------------------ misfortunes

  let isStormy = false;
  const trouble = (method: string): Misfortune | undefined => {
    remember();
    const trouble = misfortune(method);
    if (trouble?.drop || trouble?.status) tell(`  ${method} fails: ${JSON.stringify(trouble)}`);
    else if (CHANGES.test(method)) tell(`  ${method}`);
    return trouble;
  };
  const misfortune = (method: string): Misfortune | undefined => {
    if (!isStormy) return undefined;
    // One roll decides, in bands. For a method that changes something: below 0.06 the answer is
    // lost, below 0.09 the connection breaks, below 0.12 the service is unavailable, below 0.3 the
    // call is delayed. For other methods a roll of 0.04 falls through to the broken connection,
    // since there is no change whose answer could be lost.
    const roll = chance.next();
    if (method === 'event') {
      if (roll < 0.3) tally.brokenStreams++;
      // Lost altogether, broken off before or after it, overtaken by others.
      if (roll < 0.1) return { status: 1 };
      if (roll < 0.3) return { drop: roll < 0.2 ? 'before' : 'after' };
      return roll < 0.6 ? { delay: chance.below(20) } : undefined;
    }
    if (roll < 0.06 && CHANGES.test(method)) {
      tally.lostAnswers++;
      return { drop: 'after' };
    }
    if (roll < 0.09) {
      tally.brokenConnections++;
      return { drop: 'before' };
    }
    if (roll < 0.12) {
      tally.unavailable++;
      return { status: 503 };
    }
    return roll < 0.3 ? { delay: chance.below(6) } : undefined;
  };
  const storm = stormsOf(service);
  // Set before the devices exist, so that their first calls are already remembered, though
  // `isStormy` still keeps misfortunes away.
  storm.set(user.id, trouble);

  // ------------------------------------------------------------------------------------------ what users do

  // Without a stream, everything has to come by asking.
  const isStreaming = seed % 2 === 0;
  const devices = [new Device(url, person, isStreaming), new Device(url, person, isStreaming)] as const;
  /** Those that nobody has deleted. */
  const boards = new Set<string>();
  // Puts a new line into the text that the device has open, and in one of five cases takes another
  // out first if there are more than two. The text then goes through `type`, `save` and
  // `dropDraft`, in this order: the journal has to keep it until it is saved.
  const edit = async (device: Device, from: OpenNote, file = '') => {
    const lines = linesOf(from.text);
    const word = newWord();
    const gone: string[] = [];
    if (lines.length > 2 && chance.next() < 0.2)
      gone.push(...wordsOf(lines.splice(chance.below(lines.length), 1)[0]!));
    // The `+ 1` allows the place after the last line: with three lines it is 0 to 3, with none it
    // is 0.
    lines.splice(chance.below(lines.length + 1), 0, `<div>${word}${file}</div>`);
    const text = textOf(lines);
    // If this throws, nothing below is noted: the new word isn't expected anywhere, and the words
    // taken out still are.
    await device.type(from, text);
    // From here on it is on the disk, whatever may happen.
    tally.edits++;
    written.add(word);
    // The service may not have seen this text yet, but the device can already show its hash.
    texts.set(md5(text), text);
    for (const each of gone) deleted.add(each);
    tell(`  ${word} in ${from.id}, over ${from.hash.slice(0, 4)}, as ${md5(text).slice(0, 4)}`);
    const end = chance.next();
    if (end < 0.05) {
      tell('  killed before it is saved');
      tally.lostSaves++;
      return device.kill();
    }
    // Killed after this but before the draft is dropped, the device finds a draft of something
    // already saved. Saving it again must not leave a second note, which `doubles` looks for.
    await device.save();
    if (end < 0.1) {
      tell('  killed before the journal knows that it is saved');
      return device.kill();
    }
    await device.dropDraft();
  };
  // Kept to give the account its room back, in 'full or not' and before the calm.
  const { limits } = service.accounts.byID(user.id)!;
  let isFull = false;
  // Weights count against their sum, which is 55 with a stream and 49 without, so an edit comes up
  // in 10 of 55 steps. An action of weight 0 isn't picked. What an action throws is told and
  // passed over, so each one records its effect after the command has succeeded.
  const actions: [weight: number, name: string, act: (device: Device) => Promise<unknown>][] = [
    [
      4,
      'create',
      async (device) => {
        const word = newWord();
        const noteContent = textOf([`<div>${word}</div>`]);
        const container = chance.next() < 0.3 ? chance.of(await device.ids('Notebook')) : undefined;
        const id = await device.run('noteCreate', {
          label: word,
          noteContent,
          ...(container && { container }),
        });
        tell(`  ${word} in the new ${id}`);
        written.add(word);
        // The hash is taken from the device, which may have stored the text under another one than
        // `md5(noteContent)`.
        const made = await device.read(id);
        if (made) texts.set(made.hash, noteContent);
      },
    ],
    [
      10,
      'edit',
      async (device) => {
        const live = (await device.notes()).filter((note) => !note.isTrashed);
        const note = chance.of(live);
        const opened = note && (await device.openNote(note.id));
        if (opened) await edit(device, opened);
      },
    ],
    [
      2,
      'attach',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => !isTrashed));
        const opened = note && (await device.openNote(note.id));
        if (!opened) return;
        // The word makes each file different. It isn't added to `written`, as it stands in the
        // file and not in the text of a note.
        const hash = await device.attach(opened.id, `file${newWord()}`);
        await edit(device, opened, `<qd-media type="text/plain" hash="${hash}"/>`);
        tally.files++;
      },
    ],
    [5, 'type on', async (device) => device.open && edit(device, device.open)],
    [
      2,
      'trash',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => !isTrashed));
        if (!note) return;
        await device.run('noteDelete', { note: note.id });
        tell(`  ${note.id} with ${note.hash.slice(0, 4)}`);
        // What arrived in the moment before is thrown away with the rest.
        const there = (await device.notes()).find(({ id, isTrashed }) => id === note.id && isTrashed);
        // Gives up the words of both texts, the one listed before the command and the one in the
        // trash after it.
        for (const hash of [note.hash, there?.hash ?? ''])
          for (const word of wordsOf(texts.get(hash) ?? '')) deleted.add(word);
      },
    ],
    [
      1,
      'restore or expunge',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => isTrashed));
        if (!note) return;
        const isForGood = chance.next() < 0.5;
        await device.run(isForGood ? 'noteExpunge' : 'noteRestore', { note: note.id });
        tell(`  ${note.id} ${isForGood ? 'is gone for good' : 'is back'}`);
        // The words of a restored note may be in `deleted` from when it was thrown away and stay
        // there, so they are allowed but no longer demanded.
        if (!isForGood) return void restored.add(note.id);
        for (const word of wordsOf(texts.get(note.hash) ?? '')) deleted.add(word);
      },
    ],
    [1, 'new notebook', (device) => device.run('notebookCreate', { label: `Book ${newWord()}` })],
    [
      2,
      'move',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => !isTrashed));
        const targetContainer = chance.of(await device.ids('Notebook'));
        if (note && targetContainer) await device.run('noteMoveInternal', { note: note.id, targetContainer });
      },
    ],
    [1, 'new tag', (device) => device.run('tagCreate', { name: `Tag ${newWord()}` })],
    [
      2,
      'tag',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => !isTrashed));
        const tag = chance.of(await device.ids('Tag'));
        if (note && tag)
          await device.run(chance.next() < 0.8 ? 'tagAddNote' : 'tagRemoveNote', { note: note.id, tag });
      },
    ],
    [
      isStreaming ? 6 : 0,
      'board',
      async (device) => {
        const label = newWord();
        const board = chance.of(await device.ids('Board'));
        const roll = chance.next();
        // Without a board to work on, one is made whatever the roll is. Otherwise 0.4 of the rolls
        // create, 0.4 rename and 0.2 delete.
        if (!board || roll < 0.4) {
          boards.add(await device.run('boardCreate', { label }));
          tally.boards++;
        } else if (roll < 0.8) await device.run('boardRename', { board, label });
        else {
          await device.run('boardDelete', { board });
          // Taken out after the command has succeeded: a board whose deletion was refused must
          // still be there at the end.
          boards.delete(board);
        }
      },
    ],
    [3, 'on or off line', async (device) => device.setOnline(!device.isOnline)],
    [5, 'sync', async (device) => device.sync()],
    [2, 'start a sync', async (device) => void device.sync().catch(() => {})],
    [2, 'hurry', async (device) => device.hurry()],
    [
      2,
      'kill',
      async (device) => {
        tally.kills++;
        await device.kill();
      },
    ],
    [
      1,
      'expire',
      async () => {
        tally.expiredSessions++;
        service.accounts.endSessions(user.id, 'expired');
      },
    ],
    [
      0.5,
      'new password',
      async () => {
        tally.newPasswords++;
        // Both devices were given this same object, so it is changed in place instead of being
        // replaced.
        person.password = `secret${chance.below(1e6)}`;
        service.accounts.setPassword(user.id, person.password);
        service.platform.revokeAll(user.id);
      },
    ],
    [
      0.5,
      'sign out',
      async (device) => {
        await device.signOut();
        tally.signOuts++;
      },
    ],
    [
      1,
      'full or not',
      async () => {
        isFull = !isFull;
        tell(`  ${isFull ? 'there is hardly any room' : 'there is room again'}`);
        service.accounts.update(user.id, { limits: isFull ? { ...limits, noteSizeMax: 80 } : limits });
      },
    ],
    [2, 'wait', () => pause(chance.below(20))],
  ];
  const weights = actions.reduce((sum, [weight]) => sum + weight, 0);
  const pick = () => {
    // Walks along the weights until the drawn point is used up. With a sum of 55, a roll of 0.1
    // gives 5.5: 'create' leaves 1.5, 'edit' brings it to -8.5 and is picked.
    let at = chance.next() * weights;
    for (const action of actions) {
      at -= action[0];
      if (at < 0) return action;
    }
    return actions[0]!;
  };

  // ------------------------------------------------------------------------------------------ the storm, and the calm

  const problems: string[] = [];
  try {
    for (const device of devices) {
      await device.start();
      // Some first downloads are done before the storm comes up.
      if (chance.next() < 0.7) await device.sync(5000).catch(() => {});
    }
    isStormy = true;
    for (let i = 0; i < STEPS; i++) {
      const device = chance.of(devices)!;
      const [, name, act] = pick();
      // A session that has ended asks the user to sign in again; until then the device works on by itself.
      if (device.isOnline && chance.next() < 0.3) await device.signIn().catch(() => {});
      tell(`${i} device ${devices.indexOf(device)} ${name}`);
      await act(device).catch((error) => tell(`  refused: ${error.name} ${error.message}`));
    }
    // The order matters: misfortunes end and the room comes back before the devices settle, or
    // texts would go on being refused.
    isStormy = false;
    tell('calm');
    service.accounts.update(user.id, { limits });
    for (const device of devices) device.reconnect();
    // A function, because the service's boards can still change while the devices settle.
    const expected = () =>
      Object.fromEntries(
        service.entities.list({ user: user.id }, BOARD).map(({ ref, label }) => [ref.id, label]),
      );
    problems.push(...(await settle(devices, library, expected, tally, tell)));
    // `settle` compares devices with the service, so a board that is missing on both sides would
    // go unnoticed without this.
    for (const board of boards) if (!(board in expected())) problems.push(`The board ${board} is lost`);
  } finally {
    // Other storms may still be running on the service, so just this user's entry goes.
    storm.delete(user.id);
    // A failure to close is dropped, so that it can't take the place of an error from the storm
    // itself.
    await Promise.all(devices.map((device) => device.close().catch(() => {})));
  }

  const notes = [...library.table<ServiceNote>('note').values()];
  tally.conflicts += notes.filter(({ attributes }) => attributes.conflictSourceNoteGuid).length;
  const alive = new Set(notes.filter((note) => !note.deleted).flatMap((note) => wordsOf(note.content)));
  for (const word of written) if (!alive.has(word) && !deleted.has(word)) problems.push(`${word} is lost`);
  problems.push(...doubles(notes.filter(({ guid }) => !restored.has(guid))));
  // Tells whether the note with which a file first arrived still has a row, be it in the trash or
  // not.
  const isLeft = (hash: string) => library.table('note').has(arrived.get(hash) ?? hash);
  for (const note of notes) {
    const has = note.resources.map((id) => files.get(id)?.hash);
    for (const hash of filesOf(note.deleted ? '' : note.content)) {
      const times = has.filter((each) => each === hash).length;
      // A text that the journal has made a note of shows files that stay where they are.
      const isElsewhere =
        arrived.has(hash) && arrived.get(hash) !== note.guid && !note.attributes.conflictSourceNoteGuid;
      // A file shown in a text should belong to its note exactly once. Twice is a problem in any
      // case. Not at all is accepted if the file first came with another note and this one is no
      // conflict copy, or if the note it came with has been expunged. So a conflict copy must have
      // its own row for as long as the first note exists.
      if (times > 1 || (times < 1 && !isElsewhere && (isLeft(hash) || !arrived.has(hash))))
        problems.push(`${note.guid} has its file ${hash} ${times} times`);
    }
  }
  for (const kind of ['tag', 'notebook']) {
    // Compared by the word in the name, so that `Book word7004x` and the same name with an
    // addition count as two of one kind. A name without such a word is compared whole.
    const names = [...library.table<{ name: string }>(kind).values()].map(
      ({ name }) => wordsOf(name)[0] ?? name,
    );
    if (new Set(names).size < names.length) problems.push(`A ${kind} exists twice: ${names.join(', ')}`);
  }
  if (problems.length) throw new Error(`Seed ${seed}: ${problems.join('; ')}`);
}

/** A text stands in one note, and once more in each copy that a conflict has left. */
function doubles(notes: readonly ServiceNote[]): string[] {
  const seen = new Map<string, ServiceNote>();
  const found: string[] = [];
  for (const note of notes) {
    // What somebody has thrown away may have been kept a second time, and come back later.
    if (note.deleted) continue;
    const source = note.attributes.conflictSourceNoteGuid;
    // The source is part of the key, so a note and the conflict copy of it may say the same, while
    // two copies from one source may not.
    const key = `${source ?? ''} ${note.content}`;
    const other = seen.get(key);
    // Two devices may come upon the same conflict at the same moment, before either can see the other's copy.
    const isAtOnce = source && other && Math.abs(other.usn - note.usn) < 4;
    if (other && !isAtOnce)
      found.push(`${note.guid} and ${other.guid} say the same: ${wordsOf(key)} (${key.slice(0, 8)})`);
    // The later note replaces the earlier one, so a third copy is measured against the second.
    seen.set(key, note);
  }
  return found;
}

type Library = ReturnType<StormService['service']['library']>;
/**
 * Goes up to 40 rounds of bringing both devices online, signing them in and synchronizing. They
 * are compared with the service just in a round that leaves nothing in a journal or unsent, as a
 * difference before that may be a change on its way. Returns an empty list at the first round
 * without problems, else what the last round found. A failed sync is one more problem for the
 * round, but a failed sign-in ends the whole storm.
 */
async function settle(
  devices: readonly Device[],
  library: Library,
  boards: () => Record<string, unknown>,
  tally: Tally,
  tell: (text: string) => void,
): Promise<string[]> {
  let problems: string[] = [];
  for (let round = 0; round < 40; round++) {
    problems = [];
    for (const device of devices) {
      device.setOnline(true);
      device.hurry();
      await device.signIn();
      await device
        .sync(5000)
        .catch((error) => problems.push(`Synchronization fails: ${error.name} ${error.message}`));
      const drafts = await device.drafts();
      // A refused text that is still there in the next round is counted again.
      tally.refusedTexts += drafts.filter((session) => session.startsWith('refused')).length;
      // What the journal holds is made up for at the next start.
      if (drafts.length) {
        problems.push(`Left in the journal: ${drafts}`);
        await device.kill();
      } else {
        const unsent = await device.unsent();
        if (unsent.length) problems.push(`Left unsent: ${unsent}`);
      }
    }
    if (problems.length === 0) problems = await differences(devices, library, boards());
    if (problems.length === 0) return [];
    tell(`not yet: ${problems.join('; ')}`);
    // The pauses grow from 20 to 215, so a quick calm isn't held up and a slow one gets more time.
    await pause(20 + round * 5);
  }
  return problems;
}

async function differences(
  devices: readonly Device[],
  library: Library,
  boards: Record<string, unknown>,
): Promise<string[]> {
  const found: string[] = [];
  const notes = [...library.table<ServiceNote>('note').values()];
  // The fields stand in the same order as in `state` below, since the two are compared as strings.
  // Tags are sorted here, and `note.tags` has to come sorted from the device.
  const expected = new Map(
    notes.map((note) => [
      note.guid,
      JSON.stringify([
        note.title,
        note.hash,
        Boolean(note.deleted),
        note.notebookGuid,
        [...note.tagGuids].sort(),
      ]),
    ]),
  );
  for (const [i, device] of devices.entries()) {
    const shownBoards = await device.boards();
    if (!isEqual(shownBoards, boards))
      found.push(`Device ${i} has the boards ${JSON.stringify(shownBoards)} for ${JSON.stringify(boards)}`);
    const shown = await device.notes();
    for (const note of shown) {
      const state = JSON.stringify([note.label, note.hash, note.isTrashed, note.parent, note.tags]);
      const wanted = expected.get(note.id);
      if (wanted === undefined) found.push(`Device ${i} has ${note.id}, the service doesn't`);
      else if (wanted !== state) found.push(`Device ${i} has ${state} for ${wanted}`);
      else if (!note.isTrashed) {
        // Read just for notes whose state agrees. The hash alone doesn't prove that the device
        // really shows the text that belongs to it.
        const text = (await device.read(note.id))?.text;
        if (text !== library.table<ServiceNote>('note').get(note.id)?.content)
          found.push(`Device ${i} shows another text of ${note.id}`);
        const files = [...library.table<ServiceFile>('resource').values()]
          .filter(({ noteGuid, active }) => noteGuid === note.id && active)
          .map(({ hash }) => hash);
        if (files.sort().join() !== (await device.filesOf(note.id)).sort().join())
          found.push(`Device ${i} shows other files of ${note.id}`);
      }
    }
    // The loop above sees just what the device shows, so missing notes turn up in the count: 10
    // shown of 12 expected lacks 2. A surplus note that hides a missing one has been reported
    // already.
    if (shown.length < expected.size) found.push(`Device ${i} lacks ${expected.size - shown.length} notes`);
    for (const [type, table] of [
      ['Notebook', 'notebook'],
      ['Tag', 'tag'],
    ] as const) {
      // Compares which ones exist, not their names, and relies on `device.ids` giving them sorted.
      const ids = [...library.table(table).keys()].sort();
      if (ids.join() !== (await device.ids(type)).join()) found.push(`Device ${i} has other ${table}s`);
    }
  }
  return found;
}
