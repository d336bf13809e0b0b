/*
 * Feeds long, repetitive input to the markup functions, the note reader and the typing code, and
 * fails a case that uses three seconds of processor time or more. Results are thrown away, so
 * apart from time only an exception fails a case.
 */
import { EditorState, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { foldAccentedWords } from '../core/words';
import { Reader } from '../pages/editor/core/reader';
import { linkWord } from '../pages/editor/features/typing/typeBehind';
import { N, schema } from '../pages/editor/schema';
import { withAddition } from '../protocol/additions';
import {
  addAtStart,
  changeContact,
  parseQdml,
  parseStyle,
  qdmlToOutline,
  qdmlToSnippet,
  readContact,
  tickAgain,
  ticksSince,
} from '../qdml';

/**
 * Gives about `kilobytes` thousand UTF-16 units. repeat drops a fraction: the 12 characters of
 * '<div>a</div>' fit 41,666 times into 500,000.
 */
const many = (piece: string, kilobytes: number) => piece.repeat((kilobytes * 1000) / piece.length);
const read = (text: string) => new Reader().blocks(parseQdml(text).children);
const card = '<div style="x-quilldex:contact">';
const value = '<b style="x-quilldex:value">a</b>';
const refused = { placeholder: 'a', path: '', mime: '', filename: '' };

/**
 * Puts the text into a single paragraph with the caret after its last character, so that all of it
 * lies before the caret when linkWord looks back.
 */
function typeBehind(text: string): void {
  const doc = schema.node('doc', null, N.paragraph.create(null, schema.text(text)));
  const state = EditorState.create({ doc, selection: TextSelection.atEnd(doc) });
  linkWord(state, state.tr, () => true);
}
/**
 * Both versions have the same 12,000 numbered lines and differ only in `checked`, so every box
 * counts as a change between them.
 */
const boxes = (isChecked: boolean) =>
  Array.from({ length: 12_000 }, (_, i) => `<div><qd-todo checked="${isChecked}"/>${i}</div>`).join('');

/** Each took at least eight seconds while its time grew with the square of the length. */
test.each<[string, act: () => unknown]>([
  ['tags that never end', () => qdmlToSnippet(`<style><a${many(' "<a"', 150)}</style>a`, 160)],
  ['accents in a note that is found', () => qdmlToSnippet(`a${many('\u0301\u0316', 199)} b`, 160, ['b'])],
  [
    'accents that come from other letters',
    () => foldAccentedWords(`a${many('\uff9e\ufcf2\u0640\u0301', 199)}`),
  ],
  ['blanks that go on and on', () => qdmlToOutline(`a${many('\u00a0', 120)}b`, 160)],
  ['open brackets in a style', () => parseStyle(many('(;', 200))],
  ['open boxes', () => ticksSince(many('<qd-todo ', 500), many('<qd-todo ', 600))],
  ['thousands of ticks', () => tickAgain(boxes(false), ticksSince(boxes(false), boxes(true))!)],
  ['open roots', () => addAtStart(many('<qd-note ', 400), '<div>a</div>')],
  [
    'open files',
    () => withAddition('', { note: '', markup: many('<qd-media ', 500), files: [refused] }, [null]),
  ],
  ['thousands of values in a card', () => readContact(card + many(value, 120))],
  ['a long style around them', () => readContact(`<b style="${many('a:b;', 80)}">${many(value, 80)}`)],
  ['elements without an end in a card', () => readContact(card + many('<b>a', 400))],
  ['cards within each other', () => changeContact(many(card, 50), readContact(''))],
  ['lines within one element', () => read(`<u>${many('<hr/>', 1000)}</u>`)],
  ['gaps within a line', () => read(`<div>a</div>a${many(' ', 120)}b`)],
  ['signs in a link card', () => read(`<a href="a" style="--qd-rich-link:1">${many('<', 150)}</a>`)],
  ['lines directly in a list', () => read(`<ul><li>a</li>${many('<div>a</div>', 500)}</ul>`)],
  ['long words before the caret', () => typeBehind(`${many('a', 120)} b`)],
  ['dots within a word', () => typeBehind(`a${many('.', 120)}a`)],
  ['brackets within a word', () => typeBehind(`a${many(')', 120)}a`)],
])('%s, as a stranger may write, cost no time', (_, act) => {
  // The processor's time, for on a busy machine others take turns.
  const before = process.cpuUsage();
  act();
  // Given an earlier reading, cpuUsage returns the difference in microseconds, for the whole
  // process: 2,100,000 user and 300,000 system make 2.4 seconds, which passes.
  const { user, system } = process.cpuUsage(before);
  // The limit lies well below the eight seconds named above, yet leaves a slow machine some room.
  expect((user + system) / 1e6).toBeLessThan(3);
});
