import { expect, test } from 'vitest';
import { contentsOf } from './contents';

const kindsOf = (plainText: string) => contentsOf({ content: '', plainText, mimes: [] });

test.each([
  [
    'address',
    ['12 Tanner Street', 'Lange Straße 4', 'Gerberstr. 12', '12, rue des Tanneurs', 'Rua do Ouro 7'],
    ['20 minutes each way', 'Tanner Street', 'the place 4 of us', 'Unterwegs 3 Tage', 'via 2 towns'],
  ],
  [
    'date',
    ['2026-05-14', '14.5.26', 'May 14', '14th of May', '3. März', '1er ou 2 août', 'le 2 de marzo'],
    ['may 3 people', 'we march 20 miles', '4 Maybes', 'version 1.2', 'Marble 3'],
  ],
  ['person', ['Mrs Okafor', 'Dr. Holm', 'Frau Weiß'], ['Mr and Mrs', 'Draw', 'the dr Is']],
  ['phoneNumber', ['555 0142', '020 7946 0018', '+49 30 123456'], ['555 01423', '2026 1234', '12 5550142']],
  ['time', ['at 7:40'], ['1:400', '25:10']],
  ['numberPrice', ['4,50 €', '$5'], ['5 dollars']],
])('%s', (kind, found, missed) => {
  expect(found.filter((text) => !kindsOf(text).has(kind))).toEqual([]);
  expect(missed.filter((text) => kindsOf(text).has(kind))).toEqual([]);
});

test.each(['a', 'A', '1', 'A1', '0 ', 'rue ', '1 Aa ', '$'])(
  'a long text of "%s" is read at once',
  (part) => {
    const start = performance.now();
    kindsOf(part.repeat(300_000));
    expect(performance.now() - start).toBeLessThan(2000);
  },
);
