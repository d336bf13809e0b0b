/** Transfers ticks of check boxes from one text to another. */
import { CHECKED } from './textLines';

const BOX = /<qd-todo\b([^<>]*?)\/?>/g;
/** Where the line of a box ends. */
const LINE_END = /<qd-todo\b|<br\b|<\/(?:li|div|p|td|h\d)>/;

interface Box {
  start: number;
  end: number;
  attributes: string;
  isChecked: boolean;
  line: string;
}
const boxesIn = (text: string): Box[] =>
  [...text.matchAll(BOX)].map(({ 0: { length }, 1: attributes = '', index: start }) => {
    const end = start + length;
    const rest = text.slice(end);
    const line = rest.slice(0, Math.max(0, rest.search(LINE_END)));
    return { start, end, attributes, isChecked: CHECKED.exec(attributes)?.[1] === 'true', line };
  });

/** For each line with a box that was changed, whether it is ticked now. */
export type Ticks = Readonly<Record<string, boolean>>;

const withoutTicks = (text: string): string =>
  text.replace(BOX, (_, attributes: string) => `<qd-todo${attributes.replace(CHECKED, '')}/>`);
/** What was ticked and cleared since. Null if anything else has changed, too, or nothing at all. */
export function ticksSince(before: string, text: string): Ticks | null {
  if (withoutTicks(before) !== withoutTicks(text)) return null;
  const old = boxesIn(before);
  const changed = boxesIn(text).filter(({ isChecked }, i) => isChecked !== old[i]!.isChecked);
  return changed.length ? Object.fromEntries(changed.map(({ line, isChecked }) => [line, isChecked])) : null;
}

/** Ticks and clears the same lines in another text. Null if one of them isn't there, or is there twice. */
export function tickAgain(text: string, ticks: Ticks): string | null {
  const boxes = boxesIn(text).filter(({ line }) => Object.hasOwn(ticks, line));
  const lines = new Set(boxes.map(({ line }) => line));
  if (lines.size !== boxes.length || lines.size !== Object.keys(ticks).length) return null;
  let out = '';
  let copied = 0;
  for (const { start, end, line, attributes } of boxes) {
    const mark = `<qd-todo checked="${ticks[line]}"${attributes.replace(CHECKED, '').trimEnd()}/>`;
    out += text.slice(copied, start) + mark;
    copied = end;
  }
  return out + text.slice(copied);
}
