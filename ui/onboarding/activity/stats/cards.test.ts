/*
 * Checks which cards statCards makes, their order and wording, and where their buttons lead. The
 * cases start from a loaded account with nothing in it and override just the fields they are
 * about. Cards are reduced to plain strings, without highlight tags and with an ellipsis for a
 * loading one, so a case is a comparison of two lists. The last test presses the buttons and reads
 * what the fake actions wrote down.
 */
import { expect, test } from 'vitest';
import { statCards } from './cards';
import type { Statistics } from './statistics';

const loading = { loading: true };
/**
 * A value that has arrived. known(undefined) means there is none, which statCards treats
 * differently from one still loading.
 */
const known = <T>(value: T) => ({ value, loading: false });
/**
 * Months count from zero in Date, so 2 is March, as in the expected text.
 */
const nothing: Statistics = {
  userCreatedDate: known(new Date(2019, 2, 4)),
  userAgeTotalDays: known(14),
  notesCount: known(0),
  oldestNote: known(undefined),
  tagCount: known(0),
  mostUsedTag: known(undefined),
  attachmentNotesCount: known(0),
  notebookCount: known(1),
};
/**
 * These two cards have no condition in statCards, so they frame the other expected texts.
 */
const empty = ['You joined Quilldex on March 4, 2019', 'You’ve created 1 notebook'];

/**
 * Filled by the actions and not reset between tests, so another test that presses buttons would
 * add to it.
 */
const opened: string[] = [];
const open =
  (place: string) =>
  (...of: string[]) => {
    // Arguments are joined in order, so 'tag t1 ideas' also proves that the id comes before the
    // label.
    opened.push([place, ...of].join(' '));
  };
const actions = {
  showNote: open('note'),
  showTags: open('tags'),
  showTag: open('tag'),
  showAttachments: open('attachments'),
  showNotes: open('notes'),
  showNotebooks: open('notebooks'),
};
const texts = (stats: Partial<Statistics>) =>
  statCards({ ...nothing, ...stats }, actions).map(({ stat, loading }) =>
    loading ? '…' : stat.replace(/<\/?highlight>/g, ''),
  );

// The averages behind the cases: 300 notes in 14 days would be 150 a week, but 14 days are one too
// few. 30 notes in 15 days make 14, 1730 in 3500 days make 3.46, shown as 3.5, and 3 in 21 days
// make exactly 1, which is not above 1.
test.each<[string, Partial<Statistics>, string[]]>([
  ['an empty account', {}, empty],
  [
    'two weeks aren’t enough for an average',
    { notesCount: known(300) },
    [empty[0]!, 'You’ve created 300 notes', empty[1]!],
  ],
  [
    'a day later there is one',
    { notesCount: known(30), userAgeTotalDays: known(15) },
    [empty[0]!, 'You create about 14 notes a week', 'You’ve created 30 notes', empty[1]!],
  ],
  [
    'an average has one decimal, large numbers of notes are grouped',
    { notesCount: known(1730), userAgeTotalDays: known(3500) },
    [empty[0]!, 'You create about 3.5 notes a week', 'You’ve created 1,730 notes', empty[1]!],
  ],
  [
    'one note a week is no habit',
    { notesCount: known(3), userAgeTotalDays: known(21) },
    [empty[0]!, 'You’ve created 3 notes', empty[1]!],
  ],
  [
    'what is on its way has its place, unless it may not come',
    {
      userCreatedDate: loading,
      userAgeTotalDays: { value: 0, loading: true },
      notesCount: loading,
      oldestNote: loading,
      tagCount: loading,
      mostUsedTag: loading,
      attachmentNotesCount: loading,
      notebookCount: loading,
    },
    ['…', '…', '…', '…'],
  ],
])('%s', (_, stats, expected) => {
  expect(texts(stats)).toEqual(expected);
});

test('cards lead to what they tell of', () => {
  const stats = {
    ...nothing,
    notesCount: known(2),
    oldestNote: known({ id: 'n1', date: new Date(2020, 0, 1) }),
    tagCount: known(1500),
    mostUsedTag: known({ id: 't1', tag: 'ideas' }),
    attachmentNotesCount: known(1),
  };
  // The card about joining has no onPress, hence the optional call.
  for (const { onPress } of statCards(stats, actions)) onPress?.();
  expect(opened).toEqual(['note n1', 'tags', 'tag t1 ideas', 'attachments', 'notes', 'notebooks']);
});
