/*
 * Drives the note editor in a real browser frame and checks the markup it gives back after keys,
 * commands and pastes. The tests open their page with `TestPage.edit` and keep it in the shared
 * `page` variable, which `copied` reads too. Keys go through `userEvent.keyboard` to whatever has
 * the focus, commands through `page.call`. Most expectations look at `page.body()`, which is taken
 * from a fresh snapshot of the note and not from the DOM.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { PageFunctionName, PasteItem } from './protocol';
import { TestPage } from './testPage';

let page: TestPage;
// The `?.` matters if the first page fails to open. Closing a page twice does no harm.
afterEach(() => page?.close());

const box = (text: string, isDone = false) => `<li><qd-todo checked="${isDone}"/>${text}</li>`;
/**
 * Shared by `photo`, the `select` command and the resources below, so that all of them mean the
 * same attachment.
 */
const hash = '0'.repeat(32);
const photo = `<div><qd-media hash="${hash}" type="image/png"/></div>`;
/**
 * The cases count on the caret standing before the first text once the page is open: from there
 * this takes `milk` out of `milk bread`.
 */
const toNextWord = '{Control>}{Shift>}{ArrowRight}{/Shift}{/Control}';
const toEnd = '{Control>}{End}{/Control}';

/**
 * Gives the answer of the page in the form that `performPaste` takes. A part that is absent
 * becomes an empty string.
 */
async function copied(): Promise<PasteItem[]> {
  const { plain = '', html = '' } = await page.call('performCopy', true, true, false);
  return [
    { type: 'text/plain', value: plain },
    { type: 'text/html', value: html },
  ];
}

// The columns are name, body, keys that select, keys that go to the target, and the result. A
// string only has to occur somewhere in the body. The pattern of the last case also rules out a
// second `<ul>`, so the pasted items must join the list behind `salt`, with their own checked
// states.
test.each([
  [
    'a word of an item',
    `<ul>${box('milk bread')}</ul><div>buy</div>`,
    toNextWord,
    toEnd,
    '<div>buymilk</div>',
  ],
  [
    'a word of a cell in another',
    '<table><tr><td>milk bread</td><td>tea</td></tr></table>',
    toNextWord,
    '{Tab}{End}',
    '>teamilk</td>',
  ],
  [
    'two lines of a cell',
    '<table><tr><td><div>milk</div><div>tea</div></td></tr></table><div>buy</div>',
    '{Shift>}{ArrowDown}{End}{/Shift}',
    toEnd,
    '</table><div>buymilk</div><div>tea</div>',
  ],
  [
    'two items among others',
    `<ul>${box('milk', true)}${box('tea')}${box('salt')}</ul>`,
    '{Shift>}{ArrowDown}{End}{/Shift}',
    '{ArrowDown}{End}{Enter}',
    /^<ul>(?!.*<ul).*"true"\/>.*milk.*"false"\/>.*tea.*salt.*"true"\/>.*milk.*"false"\/>.*tea/,
  ],
])('what is copied comes as what was selected: %s', async (_, body, select, goTo, expected) => {
  page = await TestPage.edit(body);
  await userEvent.keyboard(select);
  // Has to come before the keys of `goTo`, which give up the selection.
  const items = await copied();
  await userEvent.keyboard(goTo);
  await page.call('performPaste', items);
  expect(await page.body()).toMatch(expected);
});

test('blanks and empty lines at both ends are copied, also as plain text', async () => {
  page = await TestPage.edit('<div>a</div><div><br/></div><div>b&#160;</div><div>c</div>');
  await userEvent.keyboard('{End}{Shift>}{ArrowDown}{ArrowDown}{End}{/Shift}');
  // The selection starts behind `a` and spans the empty line, hence two line ends before `b`. The
  // no-break space comes out as a plain blank.
  expect((await page.call('performCopy', true, false, false)).plain).toBe('\n\nb ');
});

// In the first case `s` joins the line of the caret and makes `milks`, while `tea` and `salt` get
// unchecked boxes of their own.
test.each<[body: string, type: PasteItem['type'], value: string, expected: RegExp]>([
  [
    `<ul>${box('milk')}</ul>`,
    'text/plain',
    's\ntea\nsalt\n',
    /"false"\/>.*milks.*"false"\/>.*tea.*"false"\/>.*salt/,
  ],
  [
    '<div><br/></div>',
    'text/html',
    ['false', 'true']
      .map(
        (done) =>
          `<li role="checkbox" aria-checked="${done}"><img role="checkbox" src="data:image/png;base64,A"><p>a</p></li>`,
      )
      .join(''),
    /"false"\/>.*a.*"true"\/>.*a/,
  ],
])('boxes come with pasted lines: %s %s', async (body, type, value, expected) => {
  page = await TestPage.edit(body);
  await userEvent.keyboard('{End}');
  await page.call('performPaste', [{ type, value }]);
  expect(await page.body()).toMatch(expected);
  // The image in the pasted items only draws the box and must not arrive as an attachment.
  expect(await page.body()).not.toContain('media');
});

const clip = '<div style="--qd-clipped-content:article;"><div>one two</div><div>three</div></div>';
// Select all with a photo in between must give two code blocks around it. In the clip only a word
// is selected, yet the whole clip goes.
test.each<[body: string, keys: string, command: PageFunctionName, args: unknown[], expected: RegExp]>([
  [
    `<div>a</div>${photo}<div>b</div>`,
    '{Control>}a{/Control}',
    'toggleCodeBlock',
    [],
    /codeblock.*a.*media.*codeblock.*b/,
  ],
  [photo, '', 'toggleCodeBlock', [], /<qd-media/],
  [`${clip}<div>b</div>`, toNextWord, 'delete', [true], /^<div>b<\/div>$/],
  [`<ul>${box('a', true)}</ul>`, '', 'insertTodo', [], /<li><qd-todo checked="true"\/>a/],
])('no button takes more or less than it says: %s %s %s', async (body, keys, command, args, expected) => {
  page = await TestPage.edit(body);
  // Without keys the command runs at the caret as it stands after opening; only the photo has to
  // be selected first.
  if (keys) await userEvent.keyboard(keys);
  else if (body === photo) await page.call('select', { hash });
  await page.call(command, ...(args as []));
  expect(await page.body()).toMatch(expected);
});

// Blanks are the subtle part: a no-break space at the end of a line turns into a plain one once a
// letter follows, and of two blanks that meet at a bold border one stays a no-break space.
test.each([
  [
    '<ul><li>a</li></ul>',
    `${toEnd}below{Home}{Enter}`,
    '<ul><li>a</li></ul><div><br/></div><div>below</div>',
  ],
  ['<div>a</div><pre>one\ntwo</pre>', '{End}{Delete}', '<div>aone<br/>two</div>'],
  ['<div>buy&#160;</div>', '{End}milk', '<div>buy milk</div>'],
  ['<div>a<b>&#160;b</b></div>', '{ArrowRight} ', '<div>a <b>&#160;b</b></div>'],
  [`<ul>${box('a', true)}</ul>`, '{Home}{Enter}', /"false"\/>.*"true"\/>(<div>)?a/],
])('what is written stays when it is opened again: %s %s', async (body, keys, expected) => {
  page = await TestPage.edit(body);
  await userEvent.keyboard(keys);
  expect(await page.body()).toMatch(expected);
});

const card = '<div style="x-quilldex:contact"><div style="x-quilldex:display-as">Ann Miller</div></div>';
// The number tells whether the match may be replaced. `İ` grows by one code unit when put in lower
// case, which would shift later matches. Words without an accent find `Café`, but `café` doesn't
// find `cafe`.
test.each([
  [card, 'miller', 0],
  ['<div>İzmir, Cafe\u0301 Noir</div>', 'CAFÉ noir', 1],
  ['<div>buy&#160;milk</div>', 'Buy milk', 1],
  ['<div>Ann’s “Café”</div>', 'ann\'s "cafe"', 1],
  ['<div>cafe, Café</div>', 'café', 1],
])('Find sees what a person sees, and replaces only words: %s', async (body, words, readwrite) => {
  page = await TestPage.edit(`<div>x</div>${body}<div>y</div>`);
  await page.call('findText', words);
  expect(await page.call('getFindResults')).toMatchObject({ total: 1, readwrite });
  await page.call('replace', 'new', true);
  // A match outside the card ends its line, so `new` must stand right before the closing tag. The
  // card must stay as it was.
  expect(await page.body()).toContain(readwrite ? 'new</div><div>y' : card);
});

test('a pasted title holds no signs that notes refuse', async () => {
  page = await TestPage.edit('<div>a</div>');
  await page.call('focus', 'title');
  await page.call('performPaste', [{ type: 'text/plain', value: 'one\vtwo\u2028three' }]);
  expect(await page.call('title')).toBe('one two three');
});

test('the photo of a contact comes along into another note', async () => {
  const media = `<qd-media hash="${hash}" type="image/png"/>`;
  const contact = `<div style="x-quilldex:contact"><div>${media}<b>Ann</b></div></div>`;
  const file = { hash, mime: 'image/png', url: 'https://a.example/photo' };
  page = await TestPage.edit(`${contact}<div>a</div>`, { rte: { resources: { [hash]: file } } });
  await userEvent.keyboard('{Control>}a{/Control}');
  const { plain, html, resources } = await page.call('performCopy', true, true, true);
  expect(resources).toMatchObject([file]);
  // `afterEach` knows only the page opened last, so the first one is closed here.
  page.close();
  page = await TestPage.edit('<div>b</div>');
  const items: PasteItem[] = [
    { type: 'text/plain', value: plain! },
    { type: 'text/html', value: html! },
  ];
  // The attachment is first announced as loading; the update with the same reference `r1` then
  // brings its address.
  const coming = { hash, mime: 'image/png', reference: 'r1' };
  await page.call('performPaste', items, [{ ...coming, state: 'loading' }]);
  const isShown = page.call('execCommand', 'resources', [{ ...file, reference: 'r1', action: 'update' }]);
  expect(await isShown).toBe(true);
  expect(await page.body()).toContain(contact);
});

test('a letter in a long Hebrew line is there at once', async () => {
  // Five signs repeated 16,000 times make a line of 80,000.
  page = await TestPage.edit(`<div>${'שלום '.repeat(16_000)}</div>`);
  // Waits until the page has answered once, so that the work of opening isn't timed.
  await page.call('snapshot');
  const start = performance.now();
  await userEvent.keyboard('א');
  await page.call('snapshot');
  expect(performance.now() - start).toBeLessThan(2000);
});
