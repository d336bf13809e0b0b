/*
 * Acts on several selected cells of a three-column table, by keys, raw input and commands, and
 * compares the text of the note afterwards. `selectTwoCells` opens the page and makes the
 * selection that the first two tests act on, so it has to finish before they go on. The last test
 * makes its own selections, across the edges of the table.
 */
import { afterEach, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { type Device, TestPage } from './testPage';

let page: TestPage;
afterEach(() => page?.close());

const row = (...cells: string[]) => `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`;
const head = row('Item', 'Price', 'Shop');
const table = `<table>${head}${row('paper', 'twelve', 'Nail')}</table>`;
const send = (method: string, params: object): Promise<void> =>
  (cdp() as unknown as { send(method: string, params: object): Promise<void> }).send(method, params);
/**
 * Gives back a function, so that the keys are pressed when a case runs and not when the list of
 * cases is built.
 */
const key = (keys: string) => () => userEvent.keyboard(keys);

/** Selects "paper" and "twelve" word by word over the edge of the cell, as the handles of a phone’s selection do, too. */
async function selectTwoCells(device?: Device) {
  page = await TestPage.edit(`${table}<div>end</div>`, {}, device);
  const twoWords = '{Control>}{Shift>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Shift}{/Control}';
  await userEvent.keyboard(`{ArrowDown}{Tab}{End}${twoWords}`);
  // Makes sure that just these two cells are selected; otherwise a later failure would say nothing
  // about the action itself.
  expect(await page.call('performCopy', true, false, false)).toEqual({ plain: 'paper\ttwelve' });
}

test.each<[device: Device, how: string, act: () => Promise<void>]>([
  ['mac', 'a key', key('x')],
  ['mac', 'Backspace and a key', key('{Backspace}x')],
  ['android', 'the next letter of the keyboard', () => send('Input.insertText', { text: 'x' })],
  [
    'ios',
    'a composed letter',
    async () => {
      // This "x" is still provisional. The text that follows takes its place, so the cell ends
      // with one "x", not two.
      await send('Input.imeSetComposition', { text: 'x', selectionStart: 1, selectionEnd: 1 });
      await send('Input.insertText', { text: 'x' });
    },
  ],
])('on %s, %s takes the place of the words in two cells, and the others stay', async (device, _, act) => {
  await selectTwoCells(device);
  await act();
  const empty = '<div><br/></div>';
  await expect
    .poll(() => page.body(), { timeout: 2000 })
    .toBe(`<table>${head}${row('<div>x</div>', empty, 'Nail')}</table><div>end</div>`);
});

test.each<[what: string, act: () => Promise<void>, rows: string]>([
  [
    'merged',
    () => page.call('mergeCells'),
    `${head}<tr><td colspan="2">paper<div>twelve</div></td><td>Nail</td></tr>`,
  ],
  ['deleted with their columns', () => page.call('deleteTableColumns'), row('Shop') + row('Nail')],
  [
    'coloured, whatever one of them has already',
    async () => {
      await page.call('setTableCellColor', '#ff0000');
      // The second call finds both cells coloured already, and must neither clear the colour nor
      // write it twice.
      await page.call('setTableCellColor', '#ff0000');
    },
    `${head}${row('paper', 'twelve').replaceAll('<td>', '<td style="background-color:rgb(255, 0, 0);">').replace('</tr>', '<td>Nail</td></tr>')}`,
  ],
])('cells that a finger has selected are %s', async (_, act, rows) => {
  await selectTwoCells('android');
  expect(await page.call('queryCommandEnabled', 'mergecells')).toBe('true');
  await act();
  expect(await page.body()).toBe(`<table>${rows}</table><div>end</div>`);
});

test.each([
  // A selection that begins outside includes the whole table.
  ['{ArrowRight}{Shift>}{ArrowDown}{ArrowDown}{/Shift}', '<div>o~</div>'],
  ['{Control>}{End}{/Control}{Shift>}{ArrowUp}{/Shift}', '<div>one~</div>'],
  // If it begins inside, the cells stay, and cells that weren't selected keep their text.
  [
    '{ArrowDown}{ArrowDown}{Tab}{Shift>}{ArrowDown}{ArrowDown}{/Shift}',
    `<div>one</div><table>${head}${row('paper', 'twelve~', '<div><br/></div>')}</table>`,
  ],
])('who selects on past a table by keys comes out at the other side: %s', async (keys, expected) => {
  page = await TestPage.edit(`<div>one</div>${table}<div>end</div>`);
  // The "~" shows where the caret is left. In the last case, the selection runs from the end of
  // "twelve" into the text below: "Nail" and "end" go, but the cell of "Nail" stays.
  await userEvent.keyboard(`${keys}{Backspace}~`);
  expect(await page.body()).toBe(expected);
});
