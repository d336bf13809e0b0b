/*
 * Checks how notes become rows of a list: their title, date, text, picture, tags, reminders and
 * tasks, and around them swipes, heights, paging and sorting. Most cases hand plain values to a
 * function and compare what it returns; the naming of notes by their files runs a query against a
 * test data layer. One complete note is the base of the row cases, which override only the fields
 * they are about, so a change to it reaches many expectations.
 */
import { expect, test } from 'vitest';
import { nameByText } from '../../qdml';
import {
  HANDWRITING_KEY,
  type NotePage,
  type NoteRow,
  type ReminderListResult,
  SCAN_KEY,
} from '../data/documents';
import { listedNameQuery } from '../data/noteNames';
import { testDataLayer } from '../data/testDataLayer';
import { noteRowSmallHeight, scaledHeight } from './heights';
import { arrangeReminders } from './listQuery';
import { presentationOf } from './presentation';
import { noteListRowSwipeOptions, rowDateTypeOf, NoteListSwipeOption as Swipe } from './rowOptions';
import { fitTags } from './tagLine';
import { isLoaded, mergePages, nextStep } from './usePaginatedNoteListSubscription';

/**
 * The dates lie a year apart, so the date on a row tells which of them was picked. The note has no
 * deletion date.
 */
const note: NoteRow = {
  isUntitled: false,
  label: 'Title',
  snippet: 'Words',
  thumbnailUrl: 'picture',
  created: new Date(2020, 0, 1).getTime(),
  updated: new Date(2021, 0, 1).getTime(),
  deleted: null,
  inTrash: false,
  shareCount: 1,
  shortcut: null,
  Attributes: {
    Reminder: { reminderTime: null, reminderOrder: null, reminderDoneTime: null },
    Share: { shareDate: null },
  },
  tags: [{ label: 'red' }],
};
/**
 * Spreads at each level, because replacing Attributes as a whole would drop Share and the reminder
 * fields that a case doesn't name.
 */
const withReminder = (Reminder: Partial<NoteRow['Attributes']['Reminder']>): NoteRow => ({
  ...note,
  Attributes: {
    ...note.Attributes,
    Reminder: { ...note.Attributes.Reminder, ...Reminder },
  },
});
/**
 * Passed as the third argument it shows everything; with 0 in its place the same note loses its
 * text, picture and tags.
 */
const all = 7;

test('a row shows what the user wants to see of a note', () => {
  // No row has been loaded here, so title and date come from the first argument, and the rest is
  // null or empty.
  expect(presentationOf({ label: 'Known', updated: note.updated }, undefined, all, 1)).toMatchObject({
    title: 'Known',
    date: 'Jan 1, 2021',
    resourceURL: null,
    tags: [],
  });
  // The last argument is a row date type: 0 asks for the creation, hence 2020. A shareCount of 1
  // doesn't yet make the note shared.
  const row = presentationOf({}, note, all, 0);
  expect(row).toMatchObject({
    date: 'Jan 1, 2020',
    snippetContent: 'Words',
    resourceURL: 'picture',
    isShared: false,
  });
  // Type 2 asks for the deletion, but `deleted` is null, so the last change in 2021 is shown
  // instead.
  expect(presentationOf({}, note, 0, 2)).toMatchObject({
    date: 'Jan 1, 2021',
    imageOrTextEnabled: false,
    snippetContent: null,
    resourceURL: null,
    tags: [],
  });
});
// A ' · ' ends the title and is itself dropped. Without one, the twenty words are split after the
// sixth, and the other fourteen open the text, so nothing is lost or shown twice. Each 🌧 is a
// surrogate pair, which the 今 in front shifts by one unit; 15 in the title and 16 below make up
// the 31, so none was split.
test.each([
  ['Call Ann · 2 pm', { title: 'Call Ann', snippetContent: '2 pm' }],
  ['Only this', { title: 'Only this', snippetContent: null }],
  [
    `${'word '.repeat(20)}end`,
    { title: `${'word '.repeat(5)}word\u00a0…`, snippetContent: `${'word '.repeat(14)}end` },
  ],
  [`今${'🌧'.repeat(31)}`, { title: `今${'🌧'.repeat(15)}\u00a0…`, snippetContent: '🌧'.repeat(16) }],
  ['', { title: 'Untitled', snippetContent: null }],
])('an untitled note goes by its first line: %s', (snippet, shown) => {
  expect(presentationOf({}, { ...note, label: 'Untitled', isUntitled: true, snippet }, all, 1)).toMatchObject(
    shown,
  );
});
test('where no text stands below it, a name keeps what search, links and shortcuts need', () => {
  const untitled = { label: 'Untitled', isUntitled: true, snippet: `${'word '.repeat(20)}end` };
  const name = `${'word '.repeat(11)}word\u00a0…`;
  // With the text switched off, nothing below carries the name on, so the title runs to twelve
  // words instead of six.
  expect(presentationOf({}, { ...note, ...untitled }, 0, 1).title).toBe(name);
  // Has to give the very same string, or a note would go by one name in a row and by another
  // elsewhere.
  expect(nameByText('Untitled', true, untitled.snippet)).toBe(name);
});
test.each([
  [
    'the end',
    'Lisbon in May. Tram 28 early · Miradouro',
    '… Tram 28 early · Miradouro',
    ['Lisbon in May. Tram 28 early', 'Miradouro'],
  ],
  [
    'the beginning',
    `Tram ${'word '.repeat(20)}`,
    `Tram ${'word '.repeat(20)}`,
    [`Tram ${'word '.repeat(4)}word\u00a0…`, 'word '.repeat(15)],
  ],
])(
  'the passage that a search has found doesn’t repeat %s of the note’s name',
  (_, text, passage, expected) => {
    // The row's snippet is the passage found, while `named` keeps the note's own beginning. The
    // title comes from the latter, and what it already says is taken off the passage: in the
    // second case Tram and five words go to the title, which leaves 15 of the 20 words.
    const named = { label: 'Untitled', isUntitled: true, snippet: text };
    const { title, snippetContent } = presentationOf(
      {},
      { ...note, ...named, snippet: passage },
      all,
      1,
      ['tram'],
      named,
    );
    expect([title, snippetContent]).toEqual(expected);
  },
);
test('a text that the service has cut ends with a whole word', () => {
  // 31 × 5 + 5 makes 160 characters. The last word of so long a text may be a fragment, so 'alarm'
  // gives way to the ellipsis, while 'Short text' below stays as it is.
  const snippet = `${'word '.repeat(31)}alarm`;
  expect(presentationOf({}, { ...note, snippet }, all, 1).snippetContent).toMatch(/ word\u00a0…$/);
  // ' · 123' is as long as ' alarm', so the text keeps its 160 characters; the separator has to go
  // along with the fragment.
  const listed = snippet.replace(/ alarm$/, ' · 123');
  expect(presentationOf({}, { ...note, snippet: listed }, all, 1).snippetContent).toMatch(/ word\u00a0…$/);
  expect(presentationOf({}, { ...note, snippet: 'Short text' }, all, 1).snippetContent).toBe('Short text');
});
test('a reminder without a date has none, and a done one is not due', () => {
  const of = (Reminder: object) => presentationOf({}, withReminder(Reminder), all, 1);
  // A time of 0 counts as no date, and the reminder exists all the same.
  expect(of({ reminderTime: 0, reminderOrder: 5 })).toMatchObject({
    reminderTime: null,
    isReminderExist: true,
  });
  // Both lines use the present moment, so reminderDoneTime alone makes the difference.
  expect(of({ reminderTime: Date.now() }).isDueTodayReminder).toBe(true);
  expect(of({ reminderTime: Date.now(), reminderDoneTime: 1 }).isDueTodayReminder).toBe(false);
});

test('tasks are counted only where the feature is there', () => {
  const counts = (more: Partial<NoteRow>) => {
    const { tasksCompleted, tasksTotal, isDefaultTaskNote } = presentationOf(
      {},
      { ...note, ...more },
      all,
      1,
    );
    return [tasksCompleted, tasksTotal, isDefaultTaskNote];
  };
  // Counts that the note doesn't have become 0, not undefined.
  expect(counts({})).toEqual([0, 0, false]);
  expect(
    counts({
      tasksCompleted: { count: 2 },
      tasksTotal: { count: 5 },
      taskUserSettingsForDefaultNote: { id: 's' },
    }),
  ).toEqual([2, 5, true]);
});

test('sort orders without a date show the last change, in the trash the deletion', () => {
  // Option 1 sorts by creation, 0 by the last change and 3 by deletion. Options 2 and 4 have no
  // date and fall back to the last change, which is type 1.
  expect([0, 1, 2, 3, 4].map((option) => rowDateTypeOf(option, false))).toEqual([1, 0, 1, 2, 1]);
  // In the trash option 0 keeps its own date, and only option 2 turns to the deletion.
  expect([0, 2].map((option) => rowDateTypeOf(option, true))).toEqual([1, 2]);
});
test('a swipe offers what the user may do', () => {
  const may = { canEditLabel: true, canExpunge: true };
  const mayNot = { canEditLabel: false, canExpunge: false };
  expect(noteListRowSwipeOptions(false, may)).toBe(Swipe.Overflow | Swipe.MoveToTrash);
  expect(noteListRowSwipeOptions(false, mayNot)).toBe(Swipe.Overflow);
  // 4 is DeleteFromTrash alone: neither result contains the Overflow bit.
  expect([noteListRowSwipeOptions(true, may), noteListRowSwipeOptions(true, mayNot)]).toEqual([4, 0]);
});

test('as many tags as fit stand in full, then one cut, then a count', () => {
  // `count` holds the tags shown in full: two of them, one cut to 39 and one in the overflow make
  // up the four.
  expect(fitTags([40, 40, 40, 40], 150, 25)).toEqual({
    count: 2,
    cutTo: 39,
    overflow: 1,
    isMeasuring: false,
  });
  expect(fitTags([40, 40], 150, 25)).toMatchObject({ count: 2, overflow: 0 });
  // Nobody can read a sliver.
  expect(fitTags([40, 40, 40], 145, 25)).toEqual({ count: 2, overflow: 1, isMeasuring: false });
  // The last argument caps the tags at two, so the third is counted and not even shown cut.
  expect(fitTags([40, 40, 40], 150, 25, 2)).toEqual({ count: 2, overflow: 1, isMeasuring: false });
  // The first tag is wider than the whole room, yet it is kept and not counted as overflow.
  expect(fitTags([90, 40, 40], 40, 25)).toMatchObject({ count: 1, overflow: 2 });
  // An undefined width is a tag not measured yet.
  expect(fitTags([40, undefined, 40], 150, 25)).toMatchObject({ isMeasuring: true });
});

test('rows grow with the text and never shrink', () => {
  // The larger scale multiplies the 78 without rounding; 0.9 leaves it as it is.
  expect([1.3, 0.9].map((scale) => scaledHeight(noteRowSmallHeight(false), scale))).toEqual([78 * 1.3, 78]);
});

/**
 * Each ID is the note's place in the whole list, so a test can see where it ended up. page(500,
 * 500, 2200) has 500 notes before it and 1200 after.
 */
const page = (start: number, count: number, total: number): NotePage => ({
  list: Array.from({ length: count }, (_, i) => ({ id: `${start + i}`, label: '', updated: 0 })),
  numPriorItems: start,
  numRemainingItems: total - start - count,
  prevPageKey: null,
  nextPageKey: null,
  updateNumber: 0,
});
test('every note of a long list has its place, loaded or not', () => {
  // The pages cover places 500 to 1499; the 500 before and the 700 after are there but not loaded.
  const whole = mergePages(page(500, 500, 2200), page(1000, 500, 2200));
  expect(whole).toHaveLength(2200);
  expect(whole.findIndex(isLoaded)).toBe(500);
  expect(whole.findLastIndex(isLoaded)).toBe(1499);
  expect(whole[1234]!.id).toBe('1234');
});
test.each([
  [0, 499, undefined],
  [0, 500, 'forward'],
  [500, 351, undefined],
  [500, 350, 'back'],
])('from the page at %i with row %i on top: %s', (start, first, step) => {
  // Rows are counted over the whole list. From the page at 0, row 500 is the first beyond it; from
  // the page at 500, row 350 lies 150 before it. One row nearer, no step is due.
  expect(nextStep(page(start, 500, 5000), first)).toBe(step);
});

const photo = { mime: 'image/jpeg', applicationDataKeys: [] as string[], filename: '' };
const sketch = { mime: 'image/png', applicationDataKeys: [HANDWRITING_KEY] };
/**
 * Shares the photo's type, so the key has to set it apart.
 */
const scan = { mime: 'image/jpeg', applicationDataKeys: [SCAN_KEY] };
const nameless = { mime: 'application/pdf', applicationDataKeys: [], filename: '' };
const plan = { ...nameless, filename: 'Plan.pdf' };
// One sketch beside a photo makes an Image. A file name counts even if the first file has none,
// and a photo with a nameless PDF has no name in common.
test.each([
  ['Image', [photo, photo]],
  ['Image', [photo, sketch]],
  ['Sketch', [sketch]],
  ['Scan', [scan, scan]],
  ['Plan.pdf', [nameless, plan]],
  ['Untitled', [photo, nameless]],
  ['Untitled', []],
])('without words, a note is called %s after its files', async (name, attachments) => {
  testDataLayer({ Note: () => ({ label: 'Untitled', isUntitled: true, snippet: '', attachments }) });
  expect(await listedNameQuery.execute({ id: 'n' })).toBe(name);
});

test('reminders without a date come last when they are sorted by date', () => {
  const reminder = (id: string, reminderTime: number | null, reminderDoneTime: number | null = null) =>
    ({ id, Attributes: { Reminder: { reminderTime, reminderDoneTime } } }) as ReminderListResult;
  const list = [reminder('none', 0), reminder('done', 5, 6), reminder('old', 5), reminder('new', 50)];
  const ids = (field: 'reminderTime' | 'label', isUpcoming: boolean) =>
    arrangeReminders(list, [{ field, order: 'ASC' }], {
      isUpcoming,
      isCompleted: false,
      openedAt: 10,
    }).map(({ id }) => id);
  // An ascending sort by the bare numbers would put 'none' with its 0 first. 'done' is missing, as
  // completed reminders weren't asked for.
  expect(ids('reminderTime', true)).toEqual(['old', 'new', 'none']);
  // Leaves out 'new', since 50 lies after the opening at 10. These reminders carry no label, so
  // the others stay in their given order.
  expect(ids('label', false)).toEqual(['none', 'old']);
});
