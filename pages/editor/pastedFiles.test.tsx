/*
 * Checks what becomes of words, pictures and files that are pasted, dropped, copied or cut in the
 * note editor, in the browser that Vitest drives. A test opens a note through TestPage, moves the
 * caret with key presses, calls the editor as the app would, and compares the markup that comes
 * back. A paste that takes a while is played in three steps: bookmarkSelection names a place, the
 * keyboard goes on, and performPaste or execCommand is then given that name. Where the clipboard
 * or a drop is involved, the messages the page sends show what the app is told or asked for.
 */
import { afterEach, expect, test } from 'vitest';
import { server, userEvent } from 'vitest/browser';
import { taskGroupBlock } from '../../qdml';
import { TestPage } from './testPage';

/**
 * Holds the page opened last, which afterEach closes even when an expectation fails. A test that
 * opens several has to close the earlier ones itself, since assigning a new page loses the old
 * one.
 */
let page: TestPage;
afterEach(() => page?.close());

/**
 * Serves both as the file handed to the editor and as the source of the expected markup, so the
 * hash in the two always agrees.
 */
const picture = { hash: '0'.repeat(32), mime: 'image/png' };
const media = `<div><qd-media hash="${picture.hash}" type="image/png"/></div>`;
const tasks = taskGroupBlock('g');
const taskGroups = [
  {
    noteLevelID: 'g',
    sortWeight: '1',
    children: [{ noteLevelID: '1', label: 'Call', status: 'open' as const, sortWeight: '1' }],
  },
];
const pasted = [{ type: 'text/plain', value: 'words' }] as const;

// Each row gives the place, the body before, and what stands ahead of the line b afterwards. The
// picture comes behind a code block or task group, not into it. For the title, the body already
// holds one picture and must end up with two.
test.each([
  ['code', '<pre>a</pre>', `<pre>a</pre>${media}`],
  ['empty code', '<pre></pre>', `<pre></pre>${media}`],
  ['a task', tasks, `${tasks}${media}`],
  ['the title', media, `${media}${media}`],
])(
  'files that are pasted into %s come into the text, with words or without',
  async (place, body, expected) => {
    // The empty round inserts the picture by command alone, the other pastes it along with words.
    // Both have to give the same body once the words are taken out.
    for (const items of [[], pasted]) {
      page = await TestPage.edit(`${body}<div>b</div>`, { task: {}, rte: { taskGroups } });
      if (place === 'the title') await page.call('focus', 'title');
      if (items.length) await page.call('performPaste', [...items], [picture]);
      else await page.call('execCommand', 'resources', [{ ...picture, action: 'insert' }]);
      expect((await page.body()).replace('words', '')).toBe(`${expected}<div>b</div>`);
      // Needed in the loop because the next round overwrites the variable. The last page is closed
      // again by afterEach, so closing twice must do no harm.
      page.close();
    }
  },
);

test('who writes on while a pasted picture is read isn’t interrupted by it', async () => {
  page = await TestPage.edit('<div>one</div><div>two</div>');
  // The caret is at the start of the first line here, so the bookmark lies before "one". The
  // picture still goes behind the whole line, and b follows a directly: "abone".
  await page.call('bookmarkSelection', 'paste');
  await userEvent.keyboard('a');
  await page.call('execCommand', 'resources', [{ ...picture, action: 'insert', bookmark: 'paste' }]);
  await userEvent.keyboard('b');
  expect(await page.body()).toBe(`<div>abone</div>${media}<div>two</div>`);
});

/**
 * The same page in two forms, as a clipboard offers it. Only the HTML names the picture, and by
 * its hash alone; the type in the expected markup is the one that comes with the file.
 */
const photoPage = [
  { type: 'text/plain', value: 'Cat\nMouse' },
  { type: 'text/html', value: `<p>Cat</p><qd-media hash="${picture.hash}"></qd-media><p>Mouse</p>` },
] as const;
/** A pasted page, as it stands in the note. */
const cat = `Cat</div>${media}<div>Mouse`;

// The columns after the name are the keys pressed before the bookmark, the keys pressed after it,
// the first line after the paste, and that line after one undo. In the first row "one " is
// bookmarked and "new~" typed, so the page lands between them. Words that were selected are
// replaced by the paste if they still stand, as in the row with ArrowRight, where undo brings
// "one" back. What was typed over them stays, even if it is the same word.
test.each<[what: string, before: string, since: string, expected: string, undone: string]>([
  ['writes on', '{End} ', 'new~', `one ${cat}new~`, 'one new~'],
  ['writes over selected words', '{Shift>}{End}{/Shift}', 'new~', `${cat}new~`, 'new~'],
  ['writes the selected words again', '{Shift>}{End}{/Shift}', 'one', `${cat}one`, 'one'],
  ['writes behind selected words', '{Shift>}{End}{/Shift}', '{ArrowRight}new~', `${cat}new~`, 'onenew~'],
  ['selects others', '', '{End} new{Shift>}{Home}{/Shift}', `${cat}one new`, 'one new'],
  ['begins a line', '{End}', '{Enter}new~', `one${cat}</div><div>new~`, 'one</div><div>new~'],
])(
  'a page whose pictures take a while is put where it was pasted when somebody %s',
  async (_, before, since, expected, undone) => {
    page = await TestPage.edit('<div>one</div><div>two</div>');
    // Only the content of the first line varies. It may close and reopen the div, as the pasted
    // page does, while the second line must stay untouched.
    const body = (first: string) => `<div>${first}</div><div>two</div>`;
    if (before) await userEvent.keyboard(before);
    await page.call('bookmarkSelection', 'paste');
    await userEvent.keyboard(since);
    await page.call('performPaste', [...photoPage], [picture], 'paste');
    // A space at the edge of a line can be written as a no-break space, which would make equal
    // texts differ.
    const text = async () => (await page.body()).replaceAll('&#160;', ' ');
    expect(await text()).toBe(body(expected));
    // One step back takes out the whole page with its picture but leaves what was typed after the
    // bookmark, although that was typed before the paste arrived.
    await page.call('performUndo');
    expect(await text()).toBe(body(undone));
    await page.call('performRedo');
    // The caret is still where the writing was.
    await userEvent.keyboard('!');
    // The tilde marks the rows that end with the caret right behind "new". In the others only the
    // mark itself is looked for: where "one new" is selected, for instance, typing it replaces the
    // selection.
    expect(await text()).toContain(since.endsWith('~') ? 'new~!' : '!');
  },
);

test('a picture that only a word processor can read leaves a word', async () => {
  page = await TestPage.edit('<div><br/></div>', { global: { texts: { image: 'Bild' } } });
  // The source is a path on somebody's disk, and no file comes with the paste. The word from the
  // configured texts takes its place in brackets, with spaces added because the markup has none
  // around the image.
  const value = '<p>Plan<img width=602 height=339 src="file:///C:/Temp/clip_image002.png">of the house</p>';
  await page.call('performPaste', [{ type: 'text/html', value }]);
  expect(await page.body()).toBe('<div>Plan [Bild] of the house</div>');
});

test('a pasted heading stays one though somebody has written on in its line', async () => {
  page = await TestPage.edit('<div><br/></div>');
  await page.call('bookmarkSelection', 'paste');
  // The line is no longer empty when the paste arrives. Its first block must still become a
  // heading, while the last one joins the words already there: "sixnew".
  await userEvent.keyboard('new');
  const html = '<h1>Trip</h1><p>six</p>';
  await page.call('performPaste', [{ type: 'text/html', value: html }], [], 'paste');
  expect(await page.body()).toBe('<h1>Trip</h1><div>sixnew</div>');
});

const own = (markup: string) => [{ type: 'text/html', value: `<meta name="qd-note">${markup}` }] as const;
// The third column must be in the body while the picture is loading, the fourth once it is taken
// in. Null stands for no change in the text: inside the button the hash is there from the start.
test.each([
  ['in a line of its own', photoPage, '<div>Cat</div><div>Mouse</div>', `<div>${cat}</div>`],
  [
    'in what the page can’t change',
    own(`a<button>${photoPage[1].value}</button>`),
    `hash="${picture.hash}"`,
    null,
  ],
])(
  'pasted words are there at once, and a picture %s once it is taken in',
  async (_, items, before, after) => {
    page = await TestPage.edit('<div><br/></div>');
    // The reference ties the later update to the picture that was pasted as loading, so both calls
    // have to carry the same one.
    const place = { ...picture, reference: 'r' };
    await page.call('performPaste', [...items], [{ ...place, state: 'loading' }]);
    expect(await page.body()).toContain(before);
    // Taken after the paste and before the update, so that a higher number later can only come
    // from the update, even in the row whose text stays the same.
    const { revision } = await page.call('snapshot');
    expect(await page.call('execCommand', 'resources', [{ ...place, action: 'update' }])).toBe(true);
    expect(await page.body()).toContain(after ?? before);
    // Only a text that is saved after its file keeps it in the note.
    expect((await page.call('snapshot')).revision).toBeGreaterThan(revision);
  },
);

test('what was pasted into the text or the title comes there, wherever the caret is by then', async () => {
  page = await TestPage.edit('<div>one</div>', { note: { title: 'Plan' } });
  // Two bookmarks are kept at once, one in each field. Before each paste the focus is moved to the
  // other field, so the name decides where the words go, not the caret. In the title the bookmark
  // lies between "Plan" and the later "s", which gives "Planwordss".
  await page.call('bookmarkSelection', 'text');
  await page.call('focus', 'title');
  await userEvent.keyboard('{End}');
  await page.call('bookmarkSelection', 'title');
  await userEvent.keyboard('s');
  await page.call('performPaste', [...photoPage], [picture], 'text');
  expect(await page.body()).toBe(`<div>${cat}one</div>`);
  await page.call('focus', 'notebody');
  await page.call('performPaste', [...pasted], [], 'title');
  expect([await page.call('title'), await page.body()]).toEqual(['Planwordss', `<div>${cat}one</div>`]);
});

test('what was pasted isn’t lost when the note can’t be written in any more', async () => {
  page = await TestPage.edit('<div>one</div>');
  await page.call('bookmarkSelection', 'paste');
  // View mode alone doesn't stop a paste that is already on its way. Once the content can't be
  // edited at all, the call has to reject, so that the caller learns that the words were not
  // taken.
  await page.call('setViewMode', true);
  await page.call('performPaste', [...pasted], [], 'paste');
  expect(await page.body()).toBe('<div>wordsone</div>');
  await page.call('setEditableContent', false);
  await expect(page.call('performPaste', [...pasted], [], 'paste')).rejects.toThrow();
});

test.each(['title', 'notebody'] as const)(
  'the app hears of what is pasted before the answer: %s',
  async (place) => {
    page = await TestPage.edit(tasks, { task: {}, rte: { taskGroups } });
    await page.call('focus', place);
    await page.bring('a', 'performPaste', [...pasted]);
    // The messages are counted without waiting for them, so a change that is reported only after
    // the paste has answered fails here. Exactly one is expected.
    expect(page.infos(place === 'title' ? 'titleChanged' : 'tasksChanged')).toHaveLength(1);
  },
);

test('the app is asked for files that are pasted into the title', async () => {
  page = await TestPage.edit(media, {}, 'android');
  await userEvent.keyboard('{Control>}a{/Control}');
  await page.use('copy');
  await page.next('setClipboardContent');
  page.close();
  // The clipboard outlives the closed page, and the new note is empty, so the hash in the request
  // can only come from what was copied.
  page = await TestPage.edit('', {}, 'android');
  await page.call('focus', 'title');
  await page.use('paste');
  expect((await page.next('pasteRequested'))?.html).toContain(picture.hash);
});

test('a copied link to a note opens anywhere, and is the note’s own when it comes back', async () => {
  // Copying turns the inner address into the outer one, in the target as well as in the visible
  // text. A page configured with the same pair turns it back on pasting; one without it keeps the
  // outer address.
  const serviceAddress = { inside: 'https://notes.example', outside: 'http://localhost:1/service' };
  const link = (to: string) => `<div><a href="${to}/a">${to}/a</a></div>`;
  const inside = link(serviceAddress.inside);
  page = await TestPage.edit(inside, { serviceAddress }, 'android');
  await userEvent.keyboard('{Control>}a{/Control}');
  await page.use('copy');
  page.close();
  for (const [config, expected] of [
    [{}, link(serviceAddress.outside)],
    [{ serviceAddress }, inside],
  ] as const) {
    page = await TestPage.edit('<div><br/></div>', config, 'android');
    await page.use('paste');
    expect(await page.body()).toBe(expected);
    page.close();
  }
});

test('a picture that is cut goes once the app has its file', async () => {
  page = await TestPage.edit(`<div>words</div>${media}`, {}, 'android');
  await userEvent.keyboard('{Control>}a{/Control}');
  await page.use('cut');
  // Cutting takes two steps here. The page first sends the resources with a bookmark and keeps its
  // content; only deleteCopied with that bookmark removes it, leaving one empty line.
  const { resources, bookmark } = await page.next('cutRequested');
  expect(resources).toHaveLength(1);
  expect(await page.body()).toContain(picture.hash);
  await page.call('deleteCopied', bookmark);
  expect(await page.body()).toBe('<div><br/></div>');
});

test.each(['copy', 'cut'] as const)(
  '%s writes nothing on the clipboard while a recording runs',
  async (act) => {
    page = await TestPage.edit('<div>words</div>', {}, 'android');
    const place = { reference: 'r1', mime: 'audio/*', state: 'capturing' as const };
    await page.call('execCommand', 'resources', [{ ...place, action: 'insert' }]);
    await userEvent.keyboard('{Control>}a{/Control}');
    // The recording is still being captured and has no hash yet. The empty object means that
    // neither plain text nor HTML was put on the clipboard.
    expect(await page.use(act)).toEqual({});
    // The app says why.
    await page.next(act === 'cut' ? 'cutRequested' : 'setClipboardContent');
  },
);

test('words are copied together with a picture, whose file the app is told of', async () => {
  page = await TestPage.edit(`<div>words</div>${media}`, {}, 'android');
  await userEvent.keyboard('{Control>}a{/Control}');
  await page.use('copy');
  expect((await page.next('setClipboardContent')).resources).toHaveLength(1);
  page.close();
  page = await TestPage.edit('<div><br/></div>', {}, 'android');
  await page.use('paste');
  // This note doesn't have the picture, so the app is asked for it.
  const { plain, html } = (await page.next('pasteRequested'))!;
  const items = [
    { type: 'text/plain', value: plain },
    { type: 'text/html', value: html },
  ] as const;
  // Without the file the words come in and the picture is left out. The same items pasted again
  // with the file bring it, so this order matters for the two expectations.
  await page.call('performPaste', [...items]);
  expect(await page.body()).toContain('words');
  expect(await page.body()).not.toContain('qd-media');
  await page.call('performPaste', [...items], [picture]);
  expect(await page.body()).toContain('qd-media');
});

test('a text that is dragged into the note stands where it was dropped', async () => {
  page = await TestPage.edit('<div>one</div><div>two</div>');
  // Moves the caret to the second line, so that a drop that went to the caret instead of the
  // pointer would show. The drop point lies to the right of "one", hence "one!".
  await userEvent.keyboard('{ArrowDown}');
  await page.drop(300, 60, '!');
  expect(await page.body()).toBe('<div>one!</div><div>two</div>');
});

test('a text that is dragged into a note that is only read begins the writing there', async () => {
  page = await TestPage.open({
    rte: { qdml: '<qd-note><div>one</div><div>two</div></qd-note>', viewMode: true },
  });
  await page.drop(300, 60, '!');
  expect(await page.body()).toBe('<div>one!</div><div>two</div>');
});

test('a file that is dropped below the text of a note that is only read goes to its end', async () => {
  page = await TestPage.open({
    rte: { qdml: '<qd-note><div>one</div><div>two</div></qd-note>', viewMode: true },
  });
  // The point is measured from the bottom of the window, which puts it below both lines. The file
  // is a real one from the project's root, because the drop needs a path that exists.
  await page.drop(20, innerHeight - 20, '', [`${server.config.root}/README.md`]);
  const { files } = (await page.next('pasteRequested'))!;
  expect(files.map(({ name }) => name)).toEqual(['README.md']);
  // No bookmark is given, so the words go where the drop left the caret: behind "two", at the end
  // of the note.
  await page.call('performPaste', [{ type: 'text/plain', value: '!' }]);
  expect(await page.body()).toBe('<div>one</div><div>two!</div>');
});

test('who presses far beside a line in a wide window writes there', async () => {
  page = await TestPage.edit('<div>one</div><div>two</div>');
  // The width has to be set before the press, since it makes the room beside the lines. The press
  // at the left then puts the caret at the start of the line at that height.
  page.frame.style.width = '1400px';
  await page.tap(100, 60);
  await userEvent.keyboard('!');
  expect(await page.body()).toBe('<div>!one</div><div>two</div>');
});
