/*
 * Runs search texts through getParsedQuery and compares the plain words and filters that come out.
 * Names for ids come from a data layer whose resolvers answer the same for any id. The remaining
 * tests cover the titles of contains filters and the rule for when a text asks for any match.
 */
import { expect, test } from 'vitest';
import { testDataLayer } from '../../../data/testDataLayer';
import { getContainsFilterTitle } from './contains';
import { getParsedQuery, hasValidAny } from './index';

const named = (label: string) => () => ({ label });
testDataLayer({
  Tag: named('Urgent'),
  Notebook: named('Home'),
  // A space that resolves to nothing lets the test of `spaceGuid:5` reach the error for a missing
  // name.
  Workspace: () => null,
  Profile: named('Ann'),
});

/** "label <query>" */
const show = async (text: string) => {
  const { newLookup, filters } = await getParsedQuery(text);
  return [newLookup, ...filters.map(({ label, query }) => `${label} <${query}>`)];
};
/**
 * No words and no filters: the result when a text isn't taken apart.
 */
const whole = [''];

// Words come first, then the filters in the order of their tokens. Tags, notebooks and authors are
// written back with quotes even where none were typed, so `tag:work` gives `tag:"work"`, while
// `contains:"qdTodo"` loses its quotes. A value ending in a star stays among the words, except for
// `reminderOrder:*`.
test.each<[string, string[]]>([
  ['notebook:"My ideas" two words', ['two words', 'My ideas <notebook:"My ideas">']],
  ['tag:work contains:"qdTodo"', ['', 'work <tag:"work">', 'Checkboxes <contains:qdTodo>']],
  ['tagGuid:7 nbGuid:"8" creatorID:9', ['', 'Urgent <tagGuid:7>', 'Home <nbGuid:8>', 'Ann <creatorID:9>']],
  ['“a phrase” “word” tag:x', ['"a phrase" word', 'x <tag:"x">']],
  [String.raw`tag:"12\" disc:a:b"`, ['', String.raw`12" disc:a:b <tag:"12\" disc:a:b">`]],
  ['source:web https://a.example :) tag:x', ['source:web https://a.example :)', 'x <tag:"x">']],
  [
    'ferry reminderOrder:* created:20200131-20200202',
    ['ferry', 'Reminders <reminderOrder:*>', 'Jan 31, 2020 - Feb 2, 2020 <created:20200131-20200202>'],
  ],
  ['tag:wor* tag:x  two  words', ['tag:wor*  two  words', 'x <tag:"x">']],
  ['author:"a\tb c" x', ['x', 'a b c <author:"a b c">']],
  ['contains:constructor', ['', 'constructor <contains:constructor>']],
  // Japanese keyboards type wide blanks.
  ['会議　"京都　旅行"　tag:"仕事　場"', ['会議 "京都 旅行"', '仕事 場 <tag:"仕事 場">']],
  // There is nothing to take apart, or one part without a meaning spoils the whole.
  ['plain words', whole],
  ['tag:x* Tag:y', whole],
  ['tag:work tag:""', whole],
  ['any: tag:a tag:b', whole],
  ['', whole],
])('%s', async (text, expected) => expect(await show(text)).toEqual(expected));

test('a filter whose notebook, tag or space is gone can’t be shown', async () => {
  await expect(getParsedQuery('budget spaceGuid:5')).rejects.toThrow('spaceGuid:5');
});

// `toString` guards the lookup against names that every object inherits.
test.each([
  ['contains:fileImageScrivo', 'Handwriting'],
  ['contains:"table"', 'Tables'],
  ['qdCodeblock', 'Code Blocks'],
  ['contains:toString', ''],
  [undefined, ''],
])('the title of %s is "%s"', (query, title) => expect(getContainsFilterTitle(query)).toBe(title));

// The `any:` must open the text, apart from blanks before it, and needs a blank and something more
// behind it.
test.each([
  ['any: a b', true],
  [' any: contains:filePdf', true],
  ['any:', false],
  ['any:thing else', false],
  ['"any: thing"', false],
  ['is there any: thing', false],
])('one match is enough for "%s": %s', (text, expected) => expect(hasValidAny(text)).toBe(expected));
