/**
 * Two devices and the service in a storm: people write and tidy up on both devices while answers get lost or come from
 * strangers, connections break, sessions end, disks fail, clocks jump and apps are killed. When it is over, both
 * devices and the service must have the same data, with everything that the people did, and nothing twice.
 */
import { chanceOf } from '../../../core/chance';
import { ClientVantleTypes } from '../../../protocol/vantle';
import { allOf, type Calm, settleAlone, settleWithHelp } from './calm';
import { setClock } from './clock';
import { Deeds, wordsOf } from './deeds';
import { Device, linesOf } from './device';
import { inviteGuest } from './guest';
import { shareNotebook } from './neighbour';
import { habitsOf, type Life, textOf } from './people';
import {
  notesOf,
  placeOf,
  type ServiceFile,
  type ServiceNote,
  type ServiceThing,
  type StormLibrary,
  type StormService,
  stormsOf,
  titleOf,
} from './service';
import { serviceThings } from './tasks';
import { CHANGES, COMMANDS, carry, emptyTally, misfortuneOf, type Tally } from './trouble';

export { hastenTime, uptime } from './clock';
export { emptyLists, runLists } from './lists';
export { emptyReturns, runReturns } from './returns';
export { emptyTally, type Tally } from './trouble';

const STEPS = 40;
const MANY_NOTES = 120;
/** If two changes are this close together at the service, they came from two devices that couldn't see each other's. */
const AT_ONCE = 4;
const { BOARD } = ClientVantleTypes.EntityType;
const filesOf = (text: string): string[] =>
  [...text.matchAll(/<qd-media [^>]*hash="(\w+)"/g)].map(([, hash]) => hash!);

export async function runStorm(
  seed: number,
  running: StormService,
  tally: Tally = emptyTally(),
  /** Called with a line for each step, to find the reason of a failure. */
  tell: (text: string) => void = () => {},
): Promise<void> {
  const chance = chanceOf(seed);
  const { service, url } = running;
  const name = `storm${seed}-${Math.floor(Math.random() * 1e9)}`;
  const person = { email: `${name}@example.com`, password: 'secret1' };
  const { id: userID } = service.accounts.create(person);
  const { limits } = service.accounts.byID(userID)!;
  const library = service.library(userID);
  // Each of these is true in half of the seeds, in all combinations.
  const isStreaming = seed % 2 === 0;
  const isHelped = (seed >> 1) % 2 === 0;
  const isShared = (seed >> 2) % 2 === 0;
  const isLarge = seed % 10 === 9;

  const deeds = new Deeds();
  let lastWord = 0;
  const newWord = () => `word${seed}${String(++lastWord).padStart(3, '0')}x`;
  /** The note in which each file has arrived first. The file goes with that note when it is deleted for good. */
  const arrived = new Map<string, string>();
  const remember = () => {
    for (const note of notesOf(library)) deeds.texts.set(note.hash, note.content);
    for (const { hash, noteGuid } of library.table<ServiceFile>('resource').values())
      if (!arrived.has(hash)) arrived.set(hash, noteGuid);
  };
  const addNote = (place: { notebookGuid?: string } = {}) => {
    const word = newWord();
    const content = textOf([`<div>${word}</div>`]);
    deeds.write(content);
    library.createNote({ seed: word, title: word, content, ...place });
  };
  // Notebooks and tags that both devices know from the start.
  const known: string[] = [];
  for (let i = chance.below(3); i > 0; i--) {
    known.push(library.createNotebook({ seed: `notebook ${i}`, name: `Notebook ${newWord()}` }).guid!);
    library.createTag({ seed: `tag ${i}`, name: `Tag ${newWord()}` });
  }
  // The oldest notes come last, when somebody may have deleted their notebook already.
  if (isLarge)
    for (const notebookGuid of known)
      for (let i = 5 + chance.below(20); i > 0; i--) addNote({ notebookGuid });
  for (let i = isLarge ? MANY_NOTES : chance.below(4); i > 0; i--) addNote();
  if (isLarge) tally.largeAccounts++;
  const shared = isShared ? library.createNotebook({ seed: name, name: `Shared ${newWord()}` }).guid! : null;
  for (let i = shared ? 1 + chance.below(3) : 0; i > 0; i--) addNote({ notebookGuid: shared! });
  remember();
  const parts = { chance, deeds, tally };
  const neighbour = shared ? await shareNotebook(running, userID, shared, `friend-${name}`, parts) : null;

  let isStormy = false;
  const storms = stormsOf(service);
  const trouble = (method: string) => {
    remember();
    const trouble = isStormy ? misfortuneOf(method, chance, tally, isHelped) : undefined;
    if (trouble?.drop || trouble?.status || trouble?.exception)
      tell(`  ${method} fails: ${JSON.stringify(trouble)}`);
    else if (CHANGES.test(method) || COMMANDS.test(method)) tell(`  ${method}`);
    return trouble;
  };
  storms.set(userID, trouble);
  const options = {
    url,
    person,
    isStreaming,
    carry: (ask: Parameters<typeof carry>[0]) => (isStormy ? carry(ask, chance, tally) : ask()),
  };
  const devices = [new Device(options), new Device(options)] as const;
  const guest = shared
    ? await inviteGuest(running, userID, shared, `guest-${name}@example.com`, options)
    : null;
  if (guest) {
    storms.set(guest.userID, trouble);
    tally.guests++;
  }

  const boards = () =>
    Object.fromEntries(
      service.entities.list({ user: userID }, BOARD).map(({ ref, label }) => [ref.id, label ?? 'Untitled']),
    );
  const things = () => serviceThings(service.entities, userID, library.table('note').keys());
  const calm: Calm = { devices, guest, library, boards, things, tally, tell };
  const life: Life = {
    ...{ seed, chance, tally, deeds, person, userID, service, newWord, tell, neighbour },
  };
  const refusals = () => tally.refusedRights + tally.fullQuotas;
  const refusedBefore = refusals();
  const problems: string[] = [];
  try {
    for (const device of devices) {
      await device.start();
      // Some first downloads finish before the storm begins.
      if (chance.next() < 0.7) await device.sync(5000).catch(() => {});
    }
    isStormy = true;
    const habits = habitsOf(life);
    const guestsHabits = habitsOf(life, true);
    const everyone = allOf(calm);
    for (let i = 0; i < STEPS; i++) {
      const device = chance.of(everyone)!;
      const [what, act] = device === guest?.device ? guestsHabits() : habits();
      // A session that has ended asks the user to sign in again; until then the device works on by itself.
      if (device.isOnline && chance.next() < 0.3) await device.signIn().catch(() => {});
      tell(`${i} device ${everyone.indexOf(device)} ${what}`);
      await device
        .tryAgain()
        .then(() => act(device))
        .catch((error) => tell(`  refused: ${error.name} ${error.message}`));
    }
    isStormy = false;
    tell(isHelped ? 'calm' : 'calm, and nobody helps');
    service.accounts.update(userID, { limits });
    for (const device of everyone) device.setDisk(false, () => false);
    if (isHelped) for (const device of everyone) device.reconnect();
    const settle = isHelped ? settleWithHelp : settleAlone;
    problems.push(...(await settle(calm)));
    if (!isStreaming && problems.length === 0) {
      tell('the stream is switched on');
      for (const device of everyone) await device.switchStreamOn();
      problems.push(...(await settle(calm)));
    }
    problems.push(...everyone.flatMap((device) => device.givenUp()));
    const kept = everyone.map((device) => device.kept()).join();
    const alive = { ...boards(), ...things() };
    // Texts and files that came with the last call.
    remember();
    problems.push(
      ...missingIn(library, alive, deeds, kept, guest ? notesOf(guest.library) : []),
      ...doubledIn(library, deeds, arrived, refusals() - refusedBefore, kept),
    );
  } finally {
    storms.delete(userID);
    if (guest) storms.delete(guest.userID);
    setClock(0);
    await Promise.all(allOf(calm).map((device) => device.close().catch(() => {})));
  }
  tally.conflicts += notesOf(library).filter(({ attributes }) => attributes.conflictSourceNoteGuid).length;
  if (problems.length === 0) return;
  const all = [notesOf(library), guest && notesOf(guest.library), ...library.table('resource').values()];
  tell(JSON.stringify(all, null, 1));
  throw new Error(`Seed ${seed}: ${problems.join('; ')}`);
}

/** What the people did and no device has any more. `kept` is what the devices show as refused or unsaved. */
function missingIn(
  library: StormLibrary,
  /** What only the stream brings: boards by their names, and all the rest. */
  things: Record<string, unknown>,
  deeds: Deeds,
  kept: string,
  /** What a guest has in notes of their own. */
  guestsNotes: readonly ServiceNote[],
): string[] {
  const texts = [...notesOf(library), ...guestsNotes].filter((note) => !note.deleted);
  const alive = new Set([...texts.map(({ content }) => content), kept].flatMap(wordsOf));
  const deleted = deeds.allDeleted();
  const lost = [...deeds.written].filter((word) => !alive.has(word) && !deleted.has(word));
  const currentValue = (id: string, field: string): string | undefined => {
    const note = library.table<ServiceNote>('note').get(id);
    if (note && field === 'title') return titleOf(note);
    if (note && field === 'notebook') return note.notebookGuid;
    const tag = /^tag (.*)/.exec(field)?.[1];
    if (note && tag && library.table('tag').has(tag)) return String(note.tagGuids.includes(tag));
    if (id in things) return String(things[id]);
    const thing = (['notebook', 'tag'] as const)
      .map((table) => library.table<ServiceThing>(table).get(id))
      .find((found) => found !== undefined);
    return thing && (field === 'place' ? placeOf(thing) : thing.name);
  };
  deeds.forgetTasksWithout((id) => library.table('note').has(id));
  return [
    ...lost.map((word) => `${word} is lost`),
    ...deeds.missing(currentValue, (id) => kept.includes(id), new Set(texts.map(titleOf))),
  ];
}

/**
 * Finds what exists twice. A text may be in one note, and once more in each copy that a conflict has left; a file is in
 * its note once.
 */
function doubledIn(
  library: StormLibrary,
  deeds: Deeds,
  arrived: ReadonlyMap<string, string>,
  /**
   * How many changes were refused. One that had arrived before, but whose answer got lost, leaves a second note when it
   * is sent again and refused.
   */
  refusals: number,
  /** Files that the service has refused are kept on their device, which shows that. */
  kept: string,
): string[] {
  const notes = notesOf(library);
  const found: string[] = [];
  const seen = new Map<string, ServiceNote>();
  for (const note of notes) {
    const words = wordsOf(note.content);
    if (new Set(words).size < words.length) found.push(`${note.guid} has words twice: ${words}`);
    // A note that was thrown away may have been kept a second time, and come back later.
    if (note.deleted || deeds.restored.has(note.guid)) continue;
    const source = note.attributes.conflictSourceNoteGuid;
    const key = `${source ?? ''} ${note.content}`;
    const other = seen.get(key);
    const isAtOnce = source && other && Math.abs(other.usn - note.usn) < AT_ONCE;
    if (other && !isAtOnce && refusals-- <= 0)
      found.push(`${note.guid} and ${other.guid} say the same: ${wordsOf(key)} (${key.slice(0, 8)})`);
    seen.set(key, note);
  }
  const files = library.table<ServiceFile>('resource');
  const deleted = deeds.allDeleted();
  const isLeft = (hash: string) => library.table('note').has(arrived.get(hash) ?? hash);
  /** Whether this text and its file were deleted for good while another device was making a copy of it. */
  const isThrownAway = ({ content, attributes }: ServiceNote, hash: string) => {
    const source = attributes.conflictSourceNoteGuid;
    const words = wordsOf(linesOf(content).find((line) => line.includes(hash)) ?? '');
    return source && !library.table('note').has(source) && words.some((word) => deleted.has(word));
  };
  for (const note of notes) {
    const has = note.resources.flatMap((id) => files.get(id) ?? []);
    for (const hash of filesOf(note.deleted ? '' : note.content)) {
      const same = has.filter((file) => file.hash === hash);
      const times = same.filter(({ usn }, i) => i === 0 || usn - same[i - 1]!.usn >= AT_ONCE).length;
      // If the journal has made a new note of a text, the files that it shows stay in the old one.
      const isElsewhere =
        arrived.has(hash) && arrived.get(hash) !== note.guid && !note.attributes.conflictSourceNoteGuid;
      if (
        times > 1 ||
        (times < 1 &&
          !isElsewhere &&
          !isThrownAway(note, hash) &&
          !kept.includes(`"hash":"${hash}"`) &&
          (isLeft(hash) || !arrived.has(hash)))
      )
        found.push(`${note.guid} has its file ${hash} ${times} times`);
    }
  }
  for (const kind of ['tag', 'notebook']) {
    const names = [...library.table<{ name: string }>(kind).values()].map(
      ({ name }) => wordsOf(name)[0] ?? name,
    );
    if (new Set(names).size < names.length) found.push(`A ${kind} exists twice: ${names.join(', ')}`);
  }
  return found;
}
