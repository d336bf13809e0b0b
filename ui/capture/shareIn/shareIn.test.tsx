/*
 * Tests the way of a shared thing into a note, from the plain functions contentOf and placeRows up
 * to the drawn ShareInProvider. A test of the provider usually sets up the answers of the service
 * with account(), gets a device from show(null), puts things into arrivals.shared, and only then
 * draws the provider, which finds them there. Saving goes on in the background, so the results
 * that account() collects are mostly polled. Drawing the provider again under another key stands
 * for the next start of the app.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { SharedThing } from '../../../host/types';
import type { Addition } from '../../../protocol/additions';
import { isFirstScreenShown } from '../../base/firstScreen';
import { destroyWatcherCache } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { FontScaleProvider, host } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import { SnarferView } from '../clipper/SnarferView';
import { placeRows } from './places';
import { ShareInProvider } from './ShareInProvider';
import { SignedOutNotice } from './SignedOutNotice';
import { contentOf, type SharedContent } from './sharedContent';
import { saveShared, waitingThings } from './takeIn';

/**
 * A shared thing with nothing in it, so that a test names just the fields it is about. The id is
 * the same each time, so two things in one test need ids of their own.
 */
const thing = (more: Partial<SharedThing> = {}): SharedThing => ({
  id: '1-a',
  time: 1,
  title: '',
  text: '',
  url: '',
  files: [],
  ...more,
});
/**
 * Only a description: nothing lies at this path unless a test writes it, which the step “copy”
 * below relies on.
 */
const file = { path: 'documents/shared-in/1-a/0', name: 'tide.txt', mime: 'text/plain; charset=x', size: 8 };

// Each row has what was shared and the whole content expected from it. An http address at the end
// becomes a page clip, and the words before it become the title and what was said. An address amid
// words, or one that starts with www, just becomes a link in a text called “Selected Text”.
// Control characters vanish, and signs of markup are escaped.
test.each<[string, Partial<SharedThing>, Partial<SharedContent>]>([
  [
    'words before an address',
    { text: 'Low tide\nhttps://sea.example/a?b=1&c=2' },
    {
      title: 'Low tide',
      url: 'https://sea.example/a?b=1&c=2',
      clip: { type: 'url', src: 'https://sea.example/a?b=1&c=2', said: 'Low tide' },
      markup:
        '<div>Low tide</div><div><a href="https://sea.example/a?b=1&amp;c=2">https://sea.example/a?b=1&amp;c=2</a></div>',
    },
  ],
  [
    'an address and the page’s title',
    { title: 'Tides', url: 'http://sea.example/' },
    {
      title: 'Tides',
      url: 'http://sea.example/',
      clip: { type: 'url', src: 'http://sea.example/' },
      markup: '<div><a href="http://sea.example/">http://sea.example/</a></div>',
    },
  ],
  [
    'a list that ends with an address',
    { text: 'Passport\nTickets\nhttps://sea.example/a' },
    {
      title: 'Passport Tickets',
      url: 'https://sea.example/a',
      clip: { type: 'url', src: 'https://sea.example/a', said: 'Passport\nTickets' },
      markup:
        '<div>Passport</div><div>Tickets</div><div><a href="https://sea.example/a">https://sea.example/a</a></div>',
    },
  ],
  [
    'a title that is longer than that of a note',
    { title: `${'a'.repeat(255)} and more`, text: 'https://sea.example/a' },
    {
      title: 'a'.repeat(255),
      url: 'https://sea.example/a',
      clip: { type: 'url', src: 'https://sea.example/a', said: `${'a'.repeat(255)} and more` },
      markup: `<div>${'a'.repeat(255)} and more</div><div><a href="https://sea.example/a">https://sea.example/a</a></div>`,
    },
  ],
  [
    'an address without its beginning',
    { text: 'See www.sea.example/three.' },
    {
      title: 'Selected Text',
      markup: '<div>See <a href="https://www.sea.example/three">www.sea.example/three</a>.</div>',
    },
  ],
  [
    'a sentence that ends with an address',
    { text: 'The ferries: https://sea.example/three.' },
    {
      title: 'The ferries:',
      url: 'https://sea.example/three',
      clip: { type: 'url', src: 'https://sea.example/three', said: 'The ferries:' },
      markup: '<div>The ferries: <a href="https://sea.example/three">https://sea.example/three</a>.</div>',
    },
  ],
  [
    'an address that ends with a sign of its own',
    { text: 'Ferries Inc.\nhttps://sea.example/Ferries_Inc.' },
    {
      title: 'Ferries Inc.',
      url: 'https://sea.example/Ferries_Inc.',
      clip: { type: 'url', src: 'https://sea.example/Ferries_Inc.', said: 'Ferries Inc.' },
      markup:
        '<div>Ferries Inc.</div><div><a href="https://sea.example/Ferries_Inc.">https://sea.example/Ferries_Inc.</a></div>',
    },
  ],
  [
    'a list within a list, and brackets in an address and around it',
    { text: '- See (https://sea.example/Ferry_(boat)) and\n  - this' },
    {
      title: 'Selected Text',
      markup:
        '<div>- See (<a href="https://sea.example/Ferry_(boat)">https://sea.example/Ferry_(boat)</a>) and</div><div>&#160; - this</div>',
    },
  ],
  [
    'an address amid words',
    { text: 'See <b>https://sea.example/a</b>, \u0001now' },
    {
      title: 'Selected Text',
      markup:
        '<div>See &lt;b&gt;<a href="https://sea.example/a">https://sea.example/a</a>&lt;/b&gt;, now</div>',
    },
  ],
  [
    'no web address',
    { text: 'javascript:alert(1)' },
    { title: 'Selected Text', markup: '<div>javascript:alert(1)</div>' },
  ],
  [
    'markup',
    { text: '<p>One <b>word</b></p>' },
    {
      title: 'Selected Text',
      clip: { type: 'html', src: '<p>One <b>word</b></p>' },
      markup: '<div>&lt;p&gt;One &lt;b&gt;word&lt;/b&gt;&lt;/p&gt;</div>',
    },
  ],
  [
    'lines of which some are bold, from a page',
    { text: '<b>Low</b>\n<i>High</i>', url: 'https://sea.example/a' },
    {
      title: 'Selected Text',
      url: 'https://sea.example/a',
      clip: { type: 'html', src: '<b>Low</b><br/><i>High</i>' },
      markup:
        '<div>&lt;b&gt;Low&lt;/b&gt;</div><div>&lt;i&gt;High&lt;/i&gt;</div><div><a href="https://sea.example/a">https://sea.example/a</a></div>',
    },
  ],
  ['a file', { files: [file] }, { title: 'tide.txt', markup: '' }],
  ['a file with a name of its own', { title: 'Tides', files: [file] }, { title: 'Tides', markup: '' }],
  ['files', { files: [file, file] }, { title: 'Shared notes', markup: '' }],
])('%s', (_name, shared, expected) => {
  // toEqual also fails on fields that the row doesn't name, if they have a value. So a row without
  // url or clip demands that contentOf finds none.
  expect(contentOf(thing(shared))).toEqual(expected);
});

/**
 * Takes the addresses out of the finished markup, in their order. They are still escaped there, so
 * one with an ampersand would come out as &amp;.
 */
const linksIn = (text: string) =>
  [...contentOf(thing({ text })).markup.matchAll(/href="(.*?)"/g)].map(([, address]) => address);
// The first string of a row is the text, the others are the links it must give. A row with just a
// text demands none: fractions, dates, abbreviations, paths and mail addresses have dots and
// slashes too, but are no web pages.
test.each([
  ['See notes.example/a, or (Notes.example/).', 'https://notes.example/a', 'https://Notes.example/'],
  ['Tea and/or coffee, 1/2 l, 3.5/4, 24.12./25.12., 2.OG/3.OG, z.B./d.h., a.m/p.m'],
  [
    '/etc/cron.daily/x, ftp://sea.example/a, ann@sea.example/x, ann.lee@sea.example, für.example/a, sea.example',
  ],
])('links in "%s"', (text, ...expected) => {
  expect(linksIn(text)).toEqual(expected);
});

test('places for notes stand under what they are in, and the chosen one stays', () => {
  const open = (id: string, label: string, more = {}) => ({ id, label, canWrite: true, ...more });
  // The space takes no notes itself, though its notebook Rota does. It can therefore only be
  // listed as the heading of a notebook.
  const front = { id: 's', label: 'Front desk', canWrite: false };
  const places = {
    notebooks: [
      open('1', 'Family'),
      open('2', 'Rota', { space: front }),
      open('3', 'Garden', { stack: 'Home' }),
      { id: '4', label: 'Read only', canWrite: false, stack: 'Closed' },
    ],
    spaces: [front, open('t', 'Lanterns')],
  };
  // A notebook, a stack and a space are all called Family. The sort keeps the order of equal
  // names, so the notebook comes first, then the stack, which was grouped while going through the
  // notebooks, then the space. Recipes doesn't match the query, but is listed because its stack
  // does.
  const twins = {
    notebooks: [...places.notebooks, open('5', 'Recipes', { stack: 'Family' })],
    spaces: [open('u', 'Family')],
  };
  expect(placeRows(twins, 'family').map(({ id }) => id)).toEqual(['1', 'stack Family', '5', 'u']);
  const labels = (query: string, selected?: string) =>
    placeRows(places, query, selected).map(({ label, isInside }) => (isInside ? `- ${label}` : label));
  // “Read only” is missing together with its stack “Closed”, since a notebook that can't be
  // written to is skipped before it gets a heading.
  expect(labels('')).toEqual(['Family', 'Front desk', '- Rota', 'Home', '- Garden', 'Lanterns']);
  // Only Lanterns matches. Garden stays because it is chosen, and brings its heading Home with it.
  expect(labels('lant', '3')).toEqual(['Home', '- Garden', 'Lanterns']);
  const rooms = { ...places, notebooks: [...places.notebooks, open('6', 'Keys', { space: front })] };
  // The chosen space s is there as the heading of Keys. Rota lies in the same space but doesn't
  // match, and the choice of a space doesn't extend to its contents.
  expect(placeRows(rooms, 'keys', 's').map(({ id }) => id)).toEqual(['s', '6']);
});

/** An account whose notes are `made`. It outlives the app, as do the additions and what the host has. */
function account(more: Parameters<typeof testDataLayer>[0] = {}) {
  const made: Record<string, unknown>[] = [];
  const additions = new Map<string, Addition>();
  const texts: string[] = [];
  testDataLayer(
    {
      // push returns the new length, so the first note gets the id “1”, the second “2”.
      noteCreate: (vars) => ({ result: String(made.push(vars)) }),
      noteSetContent: ({ noteContent }) => void texts.push(String(noteContent)),
      Note: () => ({ content: { content: '<qd-note></qd-note>', hash: '' } }),
      // The place that is offered when no earlier choice was kept, or when the kept one is gone.
      me: () => ({ defaultNotebook: { id: 'home', label: 'Everyday' } }),
      // Answers for whatever notebook is asked for. Its context is the same as that of the tag
      // below, so the tag fits unless a test gives another context here.
      Notebook: () => ({ label: 'Trips', syncContexts: ['own'] }),
      NotebookList: () => ({
        list: [
          { id: 'n', label: 'Trips', CommandPolicy: { canCreateNote: true }, stack: null, parent: null },
        ],
      }),
      WorkspaceList: () => ({ list: [] }),
      ...more,
      // Stands after the answers of the test, so this one can't be replaced, unlike those above.
      TagList: () => ({
        list: [{ id: 't', type: 'Tag', label: 'sea', refsCount: 3, syncContexts: ['own'] }],
      }),
    },
    additions,
  );
  // These are the live collections: they go on filling after account() has returned, and additions
  // shows what still waits to become a note.
  return { made, additions, texts };
}
// Each test brings answers of its own, so nothing that was kept from an earlier account may be
// left.
beforeEach(() => destroyWatcherCache());

// Saving can be cut off before the thing is stored as an addition, or after that but before it is
// removed from what the host has. The first must not lose it, the second must not make it twice.
test.each(['copy', 'remove'] as const)(
  'an app that ends at the step “%s” has what was shared once',
  async (step) => {
    const { made, additions } = account();
    const { device } = await show(null);
    const shared = thing({ text: 'Low tide' });
    device.arrivals.shared = [shared];
    const { sharedIn } = host();
    // Kept so that the real one can be put back after the broken attempt.
    const { remove } = sharedIn;
    const end = async () => {
      throw new Error('The app has ended');
    };
    const choice = { title: 'Low tide', tags: [] };
    if (step === 'copy') {
      shared.files = [file]; // There is nothing to copy from.
      await expect(saveShared(shared, choice, 1)).rejects.toThrow();
      // Without the missing file the second attempt can succeed.
      shared.files = [];
    } else {
      // The failure now comes after the addition was stored, so for a moment the thing is in both
      // places.
      sharedIn.remove = end;
      await expect(saveShared(shared, choice, 1)).rejects.toThrow();
      sharedIn.remove = remove;
    }
    // The next start either asks again or goes on by itself.
    const isSafe = step !== 'copy';
    expect(additions.has('1-a')).toBe(isSafe);
    expect(await waitingThings(1)).toEqual(isSafe ? [] : [shared]);
    // Saved twice on purpose: the id of the shared thing has to keep the second call from making
    // another note.
    await saveShared(shared, choice, 1);
    await saveShared(shared, choice, 1);
    expect(made).toHaveLength(1);
    expect(device.arrivals.shared).toEqual([]);
  },
);

test('a shared picture is one though the other app didn’t say so, by its name', async () => {
  // An answer without a note. The addition is still in the map at the end of the test, where its
  // files are looked at.
  const waits = { note: null, attachments: [], refused: [], limit: null };
  const { additions } = account({ additionFinish: () => waits });
  const { device } = await show(null);
  // The first two types say too little, so the ending .jpg decides and both become image/jpeg. The
  // third is a definite type and stays image/heif, even though the name says otherwise.
  const files = ['image/*', 'application/octet-stream', 'image/heif'].map((mime, i) => ({
    ...file,
    path: `documents/shared-in/1-a/${i}`,
    name: 'tide.jpg',
    mime,
  }));
  // Saving copies the files, so there has to be something at each path.
  for (const { path } of files) await host().files.write(path, 'a picture');
  device.arrivals.shared = [thing({ files })];
  const [shared] = await waitingThings(1);
  await saveShared(shared!, { title: 'Tide', tags: [] }, 1);
  const mimes = additions.get('1-a')?.files?.map(({ mime }) => mime);
  expect(mimes).toEqual(['image/jpeg', 'image/jpeg', 'image/heif']);
});

test('a note for somebody else’s notebook can’t have one’s own tags', async () => {
  // The notebook's context is now another than the tag's “own”, which makes the tag unfit.
  account({ Notebook: () => ({ label: 'Trips', syncContexts: ['Ann’s'] }) });
  const screen = await show(null);
  screen.device.arrivals.shared = [thing({ text: 'Low tide' })];
  await screen.redraw(<ShareInProvider>{null}</ShareInProvider>);
  const { getByRole, getByText } = screen;
  await getByText('Add Tags').click();
  await expect
    .element(getByRole('checkbox', { name: 'sea, not for this notebook' }))
    .toHaveAttribute('aria-disabled', 'true');
});

test('the next start draws a shared picture only if this one has come through it', async () => {
  account();
  const { device, redraw } = await show(null);
  const uri = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  let draw = () => {};
  const isThere = new Promise<void>((done) => {
    draw = done;
  });
  // The picture can't arrive before draw() is called, which gives the test time to look at the
  // mark while the picture is pending.
  device.host.resourceCache.getCachedResourceForUrl = () => isThere.then(() => ({ uri, release() {} }));
  device.arrivals.shared = [thing({ files: [{ ...file, name: 'tide.png', mime: 'image/png' }] })];
  await redraw(<ShareInProvider>{null}</ShareInProvider>);
  // Read anew from the device on each call, as this is what the next start would find.
  const isShown = () => device.arrivals.shared[0]?.isShown;
  // The mark is set before the picture is there. If the app ended now, it would stay true for the
  // next start.
  await expect.poll(isShown).toBe(true);
  draw();
  await expect.poll(() => document.querySelector('img')).not.toBeNull();
  // The mark outlasts the first appearance of the picture, and is taken back only some time later.
  expect(isShown()).toBe(true);
  await expect.poll(isShown).toBe(false);
});

test('with large type, the count of files stays at their picture, and a list’s name clear of the field below it', async () => {
  account();
  const screen = await show(null);
  // Set before the provider is drawn inside FontScaleProvider, so that the first layout is already
  // the large one.
  screen.device.state.fontScale = 2;
  screen.device.arrivals.shared = [thing({ text: 'Low tide', files: [file, file] })];
  await screen.redraw(
    <FontScaleProvider>
      <ShareInProvider>{null}</ShareInProvider>
    </FontScaleProvider>,
  );
  const { getByRole, getByText } = screen;
  // An exact match, so that a 2 within some longer text isn't taken for the count.
  const count = getByText('2', { exact: true });
  await expect.element(count).toBeVisible();
  // The right edge has to lie in the left half of the window. A count pushed away from its picture
  // by the large type would end further right.
  expect(count.element().getBoundingClientRect().right).toBeLessThan(window.innerWidth / 2);
  await getByText('Everyday').click();
  const head = getByRole('heading', { name: 'Select Notebook' });
  await expect.element(head).toBeVisible();
  const { bottom } = head.element().getBoundingClientRect();
  // The title has a row of fixed height, so large type could run into the search field. Its lower
  // edge must stay above the field's upper one.
  expect(bottom).toBeLessThan(getByRole('textbox').element().getBoundingClientRect().top);
});

test('somebody chooses where a shared text goes, and then the next thing is asked for', async () => {
  const { made, texts } = account();
  const screen = await show(null);
  // Both wait at once. The newer one is asked for first, although it is the last in the list.
  screen.device.arrivals.shared = [thing({ id: '1-a', text: 'older' }), thing({ id: '2-b', text: 'newer' })];
  await screen.redraw(<ShareInProvider>{null}</ShareInProvider>);
  const { getByRole, getByText } = screen;
  await getByText('Everyday').click();
  await getByText('Trips').click();
  await getByText('Add Tags').click();
  // The row shows the label with the count of its notes, here 3 from the TagList answer.
  await getByText('sea(3)').click();
  await getByRole('button', { name: 'Back' }).click();
  await getByRole('button', { name: 'Tap Save' }).click();
  await expect.element(getByText('Clip Saved!')).toBeVisible();
  // The ids n and t come from the answers in account(), so this shows that the pressed rows, and
  // not the default notebook, went into the note.
  expect(made).toMatchObject([
    { container: 'n', tags: ['t'], label: 'Selected Text', source: 'mobile.share.extension' },
  ]);
  expect(texts.join()).toContain('newer');
  await expect.element(getByText('In “Trips”')).toBeVisible();
  // This cancels the older thing, which was asked for after the first was saved. It leaves the
  // list without becoming a note, so made still has one entry.
  await getByRole('button', { name: 'Tap Cancel' }).click();
  await expect.poll(() => screen.device.arrivals.shared).toEqual([]);
  expect(made).toHaveLength(1);
});

test.each([
  ['its own name', () => ({ title: 'Tides & moon', icon: '' }), 'Tides & moon'],
  [
    'that of its site when it can’t be read',
    () => {
      throw new Error('Not a page');
    },
    'sea.example',
  ],
])('a page that nobody has named has %s, and is asked for it once', async (_name, WebPageHead, expected) => {
  // Counts the questions for the page's head over both starts.
  let count = 0;
  const answer = () => {
    count++;
    return WebPageHead();
  };
  account({ WebPageHead: answer });
  const screen = await show(null);
  screen.device.arrivals.shared = [thing({ text: 'https://sea.example/a' })];
  // Another key makes React build the provider anew, like a new start. The second round has to
  // show the same name without asking again, also when the first answer was a failure.
  for (let start = 0; start < 2; start++) {
    await screen.redraw(<ShareInProvider key={start}>{null}</ShareInProvider>);
    await expect.element(screen.getByRole('textbox')).toHaveValue(expected);
  }
  expect(count).toBe(1);
});

test('a page that is saved at once gets its name all the same', async () => {
  // Slow enough that Save is pressed before the name arrives.
  const answer = () => wait(300).then(() => ({ title: 'Tides & moon', icon: '' }));
  const { made, additions } = account({ WebPageHead: answer });
  const screen = await show(null);
  screen.device.arrivals.shared = [thing({ text: 'https://sea.example/a' })];
  await screen.redraw(<ShareInProvider>{null}</ShareInProvider>);
  await screen.getByRole('button', { name: 'Tap Save' }).click();
  await expect.element(screen.getByText('Clip Saved!')).toBeVisible();
  // The name may be in the finished note or still in the waiting addition, so both are searched.
  // The map is spread because JSON.stringify would turn a Map itself into an empty object.
  expect(JSON.stringify([made, ...additions])).toContain('Tides & moon');
});

test('a page for a notebook that has gone meanwhile is said to be where it goes', async () => {
  let isGone = false;
  account({
    // Replaces the usual answer with one that a test can switch to failing, as for a notebook that
    // was deleted.
    Notebook() {
      if (isGone) throw new Error('Not found');
      return { label: 'Trips', syncContexts: ['own'] };
    },
  });
  const screen = await show(null);
  screen.device.arrivals.shared = [thing({ text: 'https://sea.example/a', pageTitle: 'Tides' })];
  await screen.redraw(<ShareInProvider>{null}</ShareInProvider>);
  const { getByRole, getByText } = screen;
  // The place of the last thing, if there was one.
  await getByText(/^(Everyday|Trips)$/).click();
  await getByText('Trips').click();
  // Only now, after Trips was chosen with success. Saving then has to name the default notebook,
  // where the page really goes, instead of the one that was picked.
  isGone = true;
  await getByRole('button', { name: 'Tap Save' }).click();
  await expect.element(getByText('In “Everyday”')).toBeVisible();
});

test('what the app has seen while somebody was signed in is for nobody else', async () => {
  account();
  const { device } = await show(null);
  device.arrivals.shared = [thing({ text: 'My lab results' })];
  const idsFor = async (owner: number) => (await waitingThings(owner)).map(({ id }) => id);
  // The order matters: asking for owner 1 first ties the thing to that owner. Owner 2 then gets
  // nothing, and having asked for 2 takes nothing away from 1.
  expect(await idsFor(1)).toEqual(['1-a']);
  expect(await idsFor(2)).toEqual([]);
  expect(await idsFor(1)).toEqual(['1-a']);
});

// Each row gives the answer for the page, the expected fields of the note and a pattern for its
// text. A page that could be read makes a “web.clip”. One that fails leaves a
// “mobile.share.extension” note with just the link. Without a title in the answer the site's name
// is the label. In plain text, tags are escaped and line ends kept.
test.each([
  [
    'a page comes with its words, and under its own name',
    () => ({
      address: 'https://sea.example/a',
      text: `<title>Tides</title><p>${'Low at noon. '.repeat(60)}</p>`,
    }),
    { label: 'Tides', source: 'web.clip', sourceUrl: 'https://sea.example/a' },
    /Low at noon/,
  ],
  [
    'a text without markup keeps its lines',
    () => ({ address: 'https://sea.example/a', type: 'text/plain; charset=utf-8', text: 'Low\r\n<b>High\n' }),
    { label: 'sea.example', source: 'web.clip' },
    /Low(<\/div><div>|<br\/>)&lt;b&gt;High/,
  ],
  [
    'one that can’t be had leaves its address',
    () => {
      throw new Error('Gone');
    },
    { label: 'sea.example', source: 'mobile.share.extension' },
    /href="https:\/\/sea\.example\/a"/,
  ],
])('%s, after a time without a network', async (_name, WebPage, note, words) => {
  const { made, texts, additions } = account({ WebPage });
  const screen = await show(null);
  // Set before the provider is drawn, so the clip can only be stored and has to wait.
  screen.device.setReachable(false);
  screen.device.arrivals.shared = [thing({ text: 'https://sea.example/a' })];
  await screen.redraw(<ShareInProvider>{null}</ShareInProvider>);
  await screen.getByRole('button', { name: 'Tap Save' }).click();
  await screen.getByText(/Your clip will sync/).click();
  // Stored as an addition, while no note has been made yet.
  expect(additions.size).toBe(1);
  expect(made).toEqual([]);
  // With the first screen shown and the network back, the waiting clip is expected to go on
  // without anybody pressing something.
  isFirstScreenShown.set(true);
  screen.device.setReachable(true);
  await expect.poll(() => made).toMatchObject([note]);
  expect(texts.join()).toMatch(words);
  // Once its note is made the addition has to be gone, or it would be worked on again.
  expect(additions.size).toBe(0);
});

test('all that was shared stands above its page, and its address stays when the site leads on to another', async () => {
  // The address that was shared, and the one the site answers with instead.
  const [asked, led] = ['https://docs.example/d/4711', 'https://docs.example/sign-in'];
  const { made, texts } = account({
    WebPage: () => ({ address: led, text: `<p>${'Please sign in. '.repeat(40)}<a href="help">Help</a></p>` }),
  });
  const screen = await show(null);
  isFirstScreenShown.set(true);
  screen.device.arrivals.shared = [thing({ title: 'Packing', text: `Passport\nTickets\n${asked}` })];
  await screen.redraw(<ShareInProvider>{null}</ShareInProvider>);
  await screen.getByRole('button', { name: 'Tap Save' }).click();
  // The note must keep the shared address as its source, not that of the sign-in page.
  await expect.poll(() => made).toMatchObject([{ label: 'Packing', sourceUrl: asked }]);
  // The shared lines and the address come first, then the page. Its link “help” shows which
  // address relative links start from: seen from /sign-in it becomes docs.example/help, while seen
  // from /d/4711 it would be docs.example/d/help.
  await expect
    .poll(() => texts.join())
    .toMatch(/Passport<.*Tickets<.*4711<.*Please sign in.*docs\.example\/help/);
});

test('an article whose pictures are cut off by the end of the network waits for it, and comes with them', async () => {
  const screen = await show(null);
  const { device } = screen;
  await device.host.files.write('bed.png', 'bed');
  const { made } = account({
    WebPage: ({ address }) => ({ address, text: `<p>${'Low at noon. '.repeat(60)}</p><img src="/bed.png">` }),
    WebFile() {
      // The first call finds asked at 0, which counts as false, raises it to 1 and goes on to cut
      // the network. The next one finds 1 and returns the picture, with asked then at 2. A call
      // without a network isn't counted, since the first condition already fails.
      if (device.host.network.isInternetReachable !== false && asked++)
        return { path: 'bed.png', mime: 'image/png' };
      device.setReachable(false);
      throw new Error('No way to the service');
    },
  });
  // Declared after the function that uses it, which works because that function only runs once the
  // provider is drawn.
  let asked = 0;
  isFirstScreenShown.set(true);
  device.arrivals.shared = [thing({ title: 'Tides', text: 'https://sea.example/a' })];
  await screen.redraw(<ShareInProvider>{null}</ShareInProvider>);
  await screen.getByRole('button', { name: 'Tap Save' }).click();
  await expect.poll(() => asked).toBe(1);
  // Gives a note without its picture the time to appear, so that the empty list below means
  // something.
  await wait(300);
  expect(made).toEqual([]);
  device.setReachable(true);
  await expect.poll(() => made).toMatchObject([{ label: 'Tides' }]);
  // One failed and one successful request, so the picture isn't fetched more often than needed.
  expect(asked).toBe(2);
});

test('a page is read once, though one of its pictures takes so long that there seems to be no network', async () => {
  const screen = await show(null);
  const { device } = screen;
  let asked = 0;
  const { made } = account({
    WebPage({ address }) {
      // Counts how often the page itself is read, not its pictures.
      asked++;
      return { address, text: `<p>${'Low at noon. '.repeat(60)}</p><img src="/bed.png">` };
    },
    async WebFile() {
      // The network seems gone while the picture is pending, but is back when the request fails.
      // The failure is then the site's, and must not start the whole page over.
      device.setReachable(false);
      await wait(300);
      device.setReachable(true);
      throw new Error('The site doesn’t answer');
    },
  });
  isFirstScreenShown.set(true);
  device.arrivals.shared = [thing({ title: 'Tides', text: 'https://sea.example/a' })];
  await screen.redraw(<ShareInProvider>{null}</ShareInProvider>);
  await screen.getByRole('button', { name: 'Tap Save' }).click();
  await expect.poll(() => made).toMatchObject([{ label: 'Tides' }]);
  expect(asked).toBe(1);
});

test('a page comes without the pictures that don’t arrive', async () => {
  // The real function is taken out before the spy replaces it. The replacement calls it, and would
  // otherwise call itself without end.
  const { setTimeout } = window;
  // Nobody waits half a minute here.
  vi.spyOn(window, 'setTimeout').mockImplementation(((work: () => void, ms = 0) =>
    setTimeout(work, ms === 30_000 ? 500 : ms)) as typeof setTimeout);
  // Runs even if an expectation fails, so that the shortened wait doesn't reach later tests.
  onTestFinished(() => void vi.restoreAllMocks());
  const line = '<p>The ferry leaves at noon, and comes back at six.</p>';
  const clips: string[] = [];
  const asked: string[] = [];
  // Used for success and failure alike, so the text checks at the end have to tell whether the
  // page really came.
  const take = ({ noteContent }: { noteContent: string }) => void clips.push(noteContent);
  testDataLayer({
    WebPage: ({ address }) => ({
      address,
      text: line.repeat(9) + [...'abcdef'].map((name) => `<img src="/${name}.png">`).join(''),
    }),
  });
  // Hides the outer file within this test. It is the one picture that arrives.
  const file = { path: 'a', mime: 'image/png', filename: 'a.png', placeholder: 'a' };
  const { device, redraw } = await show(null);
  await device.host.files.write(file.path, 'a');
  await redraw(
    <SnarferView
      src="https://sea.example/"
      type="url"
      title=""
      clipSuccess={take}
      clipError={take}
      cors={({ url }) => {
        // The last five characters are the file name, as in “a.png”.
        asked.push(url.slice(-5));
        // Only the first picture is answered, the others stay pending for good. With two requests
        // at a time, a and b start, the end of a lets c start, and b and c then hold both places.
        // So d, e and f are never asked for.
        return url.endsWith('a.png') ? Promise.resolve(file) : new Promise(() => {});
      }}
    />,
  );
  // The clip has to come although two requests never end. The limit leaves ample time for the wait
  // that was shortened to 500 milliseconds.
  await expect.poll(() => clips, { timeout: 8000 }).toHaveLength(1);
  // More at once would leave notes no way to the service.
  expect(asked).toEqual(['a.png', 'b.png', 'c.png']);
  expect(clips[0]).toMatch(/leaves at noon/);
  // The picture that came is in the note, and the missing ones leave no empty element behind.
  expect(clips[0]?.match(/<qd-media[^>]*>/g)).toEqual(['<qd-media hash="a" type="image/png"/>']);
});

test('a title outlives the app, and a notebook and a tag that aren’t there yet are made on the way', async () => {
  const { made } = account({
    // The id is made from the name, so that the finished note shows which notebook it went to.
    notebookCreate: ({ notebookName }) => ({ result: `new ${notebookName}` }),
    // One that is for no note would be shown to all colleagues.
    tagCreate: ({ tagName, isForNote }) => ({ result: isForNote ? `new ${tagName}` : null }),
  });
  const screen = await show(null);
  const { getByRole, getByText } = screen;
  screen.device.arrivals.shared = [thing({ text: 'Low tide' })];
  await screen.redraw(<ShareInProvider>{null}</ShareInProvider>);
  await getByRole('textbox').fill('Tides of May');
  // The new key drops all state of the first provider, so the typed title can only come back if it
  // was stored.
  await screen.redraw(<ShareInProvider key="next start">{null}</ShareInProvider>);
  await expect.element(getByRole('textbox')).toHaveValue('Tides of May');
  await getByText(/^(Everyday|Trips)$/).click();
  await getByRole('textbox').fill('Ferries');
  await getByText('Create “Ferries”').click();
  // The tags of an earlier test may have been kept as the last choice, and the button then reads
  // “sea” instead of “Add Tags”.
  await getByRole('button', { name: /Add Tags|sea/ }).click();
  // A comma isn't allowed in the name of a tag, and the user is told so instead of getting two
  // tags.
  await getByRole('textbox').fill('may, june');
  await expect.element(getByRole('alert')).toHaveTextContent(/comma/);
  await getByRole('textbox').fill('may');
  await getByText('Create “may”').click();
  await getByRole('button', { name: 'Back' }).click();
  await getByRole('button', { name: 'Tap Save' }).click();
  // arrayContaining leaves room for a tag that was kept from an earlier test.
  await expect
    .poll(() => made)
    .toMatchObject([
      { label: 'Tides of May', container: 'new Ferries', tags: expect.arrayContaining(['new may']) },
    ]);
});

test('what a note has no room for is told before it is saved', async () => {
  const accountLimits = { Limits: { resourceSizeMax: 20, noteSizeMax: 25 } };
  account({ me: () => ({ defaultNotebook: { id: 'home', label: 'Everyday' }, accountLimits }) });
  const { device, redraw, getByRole, getByText } = await show(null);
  // The limits are 20 for a file and 25 for a note. The file of 30 is too large by itself, 8 and 9
  // make 17 and fit, and another 9 would make 26. That leaves 2 of 4.
  const files = [8, 30, 9, 9].map((size) => ({ ...file, size }));
  // The first thing has only the file of 30. The second, with all four, is the newer and is asked
  // for first.
  device.arrivals.shared = [thing({ files: files.slice(1, 2) }), thing({ id: '2-b', files })];
  await redraw(<ShareInProvider>{null}</ShareInProvider>);
  await expect.element(getByText('Only 2 of 4 files fit into one note.')).toBeVisible();
  await getByRole('button', { name: 'Tap Cancel' }).click();
  // With no file left that fits, there is nothing to save, so the button is off.
  await expect.element(getByText('This file is too large for a note.')).toBeVisible();
  await expect.element(getByRole('button', { name: 'Tap Save' })).toBeDisabled();
});

test('notes that were exported come back when their file is shared, into the notebook that is chosen', async () => {
  const { made } = account({
    // Exported notes come in through noteImport instead of noteCreate, but are collected in the
    // same list.
    noteImport: (vars) => ({ noteID: String(made.push(vars)), attachmentHashes: [] }),
  });
  const { device, redraw, getByRole, getByText } = await show(null);
  const exported = { ...file, path: 'shared/a', name: 'Ferries.qdex' };
  // The title inside differs from the file's name, so the expectation shows that the note is
  // called what the export says.
  const words = '<qd-export><note><title>Ferries in May</title></note></qd-export>';
  await device.host.files.write(exported.path, words);
  device.arrivals.shared = [thing({ files: [exported] })];
  await redraw(<ShareInProvider>{null}</ShareInProvider>);
  await getByText(/^(Everyday|Trips)$/).click();
  await getByText('Trips').click();
  await getByRole('button', { name: 'Tap Save' }).click();
  await expect.poll(() => made).toMatchObject([{ label: 'Ferries in May', container: 'n' }]);
  // The file is taken off the list of shared things once its notes are in.
  expect(device.arrivals.shared).toEqual([]);
});

// A title that is just the file's name changes nothing. Another title replaces that of a single
// note. With two notes both keep their own, as one title can't name them apart.
test.each([
  { notes: ['Ferries in May'], title: 'Ferries.qdex', expected: ['Ferries in May'] },
  { notes: ['Ferries in May'], title: 'Crossings', expected: ['Crossings'] },
  { notes: ['Ferries', 'Tides'], title: 'Crossings', expected: ['Ferries', 'Tides'] },
])(
  'exported notes $notes that are shared as $title get the chosen tags, and are called $expected',
  async ({ notes, title, expected }) => {
    const { made } = account({
      noteImport: (vars) => ({ noteID: String(made.push(vars)), attachmentHashes: [] }),
    });
    const { device } = await show(null);
    const exported = { ...file, path: 'shared/a', name: 'Ferries.qdex' };
    const written = notes.map((name) => `<note><title>${name}</title></note>`).join('');
    await device.host.files.write(exported.path, `<qd-export>${written}</qd-export>`);
    // Called without the provider, as the choice is given here and no screen is needed.
    await saveShared(thing({ files: [exported] }), { title, container: 'n', tags: ['t'] }, 1);
    await expect
      .poll(() => made)
      .toMatchObject(expected.map((label) => ({ label, container: 'n', tags: ['t'] })));
  },
);

test('somebody who is signed out hears that it waits, and it does', async () => {
  const screen = await show(null);
  screen.device.arrivals.shared = [thing({ text: 'Low tide' })];
  // Tells the app that it was opened by this very thing, which is what the notice speaks about.
  screen.device.arrivals.opened = '1-a';
  await screen.redraw(<SignedOutNotice />);
  await screen.getByText('Session Required.').click();
  await expect.element(screen.getByText('Session Required.')).not.toBeInTheDocument();
  // Closing the notice must not take the thing away, so that it is still there after signing in.
  expect(screen.device.arrivals.shared).toHaveLength(1);
});
