/*
 * Checks the layout of the summary: how numbers beside a page are kept apart, and how a long quote
 * is broken into lines. The first works on plain lists, the second runs `summaryPages` with a fake
 * canvas that records the texts written.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { OpenPDF, Sheet } from '../../types';
import { heightsApart, summaryPages } from './summary';

// Results keep the order of the input. In the second row, 210 is capped at 200 and 195 moves up to
// 182, 18 away; in the last, three numbers share 20 evenly.
test.each([
  ['marks at one height', [50, 50, 52], 200, [50, 68, 86]],
  ['marks below and above the page', [-5, 210, 195], 200, [0, 200, 182]],
  ['marks that need no room', [90, 10], 200, [90, 10]],
  ['more than have room', [0, 0, 0], 20, [0, 10, 20]],
])('the numbers of %s don’t hide each other', (_, wanted, most, heights) => {
  expect(heightsApart(wanted, most)).toEqual(heights);
});

test('a quote without blanks, as Japanese ones are, stays on its page', async () => {
  const written: string[] = [];
  // Any method not set below does nothing.
  const pen = new Proxy({} as Record<string, unknown>, {
    // With a `then` it would be a promise.
    get: (own, name: string) => (name in own || name === 'then' ? own[name] : () => {}),
  });
  // With 12 for each character, the 42 of the quote and its two marks measure 528, too wide for
  // one line.
  pen.measureText = (text: string) => ({ width: 12 * text.length });
  pen.fillText = (text: string) => written.push(text);
  vi.stubGlobal(
    'OffscreenCanvas',
    class {
      getContext = () => pen;
      convertToBlob = async () => new Blob();
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  const quote = '吾輩は猫である'.repeat(6);
  const marks = [{ at: [10, 10] as const, name: 'Marker', quote }];
  const sheet = { width: 100, height: 100, marks: [] } as unknown as Sheet;
  const pdf = { pages: [{ width: 100 }], draw: async () => ({ close() {} }) } as unknown as OpenPDF;
  const summary = { title: 'Summary', subtitle: '', pages: [{ page: 0, title: 'Page 1', marks }] };
  await summaryPages(pdf, new Map([[0, sheet]]), summary);
  const lines = written.filter((text) => /[吾輩は猫である]/.test(text));
  expect(lines.join('')).toBe(`“${quote}”`);
  expect(Math.max(...lines.map((line) => line.length))).toBeLessThan(23);
});
