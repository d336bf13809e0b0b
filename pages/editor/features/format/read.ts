/*
 * Turns the formatting of one element into marks, on top of those from the elements around it. Tag
 * names, attributes and styles that the schema knows become marks of their own. What is left over
 * is kept as text in a span mark, so that a note can be written back with it. Foreign content, by
 * contrast, loses its leftovers, and its links must have a safe address.
 */
import type { Mark, MarkType } from 'prosemirror-model';
import { isSafeAddress } from '../../../../core/urls';
import { type QdmlElement, writeStyle } from '../../../../qdml';
import { normalColor } from '../../core/colors';
import { attributesOf, pixels, written } from '../../core/markup';
import type { Reader } from '../../core/reader';
import { M } from '../../schema';
import { familyOf, highlightColors, usualSource } from './marks';

/** By the names of their elements. */
const simpleMarks: Record<string, Mark> = Object.fromEntries(
  Object.values(M).flatMap((type) => (type.spec.parseDOM ?? []).map(({ tag }) => [tag, type.create()])),
);

const fontSizes = [10, 13, 16, 18, 24, 32, 48];

/** Pixels of the `size` of a "font" element: 1 to 7, or steps from the normal size 3 as in "+1". */
function fontElementSize(value = ''): number | undefined {
  // "+1" gives 3 + 1 = 4 and so 18 pixels. "-5" gives -2, which is raised to 1, so 10 pixels.
  const [, sign, digits] = /^\s*([+-]?)(\d+)/.exec(value) ?? [];
  if (!digits) return undefined;
  const size = sign ? 3 + Number(sign + digits) : Number(digits);
  return fontSizes[Math.min(Math.max(size, 1), 7) - 1];
}

/**
 * Returns the marks for the content of `element`. `outer` itself stays as it is, since adding or
 * removing a mark makes a new set.
 */
export function readMarks(
  reader: Reader,
  element: QdmlElement,
  outer: readonly Mark[],
  attributes = attributesOf(element),
  turn = 0,
): readonly Mark[] {
  const { name } = element;
  let marks = outer;
  const add = (mark: Mark) => {
    marks = mark.addToSet(marks);
  };
  // The source is stored only if it differs from what would be written for the value anyway.
  // Otherwise it is empty, and `elementOf` works it out again.
  const addValue = (type: MarkType, value: string | number, source: string) =>
    add(type.create({ value, source: source === usualSource(type.name, value) ? '' : source }));
  const simple = Object.hasOwn(simpleMarks, name) ? simpleMarks[name] : undefined;
  if (simple) add(simple);
  let other = attributes.other;
  const attribute = (key: string) => other.find(([n]) => n === key)?.[1];
  let known = simple !== undefined || name === 'span' || name === 'font';
  // The link mark takes the other attributes along in `rest`, so `other` is emptied. Otherwise
  // they would appear a second time, in a span mark.
  if (name === 'a' && attribute('href') && (!reader.foreign || isSafeAddress(attribute('href')!))) {
    const rest = reader.foreign ? '' : written(other.filter(([key]) => key !== 'href'));
    add(M.link.create({ href: attribute('href'), rest }));
    other = [];
    known = true;
  }
  if (name === 'font' && !reader.foreign) {
    if (attribute('color')) add(M.color.create({ value: normalColor(attribute('color')!) }));
    const size = fontElementSize(attribute('size'));
    if (size) add(M.size.create({ value: size }));
    other = other.filter(([key]) => key !== 'color' && key !== 'size');
  }
  const styleOf = (name: string) => attributes.style.find(([key]) => key === name)?.[1] ?? '';
  const highlight = styleOf('--qd-highlight');
  const background = styleOf('background-color');
  // Returning true keeps a property for the span mark. False means that a mark has taken it over,
  // or that it is foreign and dropped.
  const style = attributes.style.filter(([key, value]) => {
    if (key === 'font-weight' && (value === 'bold' || Number(value) >= 600)) add(simpleMarks.b!);
    else if (key === 'font-weight' && (value === 'normal' || value === '400') && reader.foreign)
      marks = M.bold.removeFromSet(marks);
    else if (key === 'font-style' && value === 'italic') add(simpleMarks.i!);
    else if (/^text-decoration(-line)?$/.test(key) && /^(underline|line-through)$/.test(value))
      add(value === 'underline' ? simpleMarks.u! : simpleMarks.s!);
    else if (key === 'vertical-align' && (value === 'super' || value === 'sub'))
      add(value === 'super' ? simpleMarks.sup! : simpleMarks.sub!);
    else if (reader.foreign) return false;
    else if (key === 'color') addValue(M.color, normalColor(value), value);
    else if (key === '--qd-highlight' && highlightColors[value]) addValue(M.highlight, value, background);
    else if (key === 'background-color' && highlightColors[highlight]) return false;
    else if (key === 'font-size' && pixels(value)) addValue(M.size, pixels(value)!, value);
    else if (key === 'font-family' && familyOf(value)) add(M.family.create({ value: familyOf(value) }));
    else return true;
    return false;
  });
  const hasFace = name === 'font' && other.some(([key]) => key === 'face');
  const tag = simple || name === 'a' || (name === 'font' && !hasFace) ? 'span' : name;
  // An unknown element needs the mark even if nothing is left over, or its tag would be lost. For
  // a span with a colour and a margin, the colour has its own mark and only the margin ends up
  // here.
  if (!reader.foreign && ((!known && tag !== 'span') || style.length || other.length))
    add(M.span.create({ tag, style: writeStyle(style), rest: written(other), turn }));
  return marks;
}
