/** The end of a storm: sends everything that waits, and checks that both devices show what the service has. */
import { isEqual } from '../../../core/immutable';
import { pause, uptime } from './clock';
import type { Device } from './device';
import type { Guest } from './guest';
import {
  notesOf,
  placeOf,
  type ServiceFile,
  type ServiceNote,
  type ServiceThing,
  type StormLibrary,
  titleOf,
} from './service';
import { shownThings, type Things } from './tasks';
import type { Tally } from './trouble';

export interface Calm {
  devices: readonly Device[];
  guest: Guest | null;
  library: StormLibrary;
  boards(): Record<string, unknown>;
  /** Tasks, reminders and widgets, as the service has them. */
  things(): Things;
  tally: Tally;
  tell(text: string): void;
}
const LONGEST_CALM_MS = 60_000;
export const allOf = ({ devices, guest }: Pick<Calm, 'devices' | 'guest'>): readonly Device[] =>
  guest ? [...devices, guest.device] : devices;

/** Gives a device all it needs to finish. Returns what is still missing. */
async function helped(device: Device, tally: Calm['tally']): Promise<string[]> {
  const problems: string[] = [];
  device.setOnline(true);
  device.hurry();
  await device.signIn();
  // What is left of the last run is taken in a while after the start.
  const additions = await device.additions();
  if (additions.length) problems.push(`Still to come into notes: ${additions}`);
  await device
    .sync(5000)
    .catch((error) => problems.push(`Synchronization fails: ${error.name} ${error.message}`));
  const drafts = await device.drafts();
  tally.refusedTexts += drafts.filter((session) => session.startsWith('refused')).length;
  // The next start saves what the journal still holds.
  if (drafts.length) {
    problems.push(`Left in the journal: ${drafts}`);
    await device.kill();
  } else {
    await device.flush();
    const unsent = await device.unsent();
    if (unsent.length) problems.push(`Left unsent: ${unsent}`);
  }
  return problems;
}

/**
 * Settles with the help of people, who go online again and restart devices that lag behind. Returns what is still wrong
 * at the end.
 */
export async function settleWithHelp(calm: Calm): Promise<string[]> {
  const { tally, tell } = calm;
  const devices = allOf(calm);
  let problems: string[] = [];
  for (let round = 0; round < 40; round++) {
    problems = [];
    try {
      for (const device of devices) problems.push(...(await helped(device, tally)));
      if (problems.length === 0) problems = await differences(calm);
    } catch (error) {
      // An account is being opened, say.
      problems.push(`A device fails: ${(error as Error).message}`);
    }
    if (problems.length === 0) return [];
    tell(`not yet: ${problems.join('; ')}`);
    await pause(20 + round * 5);
  }
  return problems;
}

/** Settles without help, except that people sign in where a device asks for it. */
export async function settleAlone(calm: Calm): Promise<string[]> {
  const { tell } = calm;
  const devices = allOf(calm);
  const end = uptime() + LONGEST_CALM_MS;
  for (const device of devices) if (!device.isOnline) device.setOnline(true);
  for (;;) {
    let problems: string[];
    try {
      for (const device of devices) await device.signIn();
      problems = [];
      for (const [i, device] of devices.entries())
        for (const what of [...(await device.unsent()), ...(await device.additions())])
          problems.push(`Device ${i} keeps ${what}`);
      if (problems.length === 0) problems = await differences(calm);
    } catch (error) {
      // An account is being opened, say.
      problems = [`A device fails: ${(error as Error).message}`];
    }
    if (problems.length === 0) return [];
    tell(`not yet: ${problems.join('; ')}`);
    if (uptime() > end) return problems;
    await pause(300);
  }
}

/** The notes that a guest sees with another text than they have, that they miss, or that they still see. */
async function guestsDifferences({ device, notes }: Guest): Promise<string[]> {
  const expected = Object.fromEntries(
    notes().flatMap(({ guid, hash, deleted }) => (deleted ? [] : [[guid, hash]])),
  );
  const shown = (await device.notes()).flatMap(({ id, hash, isTrashed }) => (isTrashed ? [] : [[id, hash]]));
  return unlike('The guest', 'note', Object.fromEntries(shown), expected);
}

function unlike(
  who: string,
  kind: string,
  shown: Record<string, unknown>,
  expected: Record<string, unknown>,
): string[] {
  return [...new Set([...Object.keys(shown), ...Object.keys(expected)])]
    .filter((id) => !isEqual(shown[id], expected[id]))
    .map((id) => {
      const [has, wanted] = [shown, expected].map((all) => JSON.stringify(all[id]));
      return `${who} has the ${kind} ${id} as ${has} for ${wanted}`;
    });
}

async function differences({ devices, guest, library, boards, things }: Calm): Promise<string[]> {
  const found = guest ? await guestsDifferences(guest) : [];
  const notes = notesOf(library);
  const expected = new Map(
    notes.map((note) => [
      note.guid,
      JSON.stringify([
        titleOf(note),
        note.hash,
        Boolean(note.deleted),
        note.notebookGuid,
        [...note.tagGuids].sort(),
      ]),
    ]),
  );
  for (const [i, device] of devices.entries()) {
    if (device.isStreaming) {
      const shownBoards = (await device.things('Board')).map(({ id, label }) => [id, label]);
      found.push(...unlike(`Device ${i}`, 'board', Object.fromEntries(shownBoards), boards()));
      found.push(
        ...unlike(`Device ${i}`, 'thing', await shownThings((type) => device.nodes(type)), things()),
      );
    }
    const shown = await device.notes();
    for (const note of shown) {
      const state = JSON.stringify([note.label, note.hash, note.isTrashed, note.parent, note.tags]);
      const wanted = expected.get(note.id);
      if (wanted === undefined) found.push(`Device ${i} has ${note.id}, the service doesn't`);
      else if (wanted !== state) found.push(`Device ${i} has ${state} for ${wanted}`);
      else if (!note.isTrashed) {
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
    if (shown.length < expected.size) found.push(`Device ${i} lacks ${expected.size - shown.length} notes`);
    for (const [type, table] of [
      ['Notebook', 'notebook'],
      ['Tag', 'tag'],
    ] as const) {
      const named = [...library.table<ServiceThing>(table)].map(
        ([id, thing]) => `${id} ${thing.name} ${placeOf(thing)}`,
      );
      const has = (await device.things(type)).map(({ id, label, place }) => `${id} ${label} ${place}`);
      if (named.sort().join() !== has.sort().join())
        found.push(`Device ${i} has the ${table}s ${has} for ${named}`);
    }
  }
  return found;
}
