/*
 * Checks what summaryOf quotes for different marks. The textOf used here answers with the range it
 * was asked for, so a quote also shows whether the box was scaled to the page.
 */
import { expect, test } from 'vitest';
import type { Mark, OpenPDF } from '../../../host/types';
import { markOf, Tool } from '../drawing/tools';
import { summaryOf } from './summary';

const pdf = {
  pages: [{ width: 200, height: 400 }],
  textOf: async (_, { x, width } = { x: 0, y: 0, width: 0, height: 0 }) => `from ${x} to ${x + width}`,
} as Partial<OpenPDF> as OpenPDF;
/**
 * Its stroke is 10 wide, so its box goes from 15 to 55. The page is twice as wide as the sheet,
 * hence "from 30 to 110"; the middle stays at 35.
 */
const line: Mark = {
  points: [
    [20, 10],
    [50, 10],
  ],
  color: 'red',
  width: 10,
  isTranslucent: true,
};
const pointing = markOf(Tool.Arrow, line.points, { color: 'red', width: 3 })!;
/**
 * One such mark empties the quotes of all marks on its page.
 */
const hidden: Mark = { hidden: { x: 15, y: 5, width: 40, height: 10 } };

test.each<[string, Mark[], object[] | undefined]>([
  ['what a mark lies on', [line], [{ at: [35, 10], name: 'Highlighter', quote: 'from 30 to 110' }]],
  ['nothing for what only points at it', [pointing], [{ name: 'Arrow', quote: '' }]],
  ['nothing of a page on which something is hidden', [line, hidden], [{ quote: '' }, { quote: '' }]],
  ['nothing at all where nothing is drawn', [], undefined],
])('a summary quotes %s', async (_, marks, listed) => {
  const summary = await summaryOf(pdf, new Map([[0, { width: 100, height: 200, marks }]]), 'a.pdf');
  if (listed) expect(summary?.pages[0]?.marks).toMatchObject(listed);
  else expect(summary).toBeUndefined();
});
