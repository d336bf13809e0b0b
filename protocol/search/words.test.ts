import { expect, test } from 'vitest';
import { plainWordsOf } from './terms';
import { foldWords, holdsWords } from './words';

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
  expect(plainWordsOf('School: "the plan" lant* -no tag:x https://a.example :)')).toEqual([
    'School',
    'the plan',
    'lant',
    'https://a.example',
  ]);
});
