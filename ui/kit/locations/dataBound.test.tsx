/*
 * Runs the location rows, labels, name field, profile banner and pictures in a real browser
 * against made-up data. `testDataLayer` takes the answers by field name, and `show` mounts the
 * element and returns `redraw` to change it in place. The picture tests also replace the host's
 * resource cache, to decide when a fetch ends and to see what is given back. Many checks that
 * something is absent come after a wait for something else to appear, because the data arrives
 * later than the first drawing.
 */
import { useState } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { hugePicture } from '../../../host/fake/photo';
import { FileRefusal } from '../../../host/types';
import { testDataLayer } from '../../data/testDataLayer';
import { i18n } from '../../i18n/I18N';
import { loadTranslations } from '../../i18n/translations';
import {
  CachedImage,
  ExpandableNotebookRow,
  ExpandableSpaceRow,
  ExpandableStackRow,
  ExpandCollapseArrow,
  forgetKeptImages,
  LocationList,
  NodeLabel,
  NodeLabelTextInput,
  ProfileBanner,
  ProfileImage,
  SyncProgressContext,
  SyncStateContext,
  HalcyonText as Text,
  uploadPercentage,
} from '..';
import { show } from '../testScreen';

// Tests that need answers set up their own layer over this one. `void` drops the result, since
// Vitest would call a returned function as a cleanup.
beforeEach(() => void testDataLayer({}));
/**
 * Without `exact`, "Note 3" would also find "Note 30", and "Pinned" would find "Currently pinned".
 */
const text = (value: string) => page.getByText(value, { exact: true });

test('a stack opens to its notebooks with notes, which open to notes to choose', async () => {
  testDataLayer({
    Stack: () => [
      { id: 'full', label: 'Full', childrenCount: 1 },
      { id: 'empty', label: 'Empty', childrenCount: 0 },
    ],
    NotesInParent: ({ notebookId }) => [
      { id: `note in ${notebookId}`, label: 'Mine' },
      { id: 'theirs', label: 'Theirs' },
    ],
    // Only "Theirs" is view-only, so its row becomes disabled under `disableViewOnlyNotes`.
    Note: ({ id }) => ({ CommandPolicy: { canEditContent: id !== 'theirs' } }),
  });
  const choose = vi.fn();
  await show(
    <ExpandableStackRow id="s" label="Stack" canExpand disableViewOnlyNotes onSelectNote={choose} />,
  );
  expect(text('Full').query()).toBeNull();
  await text('Stack').click();
  await text('Full').click();
  // Its `childrenCount` is 0, so `locationRows` leaves it out although the stack is open.
  expect(text('Empty').query()).toBeNull();
  // `force` skips the wait for an enabled element, which would never end on this row.
  await text('Theirs').click({ force: true });
  await text('Mine').click();
  // The whole list of calls is compared, so this also proves that the press on "Theirs" chose
  // nothing. The third argument is the notebook that the note was found in.
  expect(choose.mock.calls).toEqual([['note in full', 'Mine', 'full']]);
  // The indent is padding on the row, so the measure is taken from the nearest element with a role
  // and not from the text.
  const left = (label: string) => {
    const row = text(label).element().closest('[role=radio], [role=button]')!;
    return Number.parseInt(getComputedStyle(row).paddingLeft, 10);
  };
  // The notebook has level 1 and its note level 2: 2 * 16 + 16 = 48, and 16 more as extra padding
  // make 64.
  expect([left('Stack'), left('Full'), left('Mine')]).toEqual([16, 32, 64]);
});

test('a space also offers its own notes by name, and marks the pinned one', async () => {
  testDataLayer({
    NotebooksInWorkspace: () => [],
    NotesInWorkspace: () => [
      { id: 'pinned', label: 'Pinned' },
      { id: 'other', label: 'Other' },
    ],
  });
  const choose = vi.fn();
  await show(
    <ExpandableSpaceRow
      id="w"
      label="Space"
      isExpanded
      canExpand
      pinnedNoteId="pinned"
      onSelectNote={choose}
    />,
  );
  await expect.element(text('Currently pinned')).toBeVisible();
  // The answer has "Pinned" first, but the rows are in order of name.
  expect(page.getByRole('radio').elements()[0]!.textContent).toBe('Other');
  await text('Other').click();
  // A note that lies directly in the space comes without a notebook id.
  expect(choose.mock.calls).toEqual([['other', 'Other']]);
});

test('however many notes are open, only those near the screen exist and ask for their permission', async () => {
  // A set, because a row that is mounted again may ask again for the same note.
  const asked = new Set<unknown>();
  testDataLayer({
    NotesInParent: () => Array.from({ length: 10_000 }, (_, id) => ({ id: `n${id}`, label: `Note ${id}` })),
    Note: ({ id }) => {
      asked.add(id);
      return { CommandPolicy: { canEditContent: true } };
    },
  });
  const choose = vi.fn();
  const list = (isExpanded: boolean) => (
    <LocationList
      testID="tree"
      locations={[
        { type: 'Notebook', id: 'big', label: 'Big', canExpand: true, isExpanded },
        { type: 'Notebook', id: 'last', label: 'Last', canExpand: true },
      ]}
      disableViewOnlyNotes
      onSelectNote={choose}
    />
  );
  const { redraw } = await show(list(true));
  // The notes must be there before the scrolling below, or the end of the list would be right
  // behind the two notebooks.
  await expect.element(text('Note 3')).toBeVisible();
  // What its owner says later closes nothing.
  await redraw(list(false));
  const scroller = page.getByTestId('tree').element();
  scroller.scrollTop = scroller.scrollHeight;
  // The second notebook comes after all 10,000 notes, so seeing it proves that the list was
  // scrolled to its end.
  await expect.element(text('Last')).toBeInViewport();
  await text('Note 9999').click();
  // The last note still carries its id, name and notebook, though its row was mounted only after
  // the scrolling.
  expect(choose.mock.calls).toEqual([['n9999', 'Note 9999', 'big']]);
  // Fewer than 80 rows for 10,000 notes; 50 is the height of a row at normal type size.
  expect(document.querySelectorAll('[role=radio]').length).toBeLessThan((5 * 800) / 50);
  // Twice the bound for the rows, since the notes at the start and those at the end have both
  // asked by now.
  expect(asked.size).toBeLessThan(2 * 5 * (800 / 50));
});

test('a place that comes back to the list starts as its owner says', async () => {
  testDataLayer({
    NotesInParent: ({ notebookId }) => [{ id: `in ${notebookId}`, label: `Note of ${notebookId}` }],
  });
  // Every place is listed with `isExpanded`, so one that is closed later can only have been closed
  // by a press.
  const places = (...ids: string[]) => (
    <LocationList
      locations={ids.map((id) => ({ type: 'Notebook', id, label: id, canExpand: true, isExpanded: true }))}
      onSelectNote={() => {}}
    />
  );
  const { redraw } = await show(places('a', 'b'));
  await text('a').click();
  await expect.poll(() => text('Note of a').query()).toBeNull();
  // A change of order alone must not open "a" again: what the user did belongs to the place, not
  // to its position.
  await redraw(places('b', 'a'));
  await expect.element(text('Note of b')).toBeVisible();
  expect(text('Note of a').query()).toBeNull();
  // Once "a" has left the list, its closed state is forgotten, and on its return `isExpanded`
  // counts again.
  await redraw(places('b'));
  await redraw(places('b', 'a'));
  await expect.element(text('Note of a')).toBeVisible();
});

test('a row that cannot open shows nothing', async () => {
  // There is a note to find, so the row stays empty only because `canExpand` is missing.
  testDataLayer({ NotesInParent: () => [{ id: 'a', label: 'Hidden' }] });
  await show(<ExpandableNotebookRow id="n" label="Notebook" onSelectNote={() => {}} />);
  await text('Notebook').click();
  expect(text('Hidden').query()).toBeNull();
});

/**
 * The arrow draws the state it is given and doesn't keep it, so the test needs an owner that flips
 * it.
 */
function Section() {
  const [isExpanded, setIsExpanded] = useState(false);
  return <ExpandCollapseArrow isExpanded={isExpanded} onPress={() => setIsExpanded(!isExpanded)} />;
}
test('the arrow of a section says what it does', async () => {
  await show(<Section />);
  await page.getByRole('button', { name: 'Expand' }).click();
  await expect.element(page.getByRole('button', { name: 'Collapse' })).toBeVisible();
});

test('the arrow of a section says it in the language of the app', async () => {
  await loadTranslations('de');
  // Registered before the language changes, so that English comes back for the later tests even if
  // this one fails.
  onTestFinished(() => i18n.setPreferredLocales(['en']));
  i18n.setPreferredLocales(['de']);
  await show(<ExpandCollapseArrow isExpanded={false} label="Rezepte" />);
  await expect.element(page.getByRole('button', { name: 'Aufklappen, Rezepte' })).toBeVisible();
});

test('a label follows any node, and what is missing or fails shows nothing', async () => {
  testDataLayer({
    Notebook: () => 'Ideas',
    Stack: () => 'Travel',
    // A node that isn't found answers with nothing, while the note below answers with an error;
    // neither may leave a heading.
    Tag: () => undefined,
    Note: () => new Error('no'),
  });
  await show(
    ['Notebook', 'Stack', 'Tag', 'Note', ''].map((type) => (
      <NodeLabel key={type} node={{ id: `${type}:Travel`, type }} />
    )),
  );
  await expect.element(page.getByRole('heading', { name: 'Viewing notebook Ideas' })).toBeVisible();
  await expect.element(page.getByRole('heading', { name: 'Viewing notebook stack, Travel' })).toBeVisible();
  // Counted after both expected headings have appeared, so that the others have had their chance
  // to draw one.
  expect(page.getByRole('heading').elements()).toHaveLength(2);
});

test('a name field keeps its limit and submits only when it may', async () => {
  const change = vi.fn();
  const submit = vi.fn();
  // The same field with another name or flag: `redraw` changes its props and doesn't mount a new
  // one.
  const field = (name: string, disableOnSubmit: boolean) => (
    <NodeLabelTextInput
      nameTextInput={name}
      textInputLimit={5}
      multiline={false}
      onNameChanged={change}
      onSubmit={submit}
      disableOnSubmit={disableOnSubmit}
    />
  );
  const { redraw } = await show(field('name', true));
  const input = page.getByRole('textbox');
  // The limit reaches the element itself, so the browser holds back further typing.
  expect(input.element().getAttribute('maxlength')).toBe('5');
  // The event must bubble, because React listens at the root and not on the input.
  const enter = () =>
    input.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  enter();
  await redraw(field('', false));
  enter();
  expect(submit).not.toHaveBeenCalled();
  await redraw(field('name', false));
  enter();
  // Called once in total, so the earlier two presses of Enter haven't been made up for later.
  expect(submit).toHaveBeenCalledOnce();
  await input.fill('abc');
  expect(change).toHaveBeenCalledWith('abc');
});

/**
 * Months count from 0, so this is 5 March 2019, far enough from either end of the month that no
 * time zone changes "Mar 2019".
 */
const me = {
  email: 'ada@example.org',
  name: '',
  photoUrl: null,
  created: new Date(2019, 2, 5).getTime(),
  businessName: '',
};
test('the banner shows who is signed in, and a ring only while the download is limited', async () => {
  testDataLayer({ me: () => me });
  // The progress is the same in both drawings, so only `shouldShowLimitedSyncUI` can bring the
  // ring.
  const progress = {
    backgroundSyncPercent: 40,
    adaptiveDownsyncType: '',
    syncProgressType: '',
    loading: false,
  };
  const banner = (isLimited: boolean) => (
    <SyncProgressContext.Provider value={progress}>
      <SyncStateContext.Provider value={{ shouldShowLimitedSyncUI: isLimited, syncProgressType: 'None' }}>
        <ProfileBanner circleSize={30} />
      </SyncStateContext.Provider>
    </SyncProgressContext.Provider>
  );
  const { redraw } = await show(banner(false));
  await expect.element(text('ada@example.org')).toBeVisible();
  await expect.element(text('with Quilldex since Mar 2019')).toBeVisible();
  const rings = () => document.querySelectorAll('circle[stroke-dasharray="0 4.2"]');
  expect(rings()).toHaveLength(0);
  await redraw(banner(true));
  await expect.poll(() => rings().length).toBe(1);
  // Rounded to whole pixels, so that fractions from the layout don't count as a shift.
  const centre = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return [left + width / 2, top + height / 2].map(Math.round);
  };
  expect(centre(rings()[0]!)).toEqual(centre(page.getByRole('img', { name: 'Profile Picture' }).element()));
});

// Percentages are rounded down, 19.99 to 19, and may pass 100. The case of 29 guards against
// floating point: 29 / 100 * 100 is slightly below 29 and would be cut to 28. A limit of 0 or a
// missing number gives 0.
test.each([
  [1999, 10_000, 19],
  [10_000, 10_000, 100],
  [15_000, 10_000, 150],
  [29, 100, 29],
  [5, 0, 0],
  [undefined, 10, 0],
  [5, undefined, 0],
])('%s uploaded of %s is %s percent', (amount, limit, expected) => {
  expect(uploadPercentage(amount, limit)).toBe(expected);
});

/** The smallest picture that carries a name. */
const svg = (name: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1" id="${name}"/>`)}`;

test('a picture whose address changes quickly shows only the last, and gives the others back', async () => {
  // Holds the end of each fetch by address, so that the test can settle them in any order it
  // likes.
  const waiting = new Map<string, () => void>();
  const released: string[] = [];
  const { device, redraw } = await show(<ProfileImage circleSize={24} />);
  expect(page.getByRole('img', { name: 'Profile Picture' }).element().getBoundingClientRect().width).toBe(24);
  Object.assign(device.host.resourceCache, {
    getCachedResourceForUrl: (url: string) =>
      new Promise((resolve, reject) => {
        waiting.set(url, () =>
          url === 'broken'
            ? reject(new Error(url))
            : resolve({ uri: svg(url), release: () => released.push(url) }),
        );
      }),
  });
  const image = () => document.querySelector('img')?.getAttribute('src');
  // Three addresses in a row, none of them answered yet, so no picture may be there afterwards.
  for (const url of ['a', 'b', 'c'])
    await redraw(<CachedImage source={url} style={{ width: 20, height: 20 }} />);
  expect(image()).toBeUndefined();
  waiting.get('c')?.();
  await expect.poll(image).toBe(svg('c'));
  // This answer comes after the source has moved on, so the copy has to be released without being
  // shown.
  waiting.get('a')?.();
  await redraw(<CachedImage source="broken" style={{ width: 20, height: 20 }} />);
  waiting.get('broken')?.();
  await expect.poll(() => released).toEqual(['a']);
  // A failed fetch leaves the last good picture standing, and its copy isn't released while it is
  // on the screen.
  expect(image()).toBe(svg('c'));
  await redraw(null);
  // Unmounting gives back the copy that was shown. "b" never got an answer, so there is nothing to
  // release for it.
  expect(released).toEqual(['a', 'c']);
});

test('a portrait is kept for the next time, but not for the next account', async () => {
  const { device, redraw } = await show(null);
  let fetched = 0;
  const released: number[] = [];
  Object.assign(device.host.resourceCache, {
    async getCachedResourceForUrl() {
      // Each fetch gets its own number, so the address of the picture tells which fetch it came
      // from.
      const copy = ++fetched;
      return { uri: svg(String(copy)), release: () => released.push(copy) };
    },
  });
  const look = async () => {
    // Unmounts the portrait first, so that each look starts with a new component and can't just
    // keep its old state.
    await redraw(null);
    await redraw(<ProfileImage source="me" />);
    await expect.poll(() => document.querySelector('img')).toBeTruthy();
    return document.querySelector('img')!.getAttribute('src');
  };
  expect([await look(), await look()]).toEqual([svg('1'), svg('1')]);
  // Stands for the change of account: the next look has to fetch again and gets copy 2.
  forgetKeptImages();
  expect(await look()).toBe(svg('2'));
  // Copy 1 is given back exactly once, and copy 2 is still in use.
  expect(released).toEqual([1]);
});

// Each case has a name, what the cache answers, and how many errors are to be logged. Only the
// unexpected failure is logged, but `onError` and the default picture follow in all of them.
test.each([
  ['a failure is reported', () => Promise.reject(new Error('offline')), 1],
  ['a file without a picture is nothing unusual', () => Promise.reject(new FileRefusal(404)), 0],
  ['nor is one that the browser can’t draw', async () => ({ uri: 'data:image/heic,', release() {} }), 0],
  ['nor one that takes more memory than a phone has', async () => ({ uri: hugePicture, release() {} }), 0],
])('where a picture is missing, %s', async (_, answer, reports) => {
  const { device, redraw } = await show(null);
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const fetched = vi.fn(answer);
  const onError = vi.fn();
  Object.assign(device.host.resourceCache, { getCachedResourceForUrl: fetched });
  await redraw(<CachedImage source="picture" defaultSource={<Text>{'Default'}</Text>} onError={onError} />);
  // The failure arrives later than the drawing, so the counts below are read only after it was
  // passed on.
  await expect.poll(() => onError.mock.calls.length).toBe(1);
  await expect.element(text('Default')).toBeVisible();
  // A single fetch also means that a failure isn't tried again.
  expect([fetched.mock.calls.length, report.mock.calls.length]).toEqual([1, reports]);
  report.mockRestore();
});
