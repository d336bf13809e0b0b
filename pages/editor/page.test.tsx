/*
 * Drives the editor in a real browser, through the same commands that an app would send and with
 * keys, taps and pointer events like those of a user. A test opens a page with a note, calls
 * commands by name, types, and then compares the note's markup or the notifications that the page
 * has sent meanwhile. What is reported late is polled or awaited, while a plain `expect` right
 * after a call means that the answer must be settled by then. The page is kept in one shared
 * variable, so that a hook can close it whatever the outcome of the test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { applyBlockChanges, taskGroupBlock, taskGroupsIn } from '../../qdml';
import { Head } from './features/head/Head';
import './page.css';
import { TestPage } from './testPage';

let page: TestPage;
// The optional call covers a test that fails before a page was opened. Two tests below hold their
// page in a constant of their own and close it themselves; the hook then meets a page that was
// closed before, so closing twice has to be harmless.
afterEach(() => page?.close());

/**
 * Markup that a rewrite would not give back as it stands: a prologue, a comment in front of a
 * block, single quotes and a double space in a tag, named entities, text without an element, a
 * list directly within a list, a caption, an unknown element and a line break behind the root.
 * Tidying any of it shows up as a difference.
 */
const odd = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE qd-note SYSTEM "https://xml.quilldex.com/pub/qdml2.dtd">
<qd-note style="color:#808080"><!-- kept --><div  class='x'>A&nbsp;&eacute; <b>b</b></div>
  loose text<br/>more<qd-media type="image/png" hash="aa" ></qd-media>
<qd-crypt cipher="AES">QUJD</qd-crypt><ul><li><qd-todo/>a</li><ul><li>in</li></ul></ul>
<table><caption>odd</caption><tr><td>x</td></tr></table><unknown-thing a="1"><b>z</b></unknown-thing>
<div style="x-quilldex:contact;"><!--x-quilldex:emails--></div></qd-note>
`;

// The edited block loses its slice of the source and is written anew. After the undo,
// `NoteText.restored` looks for a block of the same size and equal content among those that left
// the note and takes its old slice again, which is how even the single quotes come back.
test('an opened note gives back the identical text, and so does one whose edit was undone', async () => {
  page = await TestPage.open({ rte: { qdml: odd, viewMode: false } });
  expect((await page.call('snapshot')).qdml).toBe(odd);
  await page.call('focus', 'notebody');
  await userEvent.keyboard('x');
  expect((await page.call('snapshot')).qdml).not.toBe(odd);
  page.close();
  page = await TestPage.open({ rte: { qdml: odd, viewMode: false } });
  await page.call('focus', 'notebody');
  await userEvent.keyboard('x');
  await page.call('performUndo');
  expect((await page.call('snapshot')).qdml).toBe(odd);
});

test('typing changes one block, reported in time to rebuild the text', async () => {
  page = await TestPage.open({ rte: { qdml: odd, viewMode: false } });
  await page.call('focus', 'notebody');
  await userEvent.keyboard('Hi<b{Enter}there');
  // Counted after the first typing, so that `next` below waits for the report of the exclamation
  // mark and isn't content with an earlier one.
  const count = page.infos('blocksChanged').length;
  await userEvent.keyboard('!');
  await page.next('blocksChanged', count);
  const first = await page.call('snapshot');
  await userEvent.keyboard('?');
  const second = await page.call('snapshot');
  const changes = page.infos('blocksChanged');
  // More reports may have come since the first snapshot was taken. The revision tells which of
  // them it already contains; applying a later one would give a newer text than the one compared.
  expect(
    applyBlockChanges(
      odd,
      changes.filter((c) => c.revision <= first.revision),
    ),
  ).toBe(first.qdml);
  // Nothing is awaited between the second snapshot and this line, so the report about the question
  // mark has to be out by the time the snapshot is answered.
  expect(applyBlockChanges(odd, changes)).toBe(second.qdml);
  // The comment stays with the second half. Once Enter has split the line, that half equals the
  // loaded block again and is restored with its `lead`; typing "there" then edits it in place,
  // which hands the lead on. The first half is a new block and has none. Both are written anew,
  // hence the double quotes, `&#160;` and the plain é.
  expect(second.qdml).toContain(
    '<div class="x">Hi&lt;b</div><!-- kept --><div class="x">there!?A&#160;é <b>b</b></div>',
  );
  // From the loose text on, the note is still the source character for character. The block before
  // it is an element and not open at its end, so the loose text needn't be rewritten to keep the
  // two apart.
  expect(second.qdml.slice(second.qdml.indexOf('\n  loose'))).toBe(odd.slice(odd.indexOf('\n  loose')));
});

test('view mode shows, edit mode writes', async () => {
  page = await TestPage.open({ rte: { qdml: '<qd-note><div>a</div></qd-note>' }, note: { title: 'T' } });
  await page.call('focus', 'notebody');
  await page.call('toggleBoldface');
  await userEvent.keyboard('x');
  expect(await page.body()).toBe('<div>a</div>');
  // The page opens in view mode, as the setup doesn't ask for another. There, a command is refused
  // with a notification, while a typed letter simply has no effect.
  expect(page.infos('actionDenied')).toEqual([{ command: 'bold' }]);
  // Emptied so that the two entries compared below are the first ones after the switch. Their
  // order counts: the new mode is told before the focus.
  page.notifications.length = 0;
  await page.call('setViewMode', false, true);
  await userEvent.keyboard('x');
  await page.next('contentChanged');
  expect(page.notifications.slice(0, 2)).toEqual([
    { name: 'viewMode', info: false },
    { name: 'focusChanged', info: true },
  ]);
  // Once the content is declared not editable, the request for edit mode has no effect, and the
  // letter typed before stays.
  await page.call('setEditableContent', false);
  await page.call('setViewMode', false, true);
  expect(await page.call('isInViewMode')).toBe(true);
  expect(await page.body()).toBe('<div>xa</div>');
});

test('a tap on text starts editing there, a tap on a check box ticks it and nothing else', async () => {
  const body = '<ul><li><qd-todo/>first</li></ul><div>word</div>';
  page = await TestPage.open({ rte: { qdml: `<qd-note>${body}</qd-note>` } });
  // The first half of this double click was on the row that has opened the note.
  await page.tap(30, 70, 2);
  // The double click must change nothing at all: neither tick the box nor start the writing.
  expect(await page.body()).toBe(body);
  await page.tap(30, 70);
  // The box had no `checked` attribute and gets one, with the rest of the block as it was. Ticking
  // doesn't count as writing, so the page is still in view mode afterwards.
  expect(await page.body()).toBe(body.replace('<qd-todo/>', '<qd-todo checked="true"/>'));
  expect(await page.call('isInViewMode')).toBe(true);
  // Right of the word on the second line, so the caret comes to its end and the exclamation mark
  // lands behind "word".
  await page.tap(200, 98);
  await page.next('focusChanged');
  await userEvent.keyboard('!');
  expect(await page.body()).toContain('<div>word!</div>');
  // The edge of the first letter.
  await page.tap(50, 70);
  // The tap is close to the box but belongs to the letter: the caret goes between the two, and the
  // box keeps its tick.
  await userEvent.keyboard('~');
  expect(await page.body()).toContain('<qd-todo checked="true"/>~first');
});

test('a tap beside the title is for the title while a new note slides in, one below it for the text', async () => {
  page = await TestPage.edit('<div>milk</div>');
  // Both taps are at the left edge; the upper one is level with the title, the lower one is under
  // it. The same letter typed after each shows which of the two fields has taken the caret.
  for (const y of [40, 70]) {
    await page.call('tap', { x: 5, y }, true);
    await userEvent.keyboard('x');
  }
  expect([await page.call('title'), await page.body()]).toEqual(['x', '<div>xmilk</div>']);
});

test('a title is as high as its text where fields don’t grow by themselves', async () => {
  // The answer is faked just while `Head` is built, so the choice between the browser's sizing and
  // its own has to be made in the constructor. The style set below then switches the browser's
  // sizing off for real, or it would hide a failure.
  const supports = vi.spyOn(CSS, 'supports').mockReturnValue(false);
  const nothing = () => {};
  const head = new Head(nothing, nothing, nothing);
  supports.mockRestore();
  const { title, dom } = head;
  title.style.setProperty('field-sizing', 'fixed');
  document.body.append(dom);
  const height = () => {
    // Equal heights mean that no line is cut off. A field that is too tall would pass here, which
    // is why the heights are also compared with one another below.
    expect(title.scrollHeight).toBe(title.clientHeight);
    return title.clientHeight;
  };
  const oneLine = height();
  const long = 'The garden week, the shopping list and the plumber who comes on Monday';
  head.begin(long);
  dom.style.width = '300px';
  const inNarrowWindow = height();
  // Nothing is awaited between the new width and the measuring, so the height has to follow with
  // the layout itself and not with a later event.
  dom.style.width = '700px';
  expect(height()).toBeLessThan(inNarrowWindow);
  head.write('Tea');
  expect(height()).toBe(oneLine);
  title.focus();
  await userEvent.keyboard(long);
  expect(height()).toBeGreaterThan(oneLine);
  dom.remove();
});

test('while the title has the caret, Undo and its button are about the title alone', async () => {
  page = await TestPage.edit('<div>one</div>', { note: { title: 'Trip' } });
  const state = () => page.infos('undoStack').at(-1);
  await userEvent.keyboard('x');
  await expect.poll(state).toEqual({ canUndo: true, canRedo: false });
  await page.call('focus', 'title');
  await expect.poll(state).toEqual({ canUndo: false, canRedo: false });
  await userEvent.keyboard('{End} to Rome');
  await page.call('performUndo');
  // Undo in the title goes word by word: "Trip to Rome" becomes "Trip to ", and the two key
  // presses below lead over "Trip " to "Trip". The body keeps its x, since its history isn't
  // touched while the title has the caret.
  expect(await page.call('title')).toBe('Trip to ');
  await userEvent.keyboard('{Control>}zz{/Control}');
  expect([await page.call('title'), await page.body()]).toEqual(['Trip', '<div>xone</div>']);
  await expect.poll(state).toEqual({ canUndo: false, canRedo: true });
  await userEvent.keyboard('{Control>}y{/Control}');
  expect(await page.call('title')).toBe('Trip ');
  await expect.poll(() => page.infos('titleChanged').at(-1)).toBe('Trip ');
  await page.call('focus', 'notebody');
  // Back in the text, Undo takes the x away and leaves the title alone, so the two histories don't
  // mix in either direction.
  await page.call('performUndo');
  expect([await page.call('title'), await page.body()]).toEqual(['Trip ', '<div>one</div>']);
});

/** In Safari, the key that ends the composition of a word comes after it. */
const wordGivenUp = { key: 'Escape', keyCode: 229 };
test('by key, Escape leads out of the text, and a check box is ticked where it stands', async () => {
  page = await TestPage.edit('<ul><li><qd-todo/>first</li><li><qd-todo/>second</li></ul>');
  // Key code 229 marks a key that an input method is handling. Such an Escape belongs to the word
  // being composed, so the writing goes on; the plain Escape below ends it.
  await page.call('pressFirst', wordGivenUp);
  expect(await page.call('isInViewMode')).toBe(false);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => page.call('isInViewMode')).toBe(true);
  // The second Tab reaches the second box, which the space then ticks. The poll below waits for
  // that before the next press. Unticking writes `checked="false"`, while the first box, which
  // nobody touched, keeps its short form although the whole list is written anew.
  await userEvent.keyboard('{Tab}{Tab} ');
  await expect.poll(() => page.body()).toContain('<qd-todo checked="true"/>');
  await userEvent.keyboard(' ');
  await expect.poll(() => page.body()).toContain('<qd-todo/>first</li><li><qd-todo checked="false"/>second');
});

test('by key, an attachment is opened by whoever reads, and stays out of the way of whoever writes', async () => {
  page = await TestPage.edit(`<div>a</div><div><qd-media hash="${'1'.repeat(32)}" type="text/csv"/></div>`);
  await userEvent.keyboard('b{Escape}');
  await expect.poll(() => page.call('isInViewMode')).toBe(true);
  await userEvent.keyboard('{Tab}{Enter}');
  expect(await page.next('openLink')).toMatchObject({ kind: 'resource' });
  await page.call('setViewMode', false, true);
  await userEvent.keyboard('c');
  // Three letters in the first line are the a, the b and the c. Had the attachment kept the focus
  // that Tab gave it, the c would not have come to the text.
  expect(await page.body()).toMatch(/^<div>\w{3}<\/div><div><qd-media/);
});

test('whoever reads opens a link that lacks its scheme, and doesn’t begin to write', async () => {
  page = await TestPage.edit('<div>a</div><div><a href="ferries.example/now">Ferries</a></div>');
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => page.call('isInViewMode')).toBe(true);
  await userEvent.keyboard('{Tab}{Enter}');
  // The address in the note has no scheme, and the one that is reported has been completed with
  // https. The note itself stays in view mode, as Enter has followed the link and not begun the
  // writing.
  expect(await page.next('openLink')).toMatchObject({ kind: 'link', url: 'https://ferries.example/now' });
  expect(await page.call('isInViewMode')).toBe(true);
});

test('writes lists, formats and links as asked, and tells the bars', async () => {
  page = await TestPage.edit('<div><br/></div>');
  // In these key strings, `[[` stands for one bracket, so what is typed is "[] three". A star or a
  // pair of brackets with a space behind it starts a list, and Enter on an empty item ends it.
  await userEvent.keyboard('* one{Enter}two{Enter}{Enter}[[] three{Enter}{Enter}');
  await page.call('toggleBoldface', 'note>toolbar');
  await userEvent.keyboard('bold');
  await page.call('toggleBoldface');
  // The space behind the address is what turns it into a link. The one at the end of the line is
  // written as `&#160;`, since a plain one there would not be shown.
  await userEvent.keyboard(' see www.example.org ');
  await page.call('setHeading', 'h2');
  const { context, enabled } = page.infos('contextChanged').at(-1)!;
  expect(context.paragraph?.state.bold).toBe(false);
  expect(enabled.bold).toBe(true);
  expect(await page.call('queryCommandValue', 'heading')).toBe('h2');
  expect(await page.call('queryCommandValue', 'insertorderedlist')).toBe('None');
  expect(await page.body()).toBe(
    '<ul><li><div>one</div></li><li><div>two</div></li></ul>' +
      '<ul><li><qd-todo checked="false"/><div>three</div></li></ul>' +
      '<h2><b>bold</b> see <a href="https://www.example.org">www.example.org</a>&#160;</h2>',
  );
});

test('a template comes with its tasks, names a file once that is in the note, and goes in one step', async () => {
  page = await TestPage.edit('', { task: {}, rte: { taskGroups: [] } });
  const children = [{ noteLevelID: 't', label: 'Book the train', status: 'open', sortWeight: '1' }];
  await page.call('activatePayload', {
    title: 'Trip',
    qdml: `<qd-note><div>Plan</div>${taskGroupBlock('g')}<qd-media hash="h1" type="image/png"/></qd-note>`,
    taskGroups: [{ noteLevelID: 'g', sortWeight: '1', children }],
    resources: [{ hash: 'h1', reference: 'r1', mime: 'image/png', state: 'loading' }],
  });
  const { qdml, taskGroups } = await page.call('snapshot');
  // As long as the file is loading, the text must not name it, which is what the negative
  // lookahead checks; the task group is there at once.
  expect(qdml).toMatch(/<div>Plan<\/div><div style="--qd-task-group:true;(?!.*qd-media)/);
  expect(taskGroups[0]!.children).toMatchObject([{ label: 'Book the train' }]);
  const file = { reference: 'r1', hash: 'h1', mime: 'image/png', action: 'update' as const };
  await page.call('execCommand', 'resources', [file]);
  const whole = async () => [await page.call('title'), (await page.call('snapshot')).qdml];
  const filled = ['Trip', expect.stringContaining('hash="h1"')];
  expect(await whole()).toEqual(filled);
  // The title, the text and the file go together in a single undo, although the file arrived later
  // than the rest. Redo has to bring the file back with its hash, not the placeholder that stood
  // there first.
  await page.call('performUndo');
  expect(await whole()).toEqual(['', expect.not.stringContaining('Plan')]);
  await page.call('performRedo');
  expect(await whole()).toEqual(filled);
});

test.each([
  ['', { task: {} }],
  [' that it doesn’t show', {}],
])('a note that takes a template in twice has tasks%s of its own for each', async (_, config) => {
  page = await TestPage.edit('', { ...config, rte: { taskGroups: [] } });
  const children = [{ noteLevelID: 't', label: 'Book the train', status: 'open', sortWeight: '1' }];
  const template = {
    title: 'Trip',
    qdml: `<qd-note>${taskGroupBlock('g')}<div><br/></div></qd-note>`,
    taskGroups: [{ noteLevelID: 'g', sortWeight: '1', children }],
  };
  await page.call('activatePayload', template);
  // The id is read from the note and not taken from the template, whose own id may be replaced
  // when it goes in.
  const [first] = taskGroupsIn((await page.call('snapshot')).qdml);
  const before = await page.call('taskGroups');
  await page.call('activatePayload', template);
  const ids = taskGroupsIn((await page.call('snapshot')).qdml);
  expect(ids).toHaveLength(2);
  const groups = await page.call('taskGroups');
  // The groups named in the text and those that the page holds must be the same two, whether or
  // not the page shows tasks. The children of the first group are compared as well, because the
  // second copy must not take them over or change them.
  expect(groups.map(({ noteLevelID }) => noteLevelID).sort()).toEqual(ids.sort());
  const old = groups.find(({ noteLevelID }) => noteLevelID === first)!;
  expect(old.children).toEqual(before[0]!.children);
});

// The place with room is an empty list item or an empty to-do, even if other lines stand around
// it. Without such a place, the writing starts in front of the text.
test.each([
  ['<div><b>Idea</b></div><ul><li></li></ul><div>Links</div>', '<ul><li>wx</li></ul>'],
  ['<div>Agenda</div><div><qd-todo checked="false"/></div>', '<div><qd-todo checked="false"/>wx</div>'],
  ['<div>Only words</div>', '<div>wxOnly words</div>'],
])('a new note that begins with %s is written where it leaves room, also in haste', async (qdml, written) => {
  page = await TestPage.edit(qdml, { note: { newNote: true } });
  await userEvent.keyboard('x');
  // The w was typed earlier but arrives after the x, so it has to be put in front of it: "wx".
  await page.call('insertFirst', 'w');
  expect(await page.body()).toContain(written);
});

// The x comes first, then the w and the v are handed in late. They keep their own order and go in
// front of the x, which gives "wvx", in the formatting that the caret had, here bold.
test.each([
  ['the text', 'notebody', '<div>a<b>bwvx</b></div>', 'Trip'],
  ['the title', 'title', '<div>a<b>b</b></div>', 'Tripwvx'],
] as const)('letters that were typed before %s had the focus come in front of the others', async (...all) => {
  const [, area, text, title] = all;
  page = await TestPage.edit('<div>a<b>b</b></div>', { note: { title: 'Trip' } });
  await page.call('focus', area);
  await userEvent.keyboard('{End}');
  await page.call('blur');
  await page.call('focus', 'restore');
  await userEvent.keyboard('x');
  await page.call('insertFirst', 'w');
  await page.call('insertFirst', 'v');
  expect(await page.body()).toBe(text);
  // When the letters went to the text, the title may not have been reported at all, so its initial
  // value stands in for the missing notification.
  await expect.poll(() => page.infos('titleChanged').at(-1) ?? 'Trip').toBe(title);
});

const backspace = { key: 'Backspace', code: 'Backspace', keyCode: 8 };
const bold = { key: 'b', code: 'KeyB', keyCode: 66, ctrlKey: true };
/** Somebody goes on where the keys have led them, and has pressed others before the page had the focus. */
async function comeBackTo(body: string, keys: string): Promise<void> {
  page = await TestPage.edit(body);
  await userEvent.keyboard(keys);
  // Losing the focus and getting it back sets the point from which late keys count. The caret must
  // return to where the keys have left it, or the late ones would act elsewhere.
  await page.call('blur');
  await page.call('focus', 'restore');
}

test('keys that were pressed before the page had the focus count between the letters', async () => {
  await comeBackTo('<div>and</div>', '{End}');
  // Step by step: "and" becomes "an", then "any ", then bold is switched on, and the b is written
  // bold.
  await page.call('pressFirst', backspace);
  await page.call('insertFirst', 'y ');
  await page.call('pressFirst', bold);
  await page.call('insertFirst', 'b');
  expect(await page.body()).toBe('<div>any <b>b</b></div>');
});

test('keys that were pressed before the page had the focus also count before letters that were faster', async () => {
  await comeBackTo('<div>and more</div>', '{Home}{ArrowRight>3/}');
  // The e is already in the text when the earlier keys arrive, so it stands behind the place where
  // they act. Backspace must take the d and not the e, and the bold chosen early must also cover
  // the e, as that was typed after it. The d at the end then goes behind the e.
  await userEvent.keyboard('e');
  await page.call('pressFirst', backspace);
  await page.call('insertFirst', 'y ');
  await page.call('pressFirst', bold);
  await page.call('insertFirst', 'b');
  await userEvent.keyboard('d');
  expect(await page.body()).toBe('<div>any <b>bed</b> more</div>');
});

// Here the shortcut is pressed live, and the Backspace that belongs before it comes late. In the
// first row "andy " becomes "any " while bold waits for its first letter; a change in front of the
// caret must not cancel that choice. In the third row, a late letter also goes in between.
test.each([
  ['y {Control>}b{/Control}', '', 'bed'],
  ['y {Control>}b{/Control}b', '', 'ed'],
  [' {Control>}b{/Control}', 'y', 'bed'],
])('bold that is chosen with %j before earlier keys have come stays chosen', async (faster, late, next) => {
  await comeBackTo('<div>and</div>', '{End}');
  await userEvent.keyboard(faster);
  await page.call('pressFirst', backspace);
  if (late) await page.call('insertFirst', late);
  await userEvent.keyboard(next);
  expect(await page.body()).toBe('<div>any <b>bed</b></div>');
});

// The opposite of a shortcut that comes through `pressFirst`: this one is pressed live and is thus
// later than the letters still on their way. "y " takes the formatting from before the shortcut,
// and just "bed" takes the new one. The second row does the same with italics that are switched
// off.
test.each([
  ['bold', 'and', 'b', 'any <b>bed</b>'],
  ['upright within bold', '<b><i>and</i></b>', 'i', '<b><i>any </i>bed</b>'],
])(
  '%s that is chosen before earlier letters have come doesn’t count for these',
  async (_, text, key, all) => {
    await comeBackTo(`<div>${text}</div>`, '{End}');
    await page.call('pressFirst', backspace);
    await userEvent.keyboard(`{Control>}${key}{/Control}`);
    await page.call('insertFirst', 'y ');
    await userEvent.keyboard('bed');
    expect(await page.body()).toBe(`<div>${all}</div>`);
  },
);

test('bold that was chosen right after Backspace, before the page had the focus, counts for the next letters', async () => {
  await comeBackTo('<div>any x</div>', '{End}');
  await page.call('pressFirst', backspace);
  // Bold has no letter to apply to yet, since Backspace has just removed the x. The choice has to
  // last through the late b and on to the letters typed live.
  await page.call('pressFirst', bold);
  await page.call('insertFirst', 'b');
  await userEvent.keyboard('ed');
  expect(await page.body()).toBe('<div>any <b>bed</b></div>');
});

test('finds, counts and replaces', async () => {
  page = await TestPage.edit('<div>An ant and <b>an</b> Ape</div>');
  await page.call('findText', 'an');
  // Case doesn't matter by default and parts of words count: "An", "ant", "and" and the bold "an"
  // are four.
  expect(await page.next('find')).toEqual({ total: 4, readwrite: 4, readonly: 0, index: 0 });
  // From the first hit, going back leads round to the last, the bold "an". Its replacement stays
  // bold. With `matchCase`, the capitals of "An" and "Ape" are then the hits, and `true` replaces
  // them together.
  await page.call('findPrev');
  await page.call('replace', 'the', false);
  await page.call('findText', 'A', { matchCase: true });
  await page.call('replace', 'E', true);
  await page.call('endFind');
  expect(await page.body()).toBe('<div>En ant and <b>the</b> Epe</div>');
});

test('replacing one after the other never comes to what was just written', async () => {
  page = await TestPage.edit('<div>a note, a note</div>');
  await page.call('findText', 'note', { forceFind: true });
  // The new word contains the one searched for. Were the search to go on inside it, the second
  // round would turn "notebook" into "notebookbook" and leave the other note alone.
  for (let i = 0; i < 2; i++) await page.call('replace', 'notebook', false);
  expect(await page.body()).toBe('<div>a notebook, a notebook</div>');
});

test('tables grow, merge and take colours', async () => {
  page = await TestPage.edit('<div><br/></div>');
  await page.call('insertTable', 1, 2);
  await userEvent.keyboard('a{Tab}b');
  await page.call('insertTableColumn', false);
  await page.call('insertTableRow', true);
  await page.call('setTableCellColor', '#ff0000');
  await page.call('setTableVerticalAlignment', 'middle');
  expect(page.infos('contextChanged').at(-1)!.context.table).toBeDefined();
  const cell = (text: string, style = '') => `<td${style}><div>${text || '<br/>'}</div></td>`;
  // The caret is in the b cell throughout. `false` adds the column behind it and `true` the row
  // above it, so one row of three empty cells comes first, and the colour and the alignment are on
  // b alone. An empty line follows the table, so that there is a place to write behind it.
  expect(await page.body()).toBe(
    `<table style="border-collapse:collapse;width:100%;"><tbody><tr>${cell('').repeat(3)}</tr><tr>${cell('a')}` +
      `${cell('b', ' style="background-color:rgb(255, 0, 0);vertical-align:middle;"')}${cell('')}</tr></tbody></table><div><br/></div>`,
  );
});

test('a column is added on the side that was named, also where tables begin on the right', async () => {
  page = await TestPage.edit('<div><br/></div>', { global: { locale: 'ar' } });
  await page.call('insertTable', 1, 1);
  await userEvent.keyboard('a');
  // `true` means the left side as it is seen. Arabic tables run from right to left, so the left
  // neighbour comes later in the markup, and the empty cell stands behind the a.
  await page.call('insertTableColumn', true);
  expect(await page.body()).toContain('<td><div>a</div></td><td><div><br/></div></td></tr>');
});

// `Intl` rejects language tags with an underscore by throwing, so such names have to be converted
// before the date of a reminder is formatted. The title is right only if the setup got through.
test.each(['pt_BR', 'zh_CN'])('a note with a reminder opens on a device that speaks %s', async (locale) => {
  const note = { title: 'Trip', reminder: { time: Date.UTC(2026, 11, 30), order: 1 } };
  page = await TestPage.open({ global: { locale }, note });
  expect(await page.call('title')).toBe('Trip');
});

test('a bookmark follows its text and ends with it', async () => {
  page = await TestPage.edit('<div>one two</div>');
  await userEvent.keyboard('{Shift>}{ArrowRight}{ArrowRight}{ArrowRight}{/Shift}');
  await page.call('bookmarkSelection', 'b');
  await page.call('clearSelection');
  // Just after the focus came, the editor takes a jump to the start for the browser's doing.
  await new Promise((resolve) => setTimeout(resolve, 250));
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{ArrowLeft}');
  // Two characters in front of the bookmarked "one" move it by two places. The link then takes the
  // place of "one", and the bookmark holds its new text; once that is deleted, nothing is left to
  // restore and the answer is false.
  await userEvent.keyboard('> ');
  expect(await page.call('restoreSelectionBookmark', 'b')).toBe(true);
  await page.call('createLink', 'https://example.org', '1');
  expect(await page.body()).toBe('<div>&gt; <a href="https://example.org">1</a> two</div>');
  expect(await page.call('restoreSelectionBookmark', 'b')).toBe(true);
  await page.call('delete');
  expect(await page.call('restoreSelectionBookmark', 'b')).toBe(false);
});

test('a megabyte takes no longer than ten notes of a tenth', async () => {
  const block =
    '<div>Some <b>words</b> of a long note &amp; more of them, so that the line breaks once or twice</div>';
  const qdml = (blocks: number) => `<qd-note>${block.repeat(blocks)}</qd-note>`;
  page = await TestPage.open();
  const setUp = async (blocks: number) => {
    const start = performance.now();
    await page.call('setup', { rte: { qdml: qdml(blocks), viewMode: false } });
    await page.call('dimensions');
    return performance.now() - start;
  };
  let tenths = 0;
  for (let i = 0; i < 10; i++) tenths += await setUp(1000);
  const whole = await setUp(10_000);
  await page.call('focus', 'notebody');
  await userEvent.keyboard('a');
  // One letter more than the source: the note is there to its last block, and the edit has changed
  // nothing but its own place.
  expect((await page.call('snapshot')).qdml.length).toBe(qdml(10_000).length + 1);
  // If the time grew with the square of the length, it would be ten times as long. Other work on the machine slows both.
  expect(whole / tenths).toBeLessThan(5);
});

test('a long note can be read before all of it is there, and what is asked of it meanwhile is done then', async () => {
  const lines = Array.from({ length: 5000 }, (_, i) => `<div>Line ${i} of many</div>`).join('');
  page = await TestPage.open();
  const isShown = page.call('setup', { rte: { qdml: `<qd-note>${lines}</qd-note>` } });
  // These calls are made without waiting for the setup. Both have to be held back until the whole
  // note is there, in this order, since the insertion needs the edit mode.
  const changes = [page.call('setViewMode', false, true), page.call('insertFirst', 'First ')];
  await page.next('beginningShown');
  expect(page.infos('contentLoaded')).toEqual([]);
  expect(await isShown).toBe(true);
  await Promise.all(changes);
  expect(await page.body()).toBe(lines.replace('Line 0', 'First Line 0'));
});

test('how a long note begins can be tapped, but not copied in place of the whole', async () => {
  const lines = Array.from({ length: 5000 }, (_, i) => `<div><qd-todo/>Line ${i}</div>`).join('');
  page = await TestPage.open(undefined, 'busy');
  const isShown = page.call('setup', { rte: { qdml: `<qd-note>${lines}</qd-note>` } });
  await page.next('beginningShown');
  page.frame.focus();
  await userEvent.keyboard('{Control>}a{/Control}');
  // An empty copy is better than a part that looks like the whole.
  expect(await page.use('copy')).toEqual({});
  await page.tap(30, 100);
  await isShown;
  expect(await page.body()).toBe(lines.replace('/>Line 2<', ' checked="true"/>Line 2<'));
});

test('a note whose text has not come yet cannot be written over', async () => {
  page = await TestPage.open({ rte: { viewMode: false }, note: { guid: 'g', title: 'T' } });
  await page.call('focus', 'notebody');
  await userEvent.keyboard('x');
  // The note has an id but no text, so what is typed now would later pass for its content. Letters
  // are refused until `setContent` has delivered the text, and that delivery is not reported as a
  // change of the user's.
  expect((await page.call('snapshot')).qdml).toBe('');
  page.notifications.length = 0;
  await page.call('setContent', '<qd-note><div>text</div></qd-note>', 'qdml');
  expect(page.infos('contentChanged')).toEqual([]);
  await page.call('focus', 'notebody');
  await userEvent.keyboard('x');
  expect(await page.body()).toBe('<div>xtext</div>');
});

test('a note whose page could not be set up cannot be written over', async () => {
  page = await TestPage.open();
  const note = { guid: 'g', reminder: { time: Date.UTC(2026, 11, 30), order: 1 } };
  const rte = { qdml: '<qd-note><div>text</div></qd-note>', viewMode: false };
  // The locale is invalid and the reminder needs a date in it, so the setup fails halfway. The
  // page must then stay without content that could be saved in place of the real note.
  await expect(page.call('setup', { global: { locale: 'no language' }, note, rte })).rejects.toThrow();
  await page.call('focus', 'notebody');
  await userEvent.keyboard('x');
  expect((await page.call('snapshot')).qdml).toBe('');
});

test('whoever has just touched the text goes on there when a newer one comes', async () => {
  const page = await TestPage.edit('<div>milk</div><div>tea</div>');
  await userEvent.keyboard('{ArrowDown}{End}');
  await page.call('setContent', '<qd-note><div>milk</div><div>teas</div></qd-note>', 'qdml');
  await userEvent.keyboard('!');
  // The caret stood at the end of "tea". It stays at the end of that line although the newer text
  // has grown by an s just there.
  await expect.poll(() => page.body()).toBe('<div>milk</div><div>teas!</div>');
  page.close();
});

test.each([
  ['finger', 'Input.dispatchTouchEvent', 'touchStart', 'touchEnd'],
  ['mouse button', 'Input.dispatchMouseEvent', 'mousePressed', 'mouseReleased'],
])(
  'a %s that is up only when bars have come under it leaves the caret in the text',
  async (_, method, down, up) => {
    page = await TestPage.edit('<div>milk</div>');
    const devtools = cdp() as unknown as { send(method: string, params: object): Promise<void> };
    const { x, bottom } = page.frame.getBoundingClientRect();
    // The test runs in a frame that may be shown smaller than it is, whereas the devtools take
    // coordinates of the outer page. The ratio of the shown height to the frame's own converts
    // them.
    const scale = (window.frameElement?.getBoundingClientRect().height ?? innerHeight) / innerHeight;
    const at = { x: (x + 40) * scale, y: (bottom - 20) * scale };
    const press = (type: string, touchPoints: object[]) =>
      devtools.send(method, { type, touchPoints, ...at, button: 'left', clickCount: 1 });
    await press(down, [at]);
    // The press was 20 pixels above the lower edge, and the frame now loses 60, so the release
    // happens outside the page, as when bars slide in under the finger.
    page.frame.style.height = `${bottom - 60}px`;
    await expect.poll(async () => JSON.parse(await page.call('dimensions')).height).toBe(bottom - 60);
    await press(up, []);
    // Time for a loss of focus that comes late; without the pause, the check could pass too early.
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect((await page.call('focusState')).focus).toBe(true);
  },
);

test('who selects with the mouse gets further than the window shows, down and up', async () => {
  const lines = Array.from({ length: 200 }, (_, i) => `<div>line ${i}</div>`).join('');
  page = await TestPage.edit(lines, {}, 'mac');
  page.frame.style.height = '300px';
  await expect.poll(async () => JSON.parse(await page.call('dimensions')).height).toBe(300);
  const devtools = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  const scale = (window.frameElement?.getBoundingClientRect().height ?? innerHeight) / innerHeight;
  // `buttons` says which ones are held during the event. Without the 1, a move would be mere
  // hovering and not extend the selection.
  const mouse = (type: string, y: number) =>
    devtools.send('Input.dispatchMouseEvent', {
      type,
      x: 60 * scale,
      y: y * scale,
      button: 'left',
      buttons: type === 'mouseReleased' ? 0 : 1,
      clickCount: 1,
    });
  const selected = async () => (await page.use('copy'))['text/plain'];
  await mouse('mousePressed', 100);
  await mouse('mouseMoved', 340);
  await expect.poll(selected).toContain('line 60');
  await mouse('mouseMoved', -40);
  await expect.poll(selected).toMatch(/^line 0/);
  await mouse('mouseReleased', -40);
  expect(await selected()).toMatch(/^line 0/);
});

test('headings, code, cards and clips change and change back', async () => {
  // The semicolon inside the quoted address must not end the declaration there, as a plain split
  // of the style would have it. The context below has to report the address whole.
  const clip = `--qd-clipped-content:fullPage;--qd-clipped-source-url: 'https://a.example/;x'; --qd-clipped-source-title: 'A';`;
  page = await TestPage.edit(
    `<h1>Head</h1><div style="${clip}"><div style="color:red">clip</div></div><div><a href="https://b.example">b</a></div>`,
  );
  await page.call('setForeColor', '#ff0000');
  await userEvent.keyboard('{Shift>}{End}{/Shift}');
  await page.call('setForeColor', '#ff0000');
  await page.call('updateHeading', 'h1');
  // The heading's look becomes the custom one of its level, and resetting it takes the colour off
  // again, so the markup at the end shows a bare `h1`.
  expect(page.infos('customHeadingStyles').at(-1)!.h1).toEqual({ default: false });
  await page.call('resetHeading', 'h1');
  await userEvent.keyboard('{ArrowRight}{ArrowDown}');
  await page.next('contextChanged');
  await new Promise((resolve) => setTimeout(resolve, 50));
  const { foreigncontent } = page.infos('contextChanged').at(-1)!.context;
  expect(foreigncontent).toEqual({ url: 'https://a.example/;x', title: 'A' });
  await page.call('simplifyForeignContent');
  await page.call('toggleCodeBlock');
  await page.call('toggleCodeBlock');
  await userEvent.keyboard('{ArrowDown}{Home}{ArrowRight}');
  await page.call('convertLink', true);
  expect(await page.body()).toBe(
    '<h1>Head</h1><div>clip</div><div><a style="--qd-rich-link:true;" href="https://b.example">b</a></div>',
  );
});

test('deep, huge and long blocks open at once, and one line of them is sent alone', async () => {
  // Each part is hard on another step: deep nesting on recursion, cells that span a thousand rows
  // and columns on anything that fills them in one by one, a long list on the number of nodes, and
  // a hundred thousand spaces on patterns that backtrack.
  const deep = `${'<div>'.repeat(400)}deep${'</div>'.repeat(400)}`;
  const table = `<table>${'<tr><td colspan="1000" rowspan="1000">a</td></tr>'.repeat(80)}</table>`;
  const list = `<ul>${'<li>one of many things to buy</li>'.repeat(1000)}</ul>`;
  const gap = `<div style="color:red${' '.repeat(100_000)}x;">gap</div>`;
  const open = async () => {
    page?.close();
    page = await TestPage.open();
    const start = performance.now();
    await page.call('setup', {
      rte: { qdml: `<qd-note>${deep}${table}${list}${gap}</qd-note>`, viewMode: false },
    });
    return performance.now() - start;
  };
  // A busy machine may hold up one of them.
  await expect.poll(open, { timeout: 50_000 }).toBeLessThan(2000);
  await page.call('focus', 'notebody');
  await userEvent.keyboard('x');
  // The tags of the nested block alone make 400 × 11 = 4400 characters, so the message has to hold
  // less than the text of the block that was changed.
  expect(JSON.stringify(await page.next('blocksChanged')).length).toBeLessThan(1000);
  expect(await page.body()).toBe(deep.replace('deep', 'xdeep') + table + list + gap);
});

test('a link stays one when all its words are replaced', async () => {
  page = await TestPage.edit('<div>see <a href="https://example.org">here</a> now</div>');
  await page.call('findText', 'here');
  // The replaced range is the link's whole text. The new word has to take over the link, although
  // no letter of the old one is left beside it.
  await page.call('replace', 'there', false);
  expect(await page.body()).toContain('<a href="https://example.org">there</a>');
});

// In the third row, the words are joined by no-break spaces with a plain one at the end, so the
// paragraph can break just between two of its numbered pieces.
test.each([
  ['line', '<div>line #</div>', ''],
  ['row of a table', '<tr><td>line #</td><td>b</td><td>c</td><td>d</td></tr>', 'table'],
  ['line of a long paragraph', 'line\xa0#\xa0with\xa0some\xa0more\xa0words ', 'div'],
])('the writing begins in the first %s in sight, and nothing scrolls', async (_, line, tag) => {
  const lines = Array.from({ length: 200 }, (_, i) => line.replace('#', String(i))).join('');
  const text = tag ? `<${tag}>${lines}</${tag}>` : lines;
  page = await TestPage.open({ rte: { qdml: `<qd-note>${text}</qd-note>` } });
  // The page itself can't be scrolled from outside, so a search brings the line into its middle.
  await page.call('findText', 'line 100');
  await page.call('endFind');
  await page.call('setViewMode', false, true);
  await userEvent.keyboard('x');
  const place = Number(/x ?line(?:\s|&#160;)(\d+)|line (\d+)x/.exec(await page.body())?.[1]);
  expect(place).toBeGreaterThan(80);
  expect(place).toBeLessThan(100);
});

const longLines = `<qd-note>${Array.from({ length: 60 }, (_, i) => `<div>line ${i}${' and more'.repeat(25)}</div>`).join('')}</qd-note>`;
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
/** Turns the phone. Its keyboard may then leave less room for a moment, or none. */
async function turn(width: number, ...heights: number[]) {
  // Nobody turns it while the text still moves.
  await pause(500);
  for (const height of heights) {
    Object.assign(page.frame.style, { width: `${width}px`, height: `${height}px` });
    // Waits until the page itself has taken the new size. Otherwise two sizes in a row could reach
    // it as one, and the moment with hardly any room would not be tested.
    await expect.poll(async () => JSON.parse(await page.call('dimensions')).height).toBe(height);
    await pause(50);
  }
}
test('the same lines stay in sight when the phone is turned, whether they are read or written', async () => {
  page = await TestPage.open({ rte: { qdml: longLines } });
  await page.call('findText', 'line 30');
  await page.call('endFind');
  await turn(844, 390, 10, 390);
  await page.call('setViewMode', false, true);
  await userEvent.keyboard('x');
  const place = Number(
    /x ?line (\d+)|line (\d+)[^<]*x/
      .exec(await page.body())
      ?.slice(1)
      .join(''),
  );
  expect(place).toBeGreaterThan(24);
  expect(place).toBeLessThan(31);

  await turn(390, 844, 10, 844);
  await pause(500);
  // Out of sight, the caret would come to the reader.
  await page.call('setViewMode', true);
  await page.call('setViewMode', false, true);
  await userEvent.keyboard('y');
  // Leaving and entering edit mode again moves a caret that is out of sight. The y stands next to
  // the x just if the x has stayed visible through the turns.
  expect(await page.body()).toContain('xy');
});

test('who touches a line after the phone was turned still sees it when the phone is turned back', async () => {
  page = await TestPage.open({ rte: { qdml: longLines } });
  await turn(844, 390);
  await page.call('findText', 'line 30');
  await page.call('endFind');
  await turn(390, 844);
  await page.call('setViewMode', false, true);
  // This tap makes another line the one that matters. What was in sight before the first turn must
  // no longer decide where the text goes when it is turned back.
  await page.tap(200, 600);
  await userEvent.keyboard('x');
  await turn(844, 190);
  // Out of sight, the caret would come to the reader.
  await page.call('setViewMode', true);
  await page.call('setViewMode', false, true);
  await userEvent.keyboard('y');
  expect(await page.body()).toContain('xy');
});

test('who looks at other lines than the caret’s stays there when somebody else writes and the phone is turned', async () => {
  page = await TestPage.open({ rte: { qdml: longLines, viewMode: false } });
  await page.tap(200, 600);
  await page.call('findText', 'line 30');
  await page.call('endFind');
  await turn(844, 390);
  await page.call('setContent', longLines.replace('line 0', 'line 00'), 'qdml');
  await turn(390, 844);
  await page.call('setViewMode', true);
  await page.call('setViewMode', false, true);
  await userEvent.keyboard('x');
  expect(await page.body()).toMatch(/line (2\d|30)[^<]*x|x ?line (2\d|30)/);
});

test('who comes back from another screen goes on where the caret was, though the text has been scrolled', async () => {
  const lines = Array.from({ length: 100 }, (_, i) => `<div>line ${i}.</div>`).join('');
  page = await TestPage.edit(lines);
  await userEvent.keyboard('{Control>}{End}{/Control}');
  await page.call('findText', 'line 3.');
  await page.call('endFind');
  await page.call('focus', 'restore');
  await userEvent.keyboard('x');
  expect(await page.body()).toContain('line 99.x');
});

test('who comes back to the title stays there, wherever the caret was in the text', async () => {
  page = await TestPage.edit('<div>line</div>'.repeat(100));
  await userEvent.keyboard('{Control>}{End}{/Control}');
  await page.call('focus', 'title');
  await page.call('blur');
  await page.call('focus', 'restore');
  // Long enough for a delayed scroll to the caret, which is at the very end of the text. Had it
  // happened, the tap in the middle would hit one of the last lines and the x would be in the
  // second half.
  await new Promise((resolve) => setTimeout(resolve, 800));
  await page.tap(30, innerHeight / 2);
  await userEvent.keyboard('x');
  expect((await page.body()).indexOf('x')).toBeLessThan(50 * '<div>line</div>'.length);
});

test.each([
  ['the lower half', 0, innerHeight - 60],
  ['the place of a panel', innerHeight * 0.6, 200],
])('the line that is being written stays in sight when the keyboard takes %s', async (_, panel, y) => {
  page = await TestPage.edit('<div>line</div>'.repeat(100));
  if (panel) await page.call('focus', 'notebody', false);
  // In the second row a panel takes 60% of the height while the keyboard is kept away. The tap
  // then calls for the keyboard, and the shorter frame plays its part; the offset goes back to 0
  // when the frame has made room by itself.
  await page.call('setKeyboardOffset', panel);
  await page.tap(30, y);
  await userEvent.keyboard('a');
  page.frame.style.height = '50%';
  await new Promise((resolve) => setTimeout(resolve, 800));
  await page.call('setKeyboardOffset', 0);
  // Out of sight, the caret would come to the reader.
  await page.call('setViewMode', true);
  await page.call('setViewMode', false, true);
  await userEvent.keyboard('b');
  expect(await page.body()).toContain('ab');
});

test('the keyboard goes and comes back without a word, and the caret stays', async () => {
  const page = await TestPage.edit('<div>ab</div>');
  await userEvent.keyboard('{ArrowRight}');
  const count = page.infos('focusChanged').length;
  await page.call('focus', 'restore', false);
  // `false` lets the keyboard go and `true` brings it back, while the text keeps the focus. The
  // caret stays between a and b, and the app gets no `focusChanged` about it.
  await page.call('focus', 'restore', true);
  await userEvent.keyboard('x');
  expect(await page.body()).toBe('<div>axb</div>');
  expect(page.infos('focusChanged')).toHaveLength(count);
  // A tap into the text asks for it, wherever a panel has its place.
  await page.call('focus', 'restore', false);
  await page.tap(21, 70);
  expect(page.infos('forceKeyboardVisibility')).toEqual([true]);
  // Escape closes the panel first, and then ends the writing.
  await page.call('focus', 'restore', false);
  await userEvent.keyboard('{Escape}');
  expect(await page.call('isInViewMode')).toBe(false);
  // With the keyboard away, the first Escape asks for its visibility to change and the writing
  // goes on. The second one ends it.
  expect(page.infos('forceKeyboardVisibility')).toHaveLength(2);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => page.call('isInViewMode')).toBe(true);
  page.close();
});

test('the caret comes to where it belongs although the browser lets no field take the focus', async () => {
  page = await TestPage.edit('<div>a</div><div><br/></div>', { note: { newNote: true } }, 'safari');
  await userEvent.keyboard('x');
  // The new note has an empty second line, which is where the caret belongs; the x would go in
  // front of the a if the placing had failed.
  expect(await page.body()).toBe('<div>a</div><div>x</div>');
});

test('after several questions in quick succession, the next letters come to the text', async () => {
  page = await TestPage.edit('<div><br/></div>');
  const question = document.createElement('button');
  document.body.append(question);
  for (let i = 0; i < 3; i++) {
    question.focus();
    // The page has to notice the loss before the focus returns, or the round would test nothing.
    await expect.poll(() => page.call('focusState')).toMatchObject({ focus: false });
    page.frame.focus();
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  question.remove();
  await expect.poll(() => page.call('focusState')).toEqual({ focus: true, type: 'notebody' });
  await userEvent.keyboard('x');
  expect(await page.body()).toBe('<div>x</div>');
});

test('who types the moment a question has gone loses no letter', async () => {
  page = await TestPage.edit('<div><br/></div>');
  const question = document.createElement('button');
  document.body.append(question);
  for (const letter of 'quick') {
    question.focus();
    await expect.poll(() => page.call('focusState')).toMatchObject({ focus: false });
    page.frame.focus();
    // Unlike in the test before, there is no pause after the focus returns. Five rounds with a
    // letter each must give the word in order, so the caret has to be ready for a key that follows
    // at once.
    await userEvent.keyboard(letter);
  }
  question.remove();
  expect(await page.body()).toBe('<div>quick</div>');
});
