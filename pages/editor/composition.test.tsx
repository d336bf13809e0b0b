/*
 * Plays the input of on-screen keyboards and input methods to the editor in a real browser, and
 * checks what the note holds afterwards. A test opens a note with `TestPage.edit`, moves the caret
 * with ordinary keys, then sends open words, committed text and deletions through the browser's
 * debugging protocol, which `userEvent` alone doesn't offer. The shared `page` has to be assigned
 * by the test itself, as the hook closes it after each one. Bodies are often polled, because the
 * editor may take in such input only after the call has returned.
 */
import { afterEach, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { taskGroupBlock } from '../../qdml';
import { type Device, TestPage } from './testPage';

let page: TestPage;
afterEach(() => page.close());

const send = (method: string, params: object): Promise<void> =>
  (cdp() as unknown as { send(method: string, params: object): Promise<void> }).send(method, params);
/** What a keyboard shows while the choice is still open. */
const compose = (text: string, replaced?: readonly [start: number, end: number]) =>
  send('Input.imeSetComposition', {
    text,
    selectionStart: text.length,
    selectionEnd: text.length,
    ...(replaced && { replacementStart: replaced[0], replacementEnd: replaced[1] }),
  });
/**
 * Ends a composition: the text takes the place of the open word. With no word open it is simply
 * inserted.
 */
const commit = (text: string) => send('Input.insertText', { text });
/**
 * The event names no usable key, so a key binding for Backspace or Delete can't match; the
 * deletion comes from the browser's own editing command in `commands`.
 */
const deleteWithoutKey = (direction: 'Backward' | 'Forward') => {
  const key = { key: 'Unidentified', windowsVirtualKeyCode: 229 };
  return send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key, commands: [`delete${direction}`] });
};

/**
 * The steps are what the keyboard shows in turn, each in place of the one before. The committed
 * word may differ from the last step, as `ni hao` turns into `你好`.
 */
const words: readonly [name: string, steps: readonly string[], word: string][] = [
  ['Japanese', ['ｎ', 'に', 'にh', 'にほ', 'にほん', '日本'], '日本'],
  ['Korean', ['ㅎ', '하', '한'], '한'],
  ['Chinese', ['n', 'ni', 'ni h', 'ni hao'], '你好'],
  ['a dead key', ['´'], 'é'],
];
/**
 * `keys` brings the caret to the place from where the note opens; `expected` builds the whole body
 * around the word, so that lost marks, boxes or stray lines show up too.
 */
const places: readonly [place: string, body: string, keys: string, expected: (word: string) => string][] = [
  ['an empty note', '<div><br/></div>', '', (word) => `<div>${word}</div>`],
  ['the middle of a line', '<div>ab</div>', '{ArrowRight}', (word) => `<div>a${word}b</div>`],
  ['bold text', '<div><b>ab</b></div>', '{ArrowRight}', (word) => `<div><b>a${word}b</b></div>`],
  ['a list', '<ul><li>a</li></ul>', '{End}', (word) => `<ul><li>a${word}</li></ul>`],
  ['a new line', '<div>a</div>', '{End}{Enter}', (word) => `<div>a</div><div>${word}</div>`],
  [
    'the next item of a checklist',
    '<ul><li><qd-todo checked="false"/>a</li></ul>',
    '{End}{Enter}',
    (word) =>
      `<ul><li><qd-todo checked="false"/>a</li><li><qd-todo checked="false"/><div>${word}</div></li></ul>`,
  ],
  [
    'a line behind its check box',
    '<div><qd-todo checked="false"/>a</div>',
    '{ArrowRight}',
    (word) => `<div><qd-todo checked="false"/>${word}a</div>`,
  ],
  [
    'a table’s cell',
    '<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>',
    '{Tab}{End}',
    (word) => `<table><tbody><tr><td>a</td><td>b${word}</td></tr></tbody></table>`,
  ],
];
// Crosses the 8 places with the 4 words into 32 tests. Name and place come first in the tuple
// because the title takes its two `%s` from there.
test.each(
  places.flatMap(([place, body, keys, expected]) =>
    words.map(([name, steps, word]) => [name, place, steps, word, body, keys, expected] as const),
  ),
)('%s is composed in %s', async (_name, _place, steps, word, body, keys, expected) => {
  page = await TestPage.edit(body);
  if (keys) await userEvent.keyboard(keys);
  for (const step of steps) await compose(step);
  await commit(word);
  await expect.poll(() => page.body(), { timeout: 2000 }).toBe(expected(word));
});

test.each([
  '<div>x</div>',
  '<ul><li>x</li></ul>',
  '<ul><li><qd-todo checked="false"/>x</li></ul>',
  '<table><tbody><tr><td>x</td></tr></tbody></table>',
])('a word that the keyboard corrects is replaced in %s', async (body) => {
  page = await TestPage.edit(body);
  // The line now reads `x teh`, in which the letters 2 to 5 are the wrong word.
  await userEvent.keyboard('{End} teh');
  // The keyboard takes the word up again, and puts another in its place.
  await compose('the', [2, 5]);
  await commit('the ');
  // The space at the end of the line comes out as a non-breaking one.
  await expect.poll(() => page.body(), { timeout: 2000 }).toBe(body.replace('x', 'x the&#160;'));
});

const table = '<table><tbody><tr><td>one</td></tr></tbody></table>';
const photo = '<qd-media hash="h" type="application/octet-stream"/>';
// The `~` in the expected bodies is typed after the deletion and shows where the caret ended up.
// `one~two` in the code thus means that the lines were joined and the caret stands at the seam,
// while `one~` in the table means that nothing was deleted and the caret only moved into the cell.
test.each<[direction: 'Backward' | 'Forward', body: string, keys: string, expected: string]>([
  [
    'Backward',
    '<ul><li><qd-todo checked="false"/>one</li><li><qd-todo checked="false"/>two</li></ul>',
    '{ArrowDown}',
    '<ul><li><qd-todo checked="false"/>one</li></ul><div>~two</div>',
  ],
  ['Backward', '<pre>one</pre><div>two</div>', '{ArrowDown}{Home}', '<pre>one~two</pre>'],
  ['Backward', `${table}<div>two</div>`, '{ArrowDown}', `${table.replace('one', 'one~')}<div>two</div>`],
  // All cells that are selected.
  [
    'Backward',
    '<table><tr><td>one</td></tr><tr><td>two</td></tr></table>',
    '{Shift>}{ArrowDown}{/Shift}',
    '<table><tr><td><div>~</div></td></tr><tr><td><div><br/></div></td></tr></table>',
  ],
  // The photo comes to the start of its line, and stays in it.
  ['Backward', `<div>a${photo}b</div>`, '{ArrowRight}', `<div>~${photo}b</div>`],
  // A rule that is selected goes, not the letter behind it.
  ['Forward', '<div>a</div><hr/><div>b</div>', '{ArrowRight}{ArrowRight}', '<div>a</div><div>~b</div>'],
  ['Forward', `<div>${photo}</div>`, '', '<div>~</div>'],
  // What was made of typed signs is taken back.
  ['Backward', '<div>a</div>', '{End} :) ', '<div>a :) ~</div>'],
  ['Forward', `<div>a${photo}b</div>`, '{ArrowRight}', '<div>a~b</div>'],
])('without a key, no more is deleted than by one: %s %s %s', async (direction, body, keys, expected) => {
  page = await TestPage.edit(body);
  if (keys) await userEvent.keyboard(keys);
  await deleteWithoutKey(direction);
  // Typed with a real key, which also shows that ordinary writing still works after the deletion.
  await userEvent.keyboard('~');
  await expect.poll(() => page.body(), { timeout: 2000 }).toBe(expected);
});

test('a word that is deleted as soon as it was composed stays away, and takes no letter along', async () => {
  page = await TestPage.edit('<div>a</div>', {}, 'android');
  await userEvent.keyboard('{End}{Enter}');
  await compose('x');
  await commit('xy');
  // Three deletions take the `y`, the `x` and the break between the lines. The `a` must survive,
  // so the `b` lands right behind it.
  for (let i = 0; i < 3; i++) await deleteWithoutKey('Backward');
  await commit('b');
  await expect.poll(() => page.body(), { timeout: 2000 }).toBe('<div>ab</div>');
});

test.each(words)(
  'the app hears when %s begins to be composed, and when it is whole',
  async (_, steps, word) => {
    page = await TestPage.edit('<div>a</div>');
    for (const step of steps) await compose(step);
    // One message for the whole composition, however many steps it had.
    expect(page.infos('composing')).toEqual([true]);
    await commit(word);
    await page.next('composing', 1);
    expect(page.infos('composing')).toEqual([true, false]);
    // The snapshot must hold the finished word. It stands before the `a`, as the caret was never
    // moved from the start.
    expect((await page.call('snapshot')).qdml).toContain(`<div>${word}a</div>`);
  },
);

test('a composition that is given up leaves nothing', async () => {
  page = await TestPage.edit('<div>a</div>');
  await userEvent.keyboard('{End}');
  // An empty text as the last step is how a composition is given up.
  for (const text of ['に', 'にほ', '']) await compose(text);
  await expect.poll(() => page.body(), { timeout: 2000 }).toBe('<div>a</div>');
  await userEvent.keyboard('b');
  await expect.poll(() => page.body(), { timeout: 2000 }).toBe('<div>ab</div>');
});

// The title is a place to write of its own: the word must arrive there, be reported by
// `titleChanged`, and leave the body as it was.
test.each(words)('%s is composed in the title', async (_name, steps, word) => {
  page = await TestPage.edit('<div>a</div>', { note: { title: 'ab' } });
  await page.call('focus', 'title');
  await userEvent.keyboard('{Home}{ArrowRight}');
  for (const step of steps) await compose(step);
  await commit(word);
  await expect.poll(() => page.call('title')).toBe(`a${word}b`);
  // Only the last report is compared, so those sent while the word was open may hold anything.
  await expect.poll(() => page.infos('titleChanged').at(-1)).toBe(`a${word}b`);
  expect(await page.body()).toBe('<div>a</div>');
});

test.each(words)('what was pasted comes only once %s is composed', async (_name, steps, word) => {
  page = await TestPage.edit('<div>a</div>');
  await userEvent.keyboard('{End}');
  // Marks the place behind the `a` before the word is begun there; both the text and the photo are
  // sent to this bookmark.
  await page.call('bookmarkSelection', 'paste');
  await compose(steps[0]!);
  // Not awaited here: the calls are expected to be held back until the word is committed, so
  // waiting for them now would block the test before it gets there.
  const arrived = [
    page.call('performPaste', [{ type: 'text/plain', value: 'one\ntwo' }], [], 'paste'),
    page.call('execCommand', 'resources', [{ hash: 'h', action: 'insert', bookmark: 'paste' }]),
  ];
  for (const step of steps) await compose(step);
  expect(await page.body()).not.toContain('one');
  await commit(word);
  await Promise.all(arrived);
  // The pasted lines come in at the bookmark, in front of the word, so the body reads `two`, the
  // word, then this `b`. The caret has stayed with the word.
  await userEvent.keyboard('b');
  await expect
    .poll(() => page.body())
    .toBe(
      `<div>aone</div><div>two${word}b</div><div><qd-media hash="h" type="application/octet-stream"/></div><div><br/></div>`,
    );
});

test.each(['notebody', 'title'] as const)(
  'what is pasted doesn’t wait for an open word that it leaves whole, in %s',
  async (place) => {
    page = await TestPage.edit('<div>a</div>');
    await userEvent.keyboard('{End}');
    // The order of bookmark and composition is the point. For the title, the bookmark is set in
    // the body before the focus leaves it; for the body, it is set after `b` was begun, and so
    // lies behind the open word. In neither case does the paste cut into the word, so it can be
    // awaited while the word is still open.
    if (place === 'title') await page.call('bookmarkSelection', 'paste');
    await page.call('focus', place);
    await compose('b');
    if (place === 'notebody') await page.call('bookmarkSelection', 'paste');
    await page.call('performPaste', [{ type: 'text/plain', value: ' one' }], [], 'paste');
    expect(await page.body()).toBe(place === 'title' ? '<div>a one</div>' : '<div>ab one</div>');
  },
);

test('what was pasted comes at once while a word is composed in another line, and leaves it whole', async () => {
  page = await TestPage.edit('<div>a</div><div>b</div>');
  await userEvent.keyboard('{Control>}{Home}{/Control}{End}');
  // The bookmark stays in the first line, while the word is composed in the second.
  await page.call('bookmarkSelection', 'paste');
  await userEvent.keyboard('{ArrowDown}{End}');
  await compose('に');
  await page.call('performPaste', [{ type: 'text/plain', value: 'one\ntwo' }], [], 'paste');
  await page.call('execCommand', 'resources', [{ hash: 'h', action: 'insert', bookmark: 'paste' }]);
  // Checked with the word still open: the paste has already arrived.
  expect(await page.body()).toContain('two');
  await compose('にほ');
  await commit('日本');
  // Shows that the caret is still behind the word, although lines were added above it.
  await userEvent.keyboard('c');
  await expect
    .poll(() => page.body())
    .toBe(
      '<div>aone</div><div>two</div><div><qd-media hash="h" type="application/octet-stream"/></div><div>b日本c</div>',
    );
});

test('who leaves a note in the middle of a word finds in it what was still to come', async () => {
  page = await TestPage.edit('<div>a</div>');
  await userEvent.keyboard('{End}');
  await page.call('bookmarkSelection', 'paste');
  await compose('b');
  const answered: string[] = [];
  const items = [{ type: 'text/plain', value: ' one' } as const];
  // Not awaited yet, since the paste aims at the place where the open word begins. The order of
  // the answers is recorded to show that the paste is done before `cleanup` answers.
  const paste = page.call('performPaste', items, [], 'paste').then(() => answered.push('performPaste'));
  await page.call('blur');
  await page.call('cleanup').then(() => answered.push('cleanup'));
  await paste;
  expect(answered).toEqual(['performPaste', 'cleanup']);
  // The bookmark was set before the `b`, so the pasted text stands between the two letters.
  expect(await page.body()).toBe('<div>a oneb</div>');
});

test('a word that was open when the writing ended keeps no newer text away', async () => {
  page = await TestPage.edit('<div>a</div>');
  await userEvent.keyboard('{End}');
  await compose('b');
  await page.call('setViewMode', true);
  expect(await page.body()).toBe('<div>ab</div>');
  // True means that the new content was taken; a word still counted as open would have kept it
  // out.
  expect(await page.call('setContent', '<qd-note><div>abc</div></qd-note>', 'qdml')).toBe(true);
});

// Sends, one after another, messages that have nothing to do with the open word. The composition
// has to go on afterwards as if nothing had happened, while the photo's hash and the new title
// still arrive.
test('what arrives while a word is composed leaves it alone', async () => {
  page = await TestPage.edit('<div>a</div>', { note: { title: 'old' } });
  const photo = { reference: 'r', mime: 'image/png' };
  await page.call('execCommand', 'resources', [{ ...photo, action: 'insert', pos: 'bottom' }]);
  await userEvent.keyboard('{End}');
  await compose('に');
  // Concerns the photo inserted above by the same `reference`; in the end its hash has to be in
  // the body.
  await page.call('execCommand', 'resources', [{ ...photo, hash: 'h', action: 'update' }]);
  await page.call('setTitle', 'new');
  await page.call('setNoteHeader', { tags: [{ id: 't', label: 'Trips' }] });
  await page.call('setPreferences', { typebehind: {}, modes: {} });
  await page.call('updateExistingResourceInfo', []);
  await page.call('snapshot');
  await compose('にほ');
  await commit('日本');
  await expect
    .poll(() => page.body())
    .toBe('<div>a日本</div><div><qd-media hash="h" type="image/png"/></div>');
  expect(await page.call('title')).toBe('new');
});

const box = '<qd-todo checked="false"/>';
const tasks = { task: {}, rte: { taskGroups: [] } };
// The columns are the body, a word that is open when the lines come, and the expected result. In
// the second row the open `b` is replaced by the lines, so it is missing from the result. The last
// row is compared by the labels of its tasks, not by its body.
test.each([
  [`<ul><li>${box}a</li></ul>`, '', `<ul><li>${box}ax</li><li>${box}<div>y</div></li></ul>`],
  // In the middle of a word, no page can answer in the browser's place.
  [`<ul><li>${box}a</li></ul>`, 'b', `<ul><li>${box}ax</li><li>${box}<div>y</div></li></ul>`],
  [taskGroupBlock('g'), '', 'x y'],
])(
  'lines from a keyboard’s own clipboard are items like the one they come into: %s',
  async (body, open, now) => {
    page = await TestPage.edit(body, tasks, 'android');
    await userEvent.keyboard('{End}');
    if (open) await compose(open);
    await commit('x\ny');
    // Undefined when the note has no task group, in which case the poll below falls back to the
    // body.
    const labels = async () =>
      (await page.call('taskGroups'))[0]?.children.map(({ label }) => label).join(' ');
    await expect.poll(async () => (await labels()) ?? (await page.body()), { timeout: 2000 }).toBe(now);
  },
);

// In `see teh` the wrong word lies from 4 to 7. One keyboard opens it again as a composition, the
// other selects its three letters and writes over them. The first also commits a space, which must
// end up behind the link, as the expected text closes the link right after `the`.
test.each([
  ['composes it anew', () => compose('teh', [4, 7]), 'the '],
  ['selects it first', () => userEvent.keyboard('{Shift>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Shift}'), 'the'],
])('a link keeps its address when the keyboard corrects its word, and %s', async (_, begin, word) => {
  const link = (text: string) => `see <a href="https://a.example">${text}</a>`;
  page = await TestPage.edit(`<div>${link('teh')}</div>`);
  await userEvent.keyboard('{End}');
  await begin();
  await commit(word);
  await expect.poll(() => page.body(), { timeout: 2000 }).toContain(link('the'));
});

// The same correction by real keys and by composing, the latter as an Android device. The first
// two entries of `words` suffice for it; the annotated return type keeps the mapped rows tuples of
// the right shape.
test.each<[how: string, device: Device | undefined, write: () => Promise<void>, word: string]>([
  ['by key', undefined, () => userEvent.keyboard('neu'), 'neu'],
  ...words.slice(0, 2).map(([name, steps, word]): [string, Device, () => Promise<void>, string] => [
    `in ${name}`,
    'android',
    async () => {
      for (const step of steps) await compose(step);
      await commit(word);
    },
    word,
  ]),
])(
  'what is written %s over a link’s last word comes once, and all of it is in the link',
  async (_, device, write, word) => {
    const link = (text: string) => `<div><a href="https://a.example">one ${text}</a></div>`;
    page = await TestPage.edit(link('two'), {}, device);
    // Goes to the end of the link and selects its last three letters, `two`.
    await userEvent.keyboard('{End}{Shift>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Shift}');
    await write();
    await expect.poll(() => page.body(), { timeout: 2000 }).toBe(link(word));
    // Writing at the end goes on outside: the ` x` is expected behind the closing tag of the link,
    // not in it.
    await userEvent.keyboard(' x');
    expect(await page.body()).toBe(link(word).replace('</div>', ' x</div>'));
  },
);
