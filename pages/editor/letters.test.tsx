/*
 * Opens notes in a test page and checks which letters the page requests from the app. Each test
 * passes markup to `open` and reads the requests through `asked`; two of them also load the
 * matching faces with `lettersOf` and hand them back through `addLetters`.
 */
import { expect, onTestFinished, test } from 'vitest';
import { lettersOf } from '../../ui/kit/theme/typeface';
import { TestPage } from './testPage';

const own = { family: 'Source Sans Pro' };
const open = async (qdml: string) => {
  const page = await TestPage.open({ rte: { qdml: `<qd-note>${qdml}</qd-note>` } });
  onTestFinished(() => page.close());
  // Filters the notifications anew on each call, so polling it also sees requests that come after
  // the page has opened.
  const asked = () =>
    page.notifications.filter(({ name }) => name === 'lettersMissing').map(({ info }) => info);
  return { page, asked };
};

test('a text with letters of other languages gets them from the app', async () => {
  const { page, asked } = await open('<div>Zażółć <b>gęślą</b></div>');
  await expect.poll(asked).toEqual(
    expect.arrayContaining([
      { ...own, weight: '400', style: 'normal' },
      { ...own, weight: '700', style: 'normal' },
    ]),
  );
  const faces = await lettersOf({ ...own, weight: '400', style: 'normal' });
  for (const letters of ['U+100-2AF', 'U+400-45F', 'U+370-3FF', 'U+1EA0-1EF9'])
    expect(
      faces.some(({ unicodeRange, data }) => unicodeRange.includes(letters) && data.byteLength > 4000),
    ).toBe(true);
  // Counted just before the faces are handed over, so a request caused by `addLetters` itself
  // would show.
  const before = asked().length;
  await page.call('addLetters', faces);
  expect(asked()).toHaveLength(before);
});

test('a text in English or French asks for nothing, even after one in another language', async () => {
  const { page: other } = await open('<div>Zażółć</div>');
  // The second note may open only once the first has really made its request.
  await other.next('lettersMissing');
  const { asked } = await open('<div>“Voilà”, said Zoë: 5 € <b>œuvre</b></div>');
  // An empty list would pass at once, so a late request gets half a second to arrive.
  await new Promise((done) => setTimeout(done, 500));
  expect(asked()).toEqual([]);
});

test.each([
  ['serif', 'Noto Serif', "Georgia,'Noto Serif','Times New Roman',serif"],
  ['slab serif', 'Roboto Slab', "'Roboto Slab',Rockwell,'Noto Serif',serif"],
  ['script', 'Dancing Script', "'Dancing Script','Snell Roundhand','Segoe Script',cursive"],
  ['handwritten', 'Coming Soon', "'Coming Soon','Bradley Hand','Segoe Print',cursive"],
])('a text in %s has letters of its own, which are fetched for it', async (_, family, families) => {
  const { page, asked } = await open(`<div><span style="font-family:${families}">Lisbon</span></div>`);
  const wanted = { family, weight: '400', style: 'normal' };
  await expect.poll(asked).toContainEqual(wanted);
  const faces = await lettersOf(wanted);
  // The pattern accepts a range that starts at zero, such as U+0000-00FF, but not U+100-2AF.
  expect(
    faces.some(({ unicodeRange, data }) => /^U\+0+-/.test(unicodeRange) && data.byteLength > 10_000),
  ).toBe(true);
  await page.call('addLetters', faces);
});
