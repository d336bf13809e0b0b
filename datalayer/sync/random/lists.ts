/**
 * Several devices write in one list, each in lines of its own, while they come and go. In the end there is one note, with
 * everything in it once.
 */
import { chanceOf } from '../../../core/chance';
import { pause, uptime } from './clock';
import { wordsOf } from './deeds';
import { Device, linesOf } from './device';
import { textOf } from './people';
import { notesOf, type StormService, stormsOf } from './service';
import { CHANGES } from './trouble';

/**
 * Each call makes a fresh tally. The keys of the first row are also the values of `deed` in
 * `write`, which counts with `tally[deed]++`, so both must be renamed together.
 */
export const emptyLists = () => ({
  ...{ added: 0, changed: 0, takenOut: 0, ticked: 0 },
  ...{ kills: 0, lostSaves: 0, lostAnswers: 0, brokenConnections: 0 },
});
const STEPS = 60;
const LONGEST_CALM_MS = 30_000;
const BOX = '<qd-todo checked="false"/>';
const TICKED = BOX.replace('false', 'true');

export async function runLists(
  seed: number,
  { service, url }: StormService,
  tally = emptyLists(),
  tell: (text: string) => void = () => {},
): Promise<void> {
  const chance = chanceOf(seed);
  const person = { email: `list${seed}-${Math.floor(Math.random() * 1e9)}@example.com`, password: 'secret1' };
  const { id: userID } = service.accounts.create(person);
  const library = service.library(userID);
  let count = 0;
  // Pads to at least three digits: the first word is word001x, and the thousandth would be
  // word1000x.
  const newWord = () => `word${String(++count).padStart(3, '0')}x`;
  const words = new Set([newWord(), newWord()]);
  const ticked = new Set<string>();
  library.createNote({
    seed: 'list',
    title: 'List',
    content: textOf([...words].map((word) => `<div>${BOX}${word}</div>`)),
  });
  const { guid } = notesOf(library)[0]!;

  let isStormy = false;
  stormsOf(service).set(userID, (method) => {
    // In calm times the roll is 1, so nothing is dropped and no random number is used up.
    const roll = isStormy ? chance.next() : 1;
    // A roll of 0.03 drops a changing call afterwards, but any other call beforehand, since it
    // falls through to the next check. A roll of 0.07 drops either kind beforehand, and 0.5 lets
    // it pass.
    if (roll < 0.05 && CHANGES.test(method)) {
      tally.lostAnswers++;
      return { drop: 'after' };
    }
    if (roll < 0.1) tally.brokenConnections++;
    return roll < 0.1 ? { drop: 'before' } : undefined;
  });
  const isStreaming = seed % 2 === 0;
  const devices = [1, 2, 3].map(() => new Device({ url, person, isStreaming, carry: (ask) => ask() }));

  // Changes one line of the list, then keeps `words`, `ticked` and `device.own` in step with it,
  // because the final check compares the note with these sets.
  const write = async (device: Device) => {
    const from = chance.next() < 0.5 && device.open ? device.open : await device.openNote(guid);
    if (!from) return;
    const lines = linesOf(from.text);
    // The index may be one past the last line. Then `line` is empty, so it can be neither ticked
    // nor owned, and a new line goes to the end.
    const at = chance.below(lines.length + 1);
    const line = lines[at] ?? '';
    const isOwn = wordsOf(line).some((word) => device.own.has(word));
    const roll = chance.next();
    // Lines without a word of this device are not rewritten or taken out, only ticked or pushed
    // down by a new one. For an own line that is not ticked, a roll of 0.3 adds, 0.5 takes out and
    // 0.8 changes.
    const isNew = !isOwn || roll < 0.4;
    const word = newWord();
    let deed: keyof typeof tally;
    if (line && chance.next() < 0.2) {
      deed = 'ticked';
      lines[at] = line.replace(BOX, TICKED);
    } else if (isNew) {
      deed = 'added';
      lines.splice(at, 0, `<div>${BOX}${word}</div>`);
    } else if (roll < 0.6) {
      deed = 'takenOut';
      lines.splice(at, 1);
    } else {
      deed = 'changed';
      lines[at] = line.replace('</div>', ` ${word}</div>`);
    }
    // The books are kept after this succeeds. If it throws, the sets and the tally stay as they
    // were, and the main loop reports the refusal.
    await device.type(from, textOf(lines));
    tally[deed]++;
    // The first word stands for the line, as later changes append their words behind it.
    if (deed === 'ticked') ticked.add(wordsOf(line)[0]!);
    else if (deed === 'takenOut') for (const gone of wordsOf(line)) words.delete(gone);
    else for (const kind of [words, device.own]) kind.add(word);
    tell(`  ${wordsOf(from.text)} > ${wordsOf(device.open!.text)}`);
    const end = chance.next();
    // The new word is already in `words` here, so typed text has to survive a kill that comes
    // before the save.
    if (end < 0.1) {
      tally.lostSaves++;
      return device.kill();
    }
    await device.save();
    // Comes after the save, so that a failed save, which throws, leaves the draft in place.
    await device.dropDraft();
  };
  const act = async (device: Device) => {
    const roll = chance.next();
    if (roll < 0.6) return write(device);
    if (roll < 0.7) return device.setOnline(!device.isOnline);
    if (roll < 0.75) {
      tally.kills++;
      return device.kill();
    }
    return roll < 0.9 ? device.sync() : pause(chance.below(20));
  };
  // A note that cannot be read gives null as its first entry, which does not equal any content, so
  // the device counts as unsettled.
  const stateOf = async (device: Device) =>
    JSON.stringify([(await device.read(guid))?.text, (await device.unsent()).length, await device.drafts()]);

  try {
    // All devices start and sync before the storm, one after the other.
    for (const device of devices) {
      await device.start();
      await device.sync(5000);
    }
    isStormy = true;
    for (let i = 0; i < STEPS; i++) {
      const device = chance.of(devices)!;
      tell(`${i} device ${devices.indexOf(device)}`);
      await act(device).catch((error) => tell(`  refused: ${error.name} ${error.message}`));
    }
    isStormy = false;
    tell('calm');
    const end = uptime() + LONGEST_CALM_MS;
    // First lets every device sync, then reads the service's content, as those syncs may still
    // change it. The array has the same order as in `stateOf`: text, number of unsent changes,
    // drafts.
    const isSettled = async () => {
      for (const device of devices) {
        device.setOnline(true);
        await device.sync(5000).catch(() => {});
      }
      const settled = JSON.stringify([notesOf(library).find((note) => note.guid === guid)!.content, 0, []]);
      for (const device of devices) if ((await stateOf(device)) !== settled) return false;
      return true;
    };
    while (!(await isSettled())) {
      // The time is checked between rounds, so a round that has begun late may still succeed.
      if (uptime() > end)
        throw new Error(`Seed ${seed}: unsettled, ${await Promise.all(devices.map(stateOf))}`);
      await pause(20);
    }
  } finally {
    stormsOf(service).delete(userID);
    // Errors while closing are swallowed, or they would replace the one that ended the run.
    await Promise.all(devices.map((device) => device.close().catch(() => {})));
  }
  const notes = notesOf(library);
  // Duplicates stay in this sorted list, so a word that is there twice fails the comparison with
  // the set, just as a missing one does.
  const found = notes.flatMap(({ content }) => wordsOf(content)).sort();
  const unticked = notes
    .flatMap(({ content }) => linesOf(content))
    .filter((line) => line.includes(BOX) && ticked.has(wordsOf(line)[0]!));
  if (notes.length === 1 && found.join() === [...words].sort().join() && !unticked.length) return;
  throw new Error(
    `Seed ${seed}: ${notes.length} notes with ${found} instead of ${[...words].sort()}, not ticked: ${unticked}`,
  );
}
