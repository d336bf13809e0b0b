/*
 * Checks what a search finds while the service can be reached and after it has been stopped. The
 * first test asks the device directly through countFound, the second works the search screen.
 * Notes are made both in the library of the service and on the device itself, so what arrives and
 * what is written here must each become findable. The steps build on one another: counts and
 * titles depend on the notes made and deleted before.
 */
import { expect, test } from 'vitest';
import { until } from '../datalayer/host/testClient';
import { type Device, signedIn } from './app';

/**
 * The words go in as they are, so they mustn't contain characters that mean something in markup.
 */
const text = (words: string) => `<qd-note><div>${words}</div></qd-note>`;
/**
 * The words travel as a variable and may hold quotes; the mode is an enum value and is written
 * into the query itself.
 */
async function countFound(device: Device, words: string, mode = 'Strict') {
  const groups = await device.ask<{ type: string; totalResultCount: number }[]>(
    `query ($words: String!) {
      SearchEx(query: { searchStr: $words }, param: { resultSpec: [{ type: NOTE }] }, localSearchMode: ${mode}) {
        results { type totalResultCount }
      }
    }`,
    { words },
  );
  // There is one group at most, as one type is asked for. Without a group this is undefined, which
  // equals no count, so a poll simply goes on.
  return groups[0]?.totalResultCount;
}

test('the device finds what is written on it, also after a new start without a network', async () => {
  const { app, device, userID } = await signedIn({ isKept: true });
  const library = app.service.library(userID);
  library.createNote({ title: 'Roof', content: text('Ten slates, 美術館') });

  // Asks again until the count fits, since a note can be found only some time after it was
  // written.
  const finds = (words: string, count: number) =>
    until(
      `"${words}" is found ${count} times`,
      async () => (await countFound(device, words)) === count,
      20_000,
    );
  await finds('slat*', 1);
  // The beginning of a longer run of characters is found without a star.
  await finds('美術', 1);

  await app.stop();
  const fence = await device.ask<string>(
    'mutation ($content: String) { noteCreate(label: "Fence", noteContent: $content) { result } }',
    { content: text('Forty slats') },
  );
  // "slates" in the note from the service and "slats" in the one just written.
  await finds('slat*', 2);
  expect(await countFound(device, 'forty', 'Default')).toBe(1);
  await device.page.reload();
  await device.newNoteButton.waitFor();
  // Doesn't poll: after the reload, with the service still stopped, both notes have to be found at
  // once.
  expect(await countFound(device, 'slat*', 'Default')).toBe(2);
  await device.ask(`mutation { noteDelete(note: "${fence}") { success } }`);
  await finds('slat*', 1);
}, 240_000);

test('three letters find notes, notebooks and tags, with a network and without one', async () => {
  const { app, device, userID } = await signedIn({ isKept: true });
  const { page } = device;
  const library = app.service.library(userID);
  const notebookGuid = library.createNotebook({ name: 'Lantern walk' }).guid!;
  const tagGuids = [library.createTag({ name: 'lantern oil' }).guid!];
  // Puts the match far behind the start of the text, so a row that showed only the start wouldn't
  // contain it.
  const far = 'Behind everything that nobody has looked at for years stand the';
  library.createNote({ title: 'Attic', content: text(`${far} lanterns`), notebookGuid });
  library.createNote({ title: 'Lanterns to mend', content: text('Six of them'), tagGuids });
  library.createNote({ title: 'Planks', content: text('For the boat') });
  await device.row('Attic').waitFor();

  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const field = page.getByRole('textbox', { name: 'Search', exact: true });
  const rows = page.getByTestId('note-list').getByRole('button');
  const titles = ['Attic', 'Lanterns to mend', 'Planks', 'Lanyard'];
  // Turns each row into the title it starts with and compares the order too. A row with none of
  // these titles becomes undefined and fails.
  const shows = (...expected: string[]) =>
    expect
      .poll(async () => {
        const found = await rows.allTextContents();
        return found.map((row) => titles.find((title) => row.startsWith(title)));
      })
      .toEqual(expected);
  const choose = async (option: string) => {
    await press('Search results options');
    await page.getByRole('button', { name: option }).click();
  };
  // The names are suggestions that have to be there before Enter is pressed.
  const search = async (words: string, ...names: string[]) => {
    await field.fill(words);
    for (const name of names) await page.getByRole('button', { name, exact: true }).waitFor();
    await field.press('Enter');
  };
  await press('Search');
  // The order matters: the service is stopped in the second round and stays so until the resume
  // near the end. Each round has to clear its filters and its extra note for the next.
  for (const isOnline of [true, false]) {
    if (!isOnline) {
      // Without a network only texts that have arrived are found.
      await expect.poll(() => countFound(device, 'lan*')).toBe(2);
      await app.stop();
    }
    await search('lan', 'Lantern walk', 'lantern oil', 'Lanterns to mend');
    await shows('Lanterns to mend', 'Attic');
    // Also in the text that is longer than its row.
    await expect.poll(() => rows.getByText(/^lan$/i).count()).toBe(2);

    // Written and thrown away while the results are shown.
    const note = await device.ask<string>(
      'mutation ($content: String) { noteCreate(label: "Lanyard", noteContent: $content) { result } }',
      { content: text('For the keys') },
    );
    // The search isn't sent again, so the open list has to follow by itself, to three rows and
    // back to two.
    await expect.poll(() => rows.count()).toBe(3);
    await device.ask(`mutation { noteDelete(note: "${note}") { success } }`);
    await shows('Lanterns to mend', 'Attic');

    await choose('Filter notes');
    await press('Tags');
    await page.getByRole('checkbox', { name: 'lantern oil' }).click();
    await press('Done');
    await press('Done');
    await shows('Lanterns to mend');
    await press('Clear lantern oil');
    await shows('Lanterns to mend', 'Attic');

    // What fits becomes a filter, and the keyboard stays.
    await field.fill('lan');
    await press('lantern oil');
    await page.keyboard.press('Enter');
    await shows('Lanterns to mend');
    await press('Clear lantern oil');
  }
  await search('lan');

  await choose('Sort by');
  await page.getByRole('radio', { name: 'Title' }).click();
  await page.keyboard.press('Escape');
  // The reverse of the order before, which proves that the sorting took effect.
  await shows('Attic', 'Lanterns to mend');

  await choose('Save search');
  await page.getByPlaceholder('Saved search name').fill('Light');
  await press('Save');
  await page.getByRole('heading', { name: 'Light' }).waitFor();
  await press('Return to previous screen');
  await press('Search');
  await page.getByRole('tab', { name: 'Saved' }).click();
  await press('Light');
  // Again in the order by title, now from the saved search.
  await shows('Attic', 'Lanterns to mend');

  // Only the service knows the trash, and is asked as soon as it is there again.
  await search('lanyard intrash:*');
  await page.getByText('Search unavailable').waitFor();
  await app.resume();
  await device.reconnect();
  // Enter isn't pressed again. Each round threw one such note away, but the one from the round
  // without a network may still be on its way, so one row is enough.
  await expect.poll(() => rows.count()).toBeGreaterThan(0);
});
