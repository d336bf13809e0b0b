/*
 * Runs the editor in a real browser and checks what keys, taps and page functions make of a note.
 * A test opens a page with the note's markup, acts on it, and compares the markup that
 * `page.body()` gives back, so a change in the wrong place shows up as well. Larger tables of
 * cases share one test body, with the note, the keys and the expected result in each row. The
 * shared `page` is closed after each test, so a test has to open its own before it acts.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type Device, TestPage } from './testPage';

let page: TestPage;
afterEach(() => page?.close());

test('paste keeps structure, joins lines and makes links of addresses', async () => {
  page = await TestPage.edit('<div>start</div>');
  await userEvent.keyboard('{End}');
  // The list in the expected body shows that HTML is preferred to the plain text beside it. The
  // event handlers and the picture must be gone, and the first paragraph joins the line with the
  // caret, which makes "startone".
  const html = '<p>one</p><ul><li>two</li></ul><p onclick="x()">three <img src="x" onerror="x()"></p>';
  await page.call('performPaste', [
    { type: 'text/plain', value: 'one' },
    { type: 'text/html', value: html },
  ]);
  // The caret stands behind "three", so two steps mark "ee". An address pasted over marked words
  // becomes their link and doesn't replace them.
  await userEvent.keyboard('{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}');
  await page.call('performPaste', [{ type: 'text/plain', value: 'https://example.org/' }]);
  expect(await page.body()).toBe(
    '<div>startone</div><ul><li>two</li></ul><div>thr<a href="https://example.org/">ee</a></div>',
  );
  // What is typed directly behind a link must not become part of it. With nothing marked, the next
  // pasted address is inserted as text and linked to itself.
  await userEvent.keyboard(', ');
  await page.call('performPaste', [{ type: 'text/plain', value: 'https://a.example' }]);
  await userEvent.keyboard(' too');
  expect(await page.body()).toContain('</a>, <a href="https://a.example">https://a.example</a> too</div>');
  // Nothing is selected at this point, so the copy has to be empty in all its forms.
  const copy = await page.call('performCopy', true, true, true);
  expect(copy).toEqual({ plain: '', html: '', resources: [] });
});

// The same HTML is pasted twice. In the empty line, the heading is kept; at the end of "b", its
// text continues that line and gives "bTrip" in a plain line.
test('a pasted heading stays one where it takes the place of an empty line', async () => {
  page = await TestPage.edit('<div><br/></div><div>b</div>');
  const html = '<h1>Trip</h1><p>six</p>';
  await page.call('performPaste', [{ type: 'text/html', value: html }]);
  // The first paste leaves the caret in "six", so one step down leads to "b".
  await userEvent.keyboard('{ArrowDown}{End}');
  await page.call('performPaste', [{ type: 'text/html', value: html }]);
  expect(await page.body()).toBe('<h1>Trip</h1><div>six</div><div>bTrip</div><div>six</div>');
});

const card = '<div style="x-quilldex:contact;"><div>Ada</div></div>';
test('a link is only made of words: a card would give way to it', async () => {
  // The first step down selects the card, where the shortcut must ask for nothing. The second
  // reaches "b", where a link is possible.
  page = await TestPage.edit(`<div>a</div>${card}<div>b</div>`);
  await userEvent.keyboard('{ArrowDown}{Control>}k{/Control}');
  expect(page.infos('linkWanted')).toEqual([]);
  await userEvent.keyboard('{ArrowDown}{Control>}k{/Control}');
  // The list of messages grows during the test, so a length of one also shows that the card added
  // none.
  expect(page.infos('linkWanted')).toHaveLength(1);
});
/**
 * The words behind the picture matter: the line isn't empty and must stay whole when a key is
 * pressed at its edge.
 */
const photo = '<div><qd-media hash="h" type="image/png"/> see</div>';
// Each row has the note, the keys and the note expected afterwards. Without a key that moves it,
// the caret is at the beginning. So Enter in the heading "ab" splits at offset 0: the empty upper
// half becomes a plain line and "xab" stays a heading. With End first, the heading stays above and
// "x" begins a plain line. Where a row ends by typing a letter, that letter also shows where the
// caret was left.
test.each([
  ['<ul><li>a</li><li>b</li></ul>', '{ArrowDown}{Backspace}', '<ul><li>a</li></ul><div>b</div>'],
  ['<ul><li>a</li><li>b</li></ul>', '{ArrowDown}{Backspace}{Backspace}', '<ul><li>ab</li></ul>'],
  ['<ul><li>a</li><li>b</li></ul>', '{ArrowDown}{Tab}', '<ul><li>a<ul><li>b</li></ul></li></ul>'],
  // Within a list, too, Tab leads to the next cell.
  [
    '<ul><li>a<table><tbody><tr><td>b</td><td>c</td></tr></tbody></table></li></ul>',
    '{ArrowDown}{Tab}{End}x',
    '<ul><li>a<table><tbody><tr><td>b</td><td>cx</td></tr></tbody></table></li></ul>',
  ],
  ['<ul><li>a</li></ul>', '{End}{Enter}{Enter}x', '<ul><li>a</li></ul><div>x</div>'],
  ['<ul><li>a</li></ul><div>b</div>', '{End}{Delete}', '<ul><li>ab</li></ul>'],
  [
    '<ul><li>ab</li><li>cd</li></ul>',
    '{ArrowRight}{Shift>}{ArrowDown}{/Shift}{Enter}x',
    '<ul><li>a</li><li>xd</li></ul>',
  ],
  [
    '<ul><li>ab</li></ul><div>-</div><ul><li><qd-todo checked="true"/>cd</li></ul>',
    '{ArrowRight}{Shift>}{ArrowDown}{ArrowDown}{/Shift}{Enter}x',
    '<ul><li>a</li><li>xd</li></ul>',
  ],
  [
    '<ul><li><qd-todo checked="true"/>a</li><li><qd-todo/>b</li></ul>',
    '{ArrowDown}{Home}{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}x',
    '<ul><li><qd-todo checked="true"/>xb</li></ul>',
  ],
  [
    '<ul><li><qd-todo checked="true"/>a</li><li><qd-todo/>bc</li></ul>',
    '{Shift>}{ArrowRight}{ArrowRight}{ArrowRight}{/Shift}x',
    '<ul><li><qd-todo checked="true"/>xc</li></ul>',
  ],
  [
    '<div><qd-todo checked="true"/>a</div>',
    '{End}{Enter}x{Enter}{Enter}y',
    '<div><qd-todo checked="true"/>a</div><div><qd-todo checked="false"/>x</div><div>y</div>',
  ],
  [
    '<div><qd-todo checked="true"/>a</div><div><qd-todo/>b</div>',
    '{End}{Delete}x',
    '<div><qd-todo checked="true"/>axb</div>',
  ],
  ...['{Backspace}x', '{Delete}{ArrowLeft}x'].map((keys) => [
    '<blockquote><div>a</div><div>b</div></blockquote>',
    `{End}{Enter}{Enter}${keys}`,
    '<blockquote><div>ax</div><div>b</div></blockquote>',
  ]),
  ['<h1>ab</h1>', '{End}{Enter}x', '<h1>ab</h1><div>x</div>'],
  ['<h1>ab</h1>', '{Enter}x', '<div><br/></div><h1>xab</h1>'],
  // Keys at the edge of a line don't delete the block beyond it.
  ...['<ul><li>a</li></ul>', '<blockquote>a</blockquote>'].map((above) => [
    `${above}<table><tr><td>b</td><td>c</td></tr></table><div>d</div>`,
    '{End}{Delete}x',
    `${above}<table><tr><td>xb</td><td>c</td></tr></table><div>d</div>`,
  ]),
  ['<ul><li>a</li></ul><hr/><div>b</div>', '{End}{Delete}x', '<ul><li>ax</li></ul><div>b</div>'],
  [
    `<ul><li>a</li></ul>${card}<div>b</div>`,
    '{End}{Delete}x',
    `<ul><li>a</li></ul>${card}<div>x</div><div>b</div>`,
  ],
  [`${card}<div>b</div>`, '{ArrowDown}{Home}{Backspace}x', `${card}<div>x</div><div>b</div>`],
  [`${card}<div>b</div>`, '{ArrowDown}{Home}{Backspace}{Backspace}x', '<div>xb</div>'],
  [`<pre>a</pre>${photo}`, '{ArrowDown}{Home}{Backspace}x', `<pre>ax</pre>${photo}`],
  [`<pre>a</pre>${photo}`, '{End}{Delete}x', `<pre>ax</pre>${photo}`],
  [
    '<div>a</div><div><qd-media hash="h"/></div>',
    '{ArrowRight}{ArrowRight}{ArrowRight}{Backspace}',
    '<div>a</div><div><br/></div>',
  ],
  [
    '<pre>a\nb\n\tc\nd</pre>',
    '{ArrowDown}{Shift>}{ArrowDown}{ArrowDown}{/Shift}{Tab}{Shift>}{Tab}{Tab}{/Shift}{Tab}',
    '<pre>a\n\tb\n\tc\nd</pre>',
  ],
  ['text<br/>more<br/>last', '{ArrowDown}x', 'text<br/><div>xmore</div>last'],
  ['<div><br/></div>', '---x', '<hr/><div>x</div>'],
  ['<div><br/></div>', ':) a', '<div>😃 a</div>'],
  [
    '<div>a</div>',
    '{Control>}{Shift>}9{/Shift}{/Control}',
    '<ul><li><qd-todo checked="false"/><div>a</div></li></ul>',
  ],
  ['<div>a</div>', '{Control>}{Shift>}e{/Shift}{/Control}', '<div style="text-align:center;">a</div>'],
  ['<table><tr><td>a</td><td>b</td></tr></table>', '{Tab}c', '<table><tr><td>a</td><td>bc</td></tr></table>'],
  [
    '<table><tr><td>a</td><td>b</td></tr></table>',
    '{Shift>}{Tab}{/Shift}{Tab}{Tab}c{Tab}d',
    '<table><tr><td>a</td><td>b</td></tr><tr><td><div>c</div></td><td><div>d</div></td></tr></table>',
  ],
  [
    '<table><tr><td><br/></td></tr></table>',
    '{Control>}b{/Control}{Tab}c',
    '<table><tr><td><br/></td></tr><tr><td><div>c</div></td></tr></table>',
  ],
])('keys do what a person expects: %s %s', async (body, keys, expected) => {
  page = await TestPage.edit(body);
  await new Promise((resolve) => setTimeout(resolve, 210));
  await userEvent.keyboard(keys);
  expect(await page.body()).toBe(expected);
});

const table = '<table><tbody><tr><td>one</td></tr></tbody></table>';
/**
 * From the cell, one step down leads to the beginning of "two", where deleting backward meets the
 * table.
 */
const belowTable = `${table}<div>two</div>`;
/**
 * The caret has to move to the end of the cell, and neither the table nor the line may lose a
 * letter.
 */
const intoTable = `${table.replace('one', 'one~')}<div>two</div>`;
const aboveTable = `<div>two</div>${table}`;
/**
 * Deleting forward from the end of "two" leads to the beginning of the cell instead.
 */
const toTable = `<div>two</div>${table.replace('one', '~one')}`;
// The first six rows use other keys for deleting than plain Backspace and Delete, and which of
// them exist depends on the device. In the row with "ab" and "cd", the caret starts behind "a",
// and three steps mark "b", the line's end and "c". Enter removes these and begins a new line,
// which leaves "a" and "d".
test.each<[device: Device, keys: string, body: string, expected: string]>([
  // After something was deleted, the next letter doesn't replace a table.
  ['android', '{ArrowDown}{Shift>}{Backspace}{/Shift}', belowTable, intoTable],
  ['android', '{ArrowDown}{Control>}{Backspace}{/Control}', belowTable, intoTable],
  ['android', '{End}{Control>}{Delete}{/Control}', aboveTable, toTable],
  ['mac', '{ArrowDown}{Alt>}{Backspace}{/Alt}', belowTable, intoTable],
  ['mac', '{ArrowDown}{Control>}h{/Control}', belowTable, intoTable],
  ['mac', '{End}{Control>}d{/Control}', aboveTable, toTable],
  // Phones leave Enter to the browser, which knows nothing of check boxes.
  [
    'android',
    '{ArrowRight}{Enter}',
    '<ul><li><qd-todo checked="true"/>ab</li></ul>',
    '<ul><li><qd-todo checked="true"/>a</li><li><qd-todo checked="false"/>~b</li></ul>',
  ],
  [
    'android',
    '{ArrowRight}{Shift>}{ArrowRight}{ArrowRight}{ArrowRight}{/Shift}{Enter}',
    '<div>ab</div><div>cd</div>',
    '<div>a</div><div>~d</div>',
  ],
  ['android', '{End}{Shift>}{Enter}{/Shift}', '<div>a</div>', '<div>a<br/>~</div>'],
  ['ios', '{End}{Shift>}{Enter}{/Shift}', '<div>a</div>', '<div>a<br/>~</div>'],
  ['ios', '{ArrowRight}{Enter}', '<pre>ab</pre>', '<pre>a\n~b</pre>'],
])('on %s, keys do what a person expects: %s %s', async (device, keys, body, expected) => {
  page = await TestPage.edit(body, {}, device);
  await userEvent.keyboard(keys);
  // Some keys are answered only after a while.
  await new Promise((resolve) => setTimeout(resolve, 250));
  // Typed last, this sign marks where the caret has come to rest, which the markup alone wouldn't
  // tell.
  await userEvent.keyboard('~');
  expect(await page.body()).toBe(expected);
});

test('no blank line of a new note is lost, and without words it is empty again', async () => {
  page = await TestPage.edit('');
  // An empty text stands for a blank line, which is saved with a line break in it.
  const lines = (...texts: string[]) => texts.map((text) => `<div>${text || '<br/>'}</div>`).join('');
  await userEvent.keyboard('a{Enter}{Enter}{Enter}b');
  expect(await page.body()).toBe(lines('a', '', '', 'b'));
  // The first pasted line continues "b", and the blank one in the middle has to survive.
  await page.call('performPaste', [{ type: 'text/plain', value: 'c\n\nd' }]);
  expect(await page.body()).toBe(lines('a', '', '', 'bc', '', 'd'));
  // Nine is more than the steps made above, and undoing with nothing left changes nothing. The
  // result must be an empty body, not a blank line.
  for (let i = 0; i < 9; i++) await page.call('performUndo');
  expect(await page.body()).toBe('');
});

test('there is always a line to write on below the last block', async () => {
  // The note ends with a table and has no line below it. The letter must land in the spare line
  // that the editor adds, which is saved because it now has text.
  page = await TestPage.open({ rte: { qdml: '<qd-note><table><tr><td>b</td></tr></table></qd-note>' } });
  await page.tap(100, 300);
  await userEvent.keyboard('x');
  expect(await page.body()).toBe('<table><tr><td>b</td></tr></table><div>x</div>');
});

test('one letter leaves everything around it as it was written', async () => {
  // The double blank, the attribute without quotes and the line break between the rows would be
  // lost if the table were written anew as a whole. They serve to show that it isn't.
  const rows = '<thead><tr><th  class="k">a</th></tr></thead>\n<tr><td bgcolor=red>b</td></tr>';
  page = await TestPage.edit(
    `<table><caption>List</caption>${rows}</table><ul>\n<li><qd-todo id="t"/>c</li></ul>`,
  );
  // The caret starts in the caption, which becomes "xList". One step down leads to the heading
  // cell, which becomes "ya". Nothing else may differ, including the list below.
  await userEvent.keyboard('x{ArrowDown}y');
  expect(await page.body()).toBe(
    `<table><caption>xList</caption>${rows.replace('>a<', '>ya<')}</table><ul>\n<li><qd-todo id="t"/>c</li></ul>`,
  );
});

// The number is how many check boxes are expected. In the first note, the indented line, the list
// item and the last line get one each, and the rule gets none. In the second, both lines have one
// already, so the same command takes them away.
test.each([
  ['<div style="margin-left:40px;">a</div><ul><li>b</li></ul><hr/><div>c</div>', 3],
  ['<ul><li><qd-todo/>a</li><li><qd-todo/>b</li></ul>', 0],
])('with everything selected, all lines become a checklist or leave it: %s', async (body, boxes) => {
  page = await TestPage.edit(body);
  await userEvent.keyboard('{Control>}a{/Control}');
  await page.call('insertTodoList');
  // Without a single box, `match` gives null, which has to count as zero.
  expect((await page.body()).match(/<li><qd-todo/g)?.length ?? 0).toBe(boxes);
  // Between a line and its box, an indent would only be a gap.
  expect(await page.body()).not.toContain('margin-left');
});

test('a right-to-left line is written from its right edge', async () => {
  page = await TestPage.open({ rte: { qdml: '<qd-note><div>שלום עולם</div></qd-note>' } });
  // The tap is near the right edge, where a right-to-left line begins. So the letter must come
  // before the first word in the markup, too.
  await page.tap(366, 70);
  await userEvent.keyboard('x');
  expect(await page.body()).toContain('>xשלום');
});

test('the box of a right-to-left task stands at its beginning', async () => {
  // Both states come from the same markup, so that nothing but `checked` may change.
  const list = (isDone: boolean) => `<ul><li><qd-todo checked="${isDone}"/><div>חלב</div></li></ul>`;
  page = await TestPage.open({ rte: { qdml: `<qd-note>${list(false)}</qd-note>` } });
  await page.tap(362, 70);
  // Asks again until the body matches, so the test doesn't depend on how soon the tick is
  // reported.
  await expect.poll(() => page.body()).toBe(list(true));
});

test('words are bold although the blanks around them aren’t', async () => {
  // This page is the test's own and hides the shared one, so the test closes it itself at the end.
  const page = await TestPage.edit('<div>one</div>');
  // Types a blank behind the word, then marks the whole line, so the selection ends with that
  // blank.
  await userEvent.keyboard('{End} {Shift>}{Home}{/Shift}');
  await page.call('toggleBoldface');
  // The state must follow the word and not the blank. If it said false here, the button would seem
  // off although the word is bold.
  await expect.poll(() => page.infos('contextChanged').at(-1)?.context.paragraph?.state.bold).toBe(true);
  await page.call('toggleBoldface');
  // The second press has to remove the bold again, not extend it to the blank. A blank at the end
  // of a line is saved as one that doesn't break.
  expect(await page.body()).toBe('<div>one&#160;</div>');
  page.close();
});

// In these keys, a doubled opening bracket types a single one. So the row for the table types two
// pairs of brackets and "x3", which makes two columns and three rows, and the pattern counts both.
// In the row with the comma, the link has to end before it. The rows with numbers also show that a
// blank within a phone number doesn't cut its link short.
test.each<[typed: string, body: RegExp]>([
  ['1. one', /^<ol><li><div>one/],
  ['1. one{Enter}2. two', /^<ol>.*<li><div>two/],
  ['* one', /^<ul><li><div>one/],
  ['- one', /^<ul><li><div>one/],
  ['[[] one', /^<ul><li><qd-todo checked="false"\/><div>one/],
  ['[[x] one', /^<ul><li><qd-todo checked="true"\/><div>one/],
  ['***', /^<hr\/>/],
  ['===', /^<hr\/>/],
  ['```one', /^<div style="[^"]*codeblock[^"]*"><div>one/],
  ['[[][[]x3', /^<table[^>]*>(.*?<tr>(.*?<td.*?){2}<\/tr>){3}/],
  [':-) ', /😃/],
  ['www.quilldex.example ', /<a href="https:\/\/www.quilldex.example">www.quilldex.example<\/a>/],
  ['name@example.com ', /<a href="mailto:name@example.com">name@example.com<\/a>/],
  ['## one', /^<h2>one/],
  ['Call +49 170 1234567, ', /Call <a href="tel:\+491701234567">\+49 170 1234567<\/a>,/],
  ['Call +1 (800) 555-1212 ', /Call <a href="tel:\+18005551212">\+1 \(800\) 555-1212<\/a>/],
])('what the settings of writing promise is what happens: %s', async (typed, body) => {
  // Rules for headings, lists and the like only match from the beginning of a line, so the typing
  // starts in an empty one.
  page = await TestPage.edit('<div><br/></div>');
  await userEvent.keyboard(typed);
  expect(await page.body()).toMatch(body);
});

test.each([
  '<ul><li>milk</li><li>tea</li></ul>',
  '<table><tr><td>milk</td></tr><tr><td>tea</td></tr></table>',
  '<blockquote><div>milk</div><div>tea</div></blockquote>',
])('the up key leads to the title from the first line alone: %s', async (body) => {
  page = await TestPage.edit(body);
  await new Promise((resolve) => setTimeout(resolve, 210));
  // The caret goes down to "tea" and up to "milk", where "x" is typed. If the first step up
  // already led to the title, "x" would be there. Only the second step up may leave the text, so
  // "y" is the whole title.
  await userEvent.keyboard('{ArrowDown}{ArrowUp}x{ArrowUp}y');
  expect(await page.call('title')).toBe('y');
  expect(await page.body()).toBe(body.replace('milk', 'xmilk'));
});

test('formatting is told whether a button or keys have done it', async () => {
  page = await TestPage.edit('<div>a</div>', { analytics: true });
  await page.call('toggleBoldface', 'note>toolbar');
  await userEvent.keyboard('{Control>}i{/Control}');
  // The label of the button is expected for the keys, too; the two messages differ in nothing but
  // the action.
  const told = { category: 'note-formatting', label: 'note>toolbar' };
  await expect
    .poll(() => page.infos('analytics'))
    .toEqual([
      { ...told, action: 'bold' },
      { ...told, action: 'italic' },
    ]);
});

test('the keys for date and time write in the title, too', async () => {
  page = await TestPage.edit('<div>a</div>', { note: { title: 'Log ' } });
  await page.call('focus', 'title');
  await userEvent.keyboard('{End}{Shift>}{Alt>}d{/Alt}{/Shift}, {Shift>}{Alt>}t{/Alt}{/Shift}');
  // The pattern fixes the form of the date and time and not their values, which depend on when the
  // test runs.
  expect(await page.call('title')).toMatch(/^Log \w{3} \d+, \d{4}, \d+:\d\d [AP]M$/);
});

test('Undo takes back one sentence, one line or one press of a button', async () => {
  page = await TestPage.edit('<div><br/></div>');
  await userEvent.keyboard('One two. Three! four{Enter}five');
  await page.call('insertTodoList');
  await userEvent.keyboard('six');
  const undone = [];
  // Six steps lead back to the empty line: "six", the checklist, "five" with its line, "four",
  // "Three!" and "One two." are taken back in this order.
  for (let i = 0; i < 6; i++) {
    await page.call('performUndo');
    // A blank left at the end of a line is saved as a character reference. It is made a plain
    // blank here, so that the expected lines are easier to read.
    undone.push((await page.body()).replace('&#160;', ' '));
  }
  const above = '<div>One two. Three! four</div>';
  expect(undone).toEqual([
    `${above}<ul><li><qd-todo checked="false"/><div>five</div></li></ul>`,
    `${above}<div>five</div>`,
    above,
    '<div>One two. Three! </div>',
    '<div>One two. </div>',
    '<div><br/></div>',
  ]);
});

test('Undo takes back what was done a moment after the writing, and leaves the words', async () => {
  page = await TestPage.edit('<div><br/></div>');
  const pause = () => new Promise((resolve) => setTimeout(resolve, 700));
  // Returns the body as it was between the action and its undoing. The caller checks the action by
  // this result, and the undoing by what the page has afterwards.
  const act = async (does: () => Promise<unknown>) => {
    await pause();
    await does();
    const done = await page.body();
    await page.call('performUndo');
    return done;
  };
  const words = '<div>milk and tea</div>';
  await userEvent.keyboard('milk and t');
  await pause();
  // The word is finished after a pause, yet it has to belong to the same undo step as the writing
  // before it.
  await userEvent.keyboard('ea');
  // This shortcut deletes the whole last word. Undoing it must bring back "tea" and take nothing
  // else along.
  expect(await act(() => userEvent.keyboard('{Control>}{Backspace}{/Control}'))).not.toContain('tea');
  expect(await page.body()).toBe(words);
  const text = [{ type: 'text/plain', value: ' for the two of us' }];
  expect(await act(() => page.call('performPaste', text as never))).toContain('two of us');
  expect(await page.body()).toBe(words);
  // One step is enough for all the writing, although there was a pause within "tea" and two other
  // actions came after it.
  await page.call('performUndo');
  expect(await page.body()).toBe('<div><br/></div>');
});
