/*
 * Interrupts writing in a browser and checks that what was typed is still there. The first test
 * goes through `ways` in a seeded order and keeps the expected text of each note in a map, so
 * later rounds may add to notes of earlier ones. Some ways put another page into the device, so
 * what follows them has to ask the device for its page again. The other two tests kill the browser
 * while a contact is filled in, and let a player act by chance.
 */
import { expect, test } from 'vitest';
import { shownPage } from '../tools/device';
import { emptyPlayerTally, runPlayer } from '../tools/player';
import { beginNote, type Device, signedIn, titles, typeTitle } from './app';

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));

/** The same row of numbers for the same seed. */
function dice(seed: number) {
  // The product stays below 2^53, so it is exact. A seed of 0 would give nothing but zeros. With
  // 7919 the first state is 382258049, and below 6 that gives 5, the last of the ways.
  let state = seed;
  return (below: number) => {
    state = (state * 48271) % 2147483647;
    return state % below;
  };
}

/** What may happen right after the last letter. */
const ways: Record<string, (device: Device) => Promise<unknown>> = {
  async 'the browser is killed'(device) {
    await wait(100);
    await device.kill();
    await device.open();
  },
  async 'the app is loaded again'({ page }) {
    await wait(100);
    await page.reload();
  },
  'the note is left': (device) => device.back(),
  async 'a step back leads out of it'({ page, newNoteButton }) {
    await page.evaluate(() => history.back());
    // Where the note was only read before, the first step ends the writing.
    const edit = page.getByRole('button', { name: 'Edit' });
    // Either the list or the reading view comes, depending on how the note was opened. Only the
    // reading view needs a second step back.
    await edit.or(newNoteButton).first().waitFor();
    if (await edit.isVisible()) await page.evaluate(() => history.back());
  },
  async 'another tab goes on'(device) {
    const former = device.page;
    // From here on the device means the new tab. The old one is closed only after it has shown
    // that it gave way.
    device.page = await former.context().newPage();
    await device.page.setViewportSize({ width: 390, height: 844 });
    await device.page.goto(former.url());
    await device.page.getByRole('button', { name: 'Use here' }).click();
    await former.getByRole('button', { name: 'Use here' }).waitFor();
    await former.close();
  },
  // As the browser does when it had no memory left for it.
  async 'the page of the note is loaded again'({ page }) {
    const frame = await (await page.locator(shownPage).elementHandle())!.contentFrame();
    // Reloads the frame alone; the app around it keeps running.
    await frame!.evaluate(() => location.reload());
  },
};

test('every letter is there, whatever happens after it', async () => {
  const { device } = await signedIn();
  const roll = dice(7919);
  const notes = new Map<string, string>();
  const order = Object.keys(ways);
  while (order.length) {
    // Takes the way out of the list, so each is played once and the loop ends.
    const [way] = order.splice(roll(order.length), 1) as [string];
    const known = [...notes.keys()];
    const { page } = device;
    // Another one after the browser's end.
    const body = () => device.note.getByRole('textbox', { name: 'Note', exact: true });
    // The roll may point one past the end, which gives undefined and so a new note. With two known
    // notes, 0 and 1 choose one of them and 2 starts "Note 2".
    let title = known[roll(known.length + 1)];
    if (title) {
      await device.row(title).click();
      await page.getByRole('button', { name: 'Edit' }).click();
      // The map appends the new words, so the caret has to be at the very end.
      await body().press('ControlOrMeta+End');
    } else {
      title = `Note ${known.length}`;
      await beginNote(device);
      await typeTitle(device, title);
      await page.keyboard.press('Enter');
    }
    // One to twelve words of up to four characters, each with a full stop and without blanks: 35
    // becomes "z.".
    const words = Array.from({ length: 1 + roll(12) }, () => `${roll(1e6).toString(36)}.`).join('');
    await page.keyboard.type(words, { delay: roll(30) });
    notes.set(title, (notes.get(title) ?? '') + words);
    await ways[way]!(device);
    // At once, while the last editor still saves.
    if (/left|leads/.test(way)) await device.row(title).click();
    else await device.openNote(title);
    const message = `${title}, after ${way}`;
    await expect.poll(() => body().innerText(), { message }).toContain(notes.get(title)!);
    await device.back();
    await device.page.locator(shownPage).waitFor({ state: 'hidden' });
  }
  // The whole list is compared, so a second copy of a note fails as much as a lost one.
  expect(await titles(device)).toEqual([...notes.keys()].sort());
}, 360_000);

test('a contact that somebody was writing when the browser was killed is in its note, once', async () => {
  const { device } = await signedIn();
  const press = (name: string) => device.page.getByRole('button', { name, exact: true }).last().click();
  const write = async (field: string, value: string) => {
    await device.page.getByRole('textbox', { name: field, exact: true }).fill(value);
    // Asks what the device has kept of the unfinished form. Only once the value is in there is the
    // browser killed, so the test doesn't depend on timing.
    const kept = () => device.ask('{ UnfinishedAdditions { addition } }').then(JSON.stringify);
    await expect.poll(kept).toContain(value);
    await device.kill();
    await device.open();
  };
  const card = () => device.note.getByRole('group', { name: 'Contact' });
  await beginNote(device);
  await press('Insert');
  await press('Contact');
  // Listens before the click, or the event could be missed.
  const choice = device.page.waitForEvent('filechooser');
  const photo = device.page.getByRole('button', { name: 'Choose photo…' });
  await photo.click();
  await (await choice).setFiles('docs/notes.png');
  // It is cut to size first.
  await press('Done');
  await photo.locator('img').waitFor();
  await write('Name', 'Ann Bell');
  await device.openNote('Ann Bell');
  await card().getByRole('img').waitFor();
  await press('Edit');
  await card().getByText('Ann Bell').click();
  await press('Edit contact');
  await write('Company', 'Bell and Sons');
  await device.openNote('Ann Bell');
  await card().getByText('Bell and Sons').waitFor();
  // A list of exactly one card: finishing the addition twice would show here.
  expect(await card().allInnerTexts()).toEqual([expect.stringMatching(/Ann Bell\s+Bell and Sons/)]);
});

/** `npm run soak -- typing` plays many more. */
test('whatever somebody does with their notes by chance, each word stays', async () => {
  const log: string[] = [];
  const tally = emptyPlayerTally();
  // The steps are added to the message only on failure, to show what led there.
  await runPlayer(5, (text) => void log.push(text), tally, 12).catch((error) => {
    throw new Error(`${error.message}\n${log.join('\n')}`);
  });
  // A run that wrote nothing would otherwise pass without having tested anything.
  expect(tally.words).toBeGreaterThan(0);
}, 240_000);
