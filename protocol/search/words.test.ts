import { expect, test } from 'vitest';
import { foldWords, holdsWords, placesOfWords } from '../../core/words';
import { fittingSearch } from '../service';
import { markedWordsOf, plainWordsOf, termsOf } from './terms';

test.each([
  // Text, what finds it, what doesn't.
  ['The café opens', ['cafe', 'CAFÉ', 'caf*'], ['caf', 'open']],
  ['Größe 42, Straße', ['grosse', 'Größe', 'strasse', 'STRASSE'], ['gross']],
  ['İstanbul ısı', ['istanbul', 'İSTANBUL', 'ISI', 'ısı'], ['stanbul']],
  ['Łódź, Ærø', ['lodz', 'Łódź', 'aero'], []],
  ['東京都の美術館へ行く', ['美術', '東京', 'の美'], ['美館', '京東']],
  ['カラオケとラーメン', ['ラーメン', 'ｶﾗｵｹ'], ['カラメン']],
  ['がき', ['がき'], ['かき']],
  ['การประชุมวันนี้', ['ประชุม', 'วันนี้'], ['วันนา']],
  ['회의록', ['회의록', '회의*'], ['회']],
  ['שָׁלוֹם עולם', ['שלום'], ['שלו']],
  ['الكِتَاب الجديد', ['الكتاب', 'الكتـاب'], ['كتاب']],
  ['हिन्दी की', ['हिन्दी'], ['हन्द']],
  ['Party 🎉 for 👩‍👧 and 🇩🇪', ['🎉', '👩', '🇩🇪', 'party 🎉'], ['🎂', '🇪🇩']],
  ['ΟΔΟΣ', ['οδος', 'οδός'], []],
  ['a@b.example, 4,50 €', ['a@b.example', '4,50', '4.50'], ['b a']],
])('%s', (text, found, missed) => {
  const folded = foldWords(text);
  expect(found.filter((words) => !holdsWords(folded, words))).toEqual([]);
  expect(missed.filter((words) => holdsWords(folded, words))).toEqual([]);
});

test('what is marked in the results are the words alone', () => {
  const search = 'School: "the plan" on la* -no tag:x https://a.example :)';
  expect(plainWordsOf(search)).toEqual(['School', 'the plan', 'on', 'la', 'https://a.example']);
  expect(markedWordsOf(search)).toEqual(['School*', 'the plan', 'on', 'la*', 'https://a.example*']);
});

test.each([
  ['A beginner’s bag, and a train', ["a beginner's", 'in'], '[A beginner’s] bag, and a train'],
  ['A train, and an apple', ['a', 'trai*'], '[A] [trai]n, and an apple'],
  ['cafe\u0301 Café, decaf', ['CAFE*', 'af*'], '[cafe\u0301] [Café], decaf'],
  ['東京都の美術館へ行く', ['美術'], '東京都の[美術]館へ行く'],
  ['ดื่มน้ำแล้ว', ['น้ำ'], 'ดื่ม[น้ำ]แล้ว'],
  ['می‌خواهم بروم', ['میخواهم'], '[می‌خواهم] بروم'],
  ['👩‍👧 and 👩', ['👧'], '👩‍[👧] and 👩'],
])('finds in %j the words %j', (text, words, expected) => {
  let marked = text;
  for (const { start, end } of placesOfWords(text, words).sort((a, b) => b.start - a.start))
    marked = `${marked.slice(0, start)}[${marked.slice(start, end)}]${marked.slice(end)}`;
  expect(marked).toBe(expected);
});

test('a whole text as a search finds what begins like it, with the filters behind it', () => {
  const { terms } = termsOf(`${'The ferry leaves at seven. '.repeat(40_000)}tag:trips`);
  expect([terms.length, terms.at(-1)]).toEqual([51, { prefix: 'tag', value: 'trips', isExcluded: false }]);
  // Half of the last word would be found nowhere.
  expect(fittingSearch('ferries '.repeat(200).slice(3))).toMatch(/ ferries$/);
});
