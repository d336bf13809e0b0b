import { expect, test } from 'vitest';
import { until } from '../datalayer/host/testClient';
import { signedIn } from './app';

const text = (words: string) => `<qd-note><div>${words}</div></qd-note>`;

test('the device finds what is written on it, also after a new start without a network', async () => {
  const { app, device, userID } = await signedIn();
  const library = app.service.library(userID);
  library.createNote({ title: 'Roof', content: text('Ten slates, 美術館') });

  const find = async (words: string, mode = 'Strict') => {
    const groups = await device.ask<{ type: string; totalResultCount: number }[]>(
      `query ($words: String!) {
        SearchEx(query: { searchStr: $words }, param: { resultSpec: [{ type: NOTE }] }, localSearchMode: ${mode}) {
          results { type totalResultCount }
        }
      }`,
      { words },
    );
    return groups[0]?.totalResultCount;
  };
  const finds = (words: string, count: number) =>
    until(`"${words}" is found ${count} times`, async () => (await find(words)) === count, 20_000);
  await finds('slat*', 1);
  await finds('美術', 1);

  await app.stop();
  const fence = await device.ask<string>(
    'mutation ($content: String) { noteCreate(label: "Fence", noteContent: $content) { result } }',
    { content: text('Forty slats') },
  );
  await finds('slat*', 2);
  expect(await find('forty', 'Default')).toBe(1);
  await device.page.reload();
  await device.newNoteButton.waitFor();
  await finds('slat*', 2);
  await device.ask(`mutation { noteDelete(note: "${fence}") { success } }`);
  await finds('slat*', 1);
}, 240_000);
