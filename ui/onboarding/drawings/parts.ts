/** What the pictures are made of, as SVG: paper, bars for words, and now and then a spark. */
import { quillFeather, quillShaft } from '../../kit/theme/quill';

/**
 * Drawings ask for an ink by these keys, so one drawing serves both themes. A colour written
 * straight into a drawing stays the same in both.
 */
export const light = {
  pale: '#E9F4EE',
  mid: '#BFDFCE',
  line: '#0A6039',
  paper: '#FFFFFF',
  main: '#0E7C4A',
  warm: '#EC8A24',
  blue: '#0081C2',
};
/**
 * Since `dark` is declared with this type, a key added to `light` alone fails to compile instead
 * of putting "undefined" into the SVG.
 */
export type Ink = typeof light;
export const dark: Ink = {
  pale: '#22302A',
  mid: '#4C6B5C',
  line: '#8FCFB0',
  paper: '#2F3B36',
  main: '#249663',
  warm: '#F2A65A',
  blue: '#3DA5DB',
};

/** Icons as they lie in a picture, on a canvas of 24. */
const symbols = {
  'alarm-clock':
    '<circle cx="12" cy="13" r="8"/><path d="M12 9v4l2 2"/><path d="M5 3 2 6"/><path d="m22 6-3-3"/><path d="M6.38 18.7 4 21"/><path d="M17.64 18.67 20 21"/>',
  'building-2':
    '<path d="M10 12h4"/><path d="M10 8h4"/><path d="M14 21v-3a2 2 0 0 0-4 0v3"/><path d="M6 10H4a2 2 0 0 0-2 2v7a2 2 0 0 0 2 2h16a2 2 0 0 0 2-2V9a2 2 0 0 0-2-2h-2"/><path d="M6 21V5a2 2 0 0 1 2-2h8a2 2 0 0 1 2 2v16"/>',
  camera:
    '<path d="M13.997 4a2 2 0 0 1 1.76 1.05l.486.9A2 2 0 0 0 18.003 7H20a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V9a2 2 0 0 1 2-2h1.997a2 2 0 0 0 1.759-1.048l.489-.904A2 2 0 0 1 10.004 4z"/><circle cx="12" cy="13" r="3"/>',
  'circle-check': '<circle cx="12" cy="12" r="10"/><path d="m16 9-5.5 5.5L8 12"/>',
  'file-text':
    '<path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.704.706l3.588 3.588A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2z"/><path d="M14 2v5a1 1 0 0 0 1 1h5"/><path d="M10 9H8"/><path d="M16 13H8"/><path d="M16 17H8"/>',
  mic: '<path d="M12 19v3"/><path d="M19 10v2a7 7 0 0 1-14 0v-2"/><rect x="9" y="2" width="6" height="13" rx="3"/>',
  'notebook-text':
    '<path d="M2 6h4"/><path d="M2 10h4"/><path d="M2 14h4"/><path d="M2 18h4"/><rect width="16" height="20" x="4" y="2" rx="2"/><path d="M9.5 8h5"/><path d="M9.5 12H16"/><path d="M9.5 16H14"/>',
  paperclip:
    '<path d="m16 6-8.414 8.586a2 2 0 0 0 2.829 2.829l8.414-8.586a4 4 0 1 0-5.657-5.657l-8.379 8.551a6 6 0 1 0 8.485 8.485l8.379-8.551"/>',
  'pen-line':
    '<path d="M13 21h8"/><path d="M21.174 6.812a1 1 0 0 0-3.986-3.987L3.842 16.174a2 2 0 0 0-.5.83l-1.321 4.352a.5.5 0 0 0 .623.622l4.353-1.32a2 2 0 0 0 .83-.497z"/>',
  plus: '<path d="M5 12h14"/><path d="M12 5v14"/>',
  search: '<path d="m21 21-4.34-4.34"/><circle cx="11" cy="11" r="8"/>',
  star: '<path d="M11.525 2.295a.53.53 0 0 1 .95 0l2.31 4.679a2.12 2.12 0 0 0 1.595 1.16l5.166.756a.53.53 0 0 1 .294.904l-3.736 3.638a2.12 2.12 0 0 0-.611 1.878l.882 5.14a.53.53 0 0 1-.771.56l-4.618-2.428a2.12 2.12 0 0 0-1.973 0L6.396 21.01a.53.53 0 0 1-.77-.56l.881-5.139a2.12 2.12 0 0 0-.611-1.879L2.16 9.795a.53.53 0 0 1 .294-.906l5.165-.755a2.12 2.12 0 0 0 1.597-1.16z"/>',
  tag: '<path d="M12.586 2.586A2 2 0 0 0 11.172 2H4a2 2 0 0 0-2 2v7.172a2 2 0 0 0 .586 1.414l8.704 8.704a2.426 2.426 0 0 0 3.42 0l6.58-6.58a2.426 2.426 0 0 0 0-3.42z"/><circle cx="7.5" cy="7.5" r=".5" fill="currentColor"/>',
  'user-round': '<circle cx="12" cy="8" r="5"/><path d="M20 21a8 8 0 0 0-16 0"/>',
  'users-round':
    '<path d="M18 21a8 8 0 0 0-16 0"/><circle cx="10" cy="8" r="5"/><path d="M22 20c0-3.37-2-6.5-4-8a5 5 0 0 0-.45-8.3"/>',
};
/**
 * Taken from the keys of the table, so a misspelt icon is caught by the type checker and a new one
 * can be used as soon as it is added.
 */
type SymbolName = keyof typeof symbols;

/**
 * The top left corner goes to x, y and the canvas of 24 is scaled to `size`. Scaling would change
 * the stroke as well, so its width is first multiplied by the inverse: at size 22 and width 2 it
 * is written as about 2.18, and the scale of 22 / 24 brings it back to 2. The shapes in the table
 * have no stroke of their own and inherit it from this group.
 */
export const symbol = (name: SymbolName, x: number, y: number, size: number, color: string, width = 1.75) =>
  `<g transform="translate(${x} ${y}) scale(${size / 24})" fill="none" stroke="${color}" stroke-width="${(width * 24) / size}" stroke-linecap="round" stroke-linejoin="round">${symbols[name]}</g>`;
/** Lines of writing: one for each width. */
export const words = (x: number, y: number, widths: number[], color: string, gap = 11, thick = 4) =>
  `<path d="${widths.map((w, i) => `M${x} ${y + i * gap}h${w}`).join('')}" stroke="${color}" stroke-width="${thick}" stroke-linecap="round"/>`;
/**
 * Turns `body` around the point x, y of the picture, so its shapes can be placed as if they stood
 * upright. Positive degrees go clockwise, because the y axis of SVG points down.
 */
export const turned = (degrees: number, x: number, y: number, body: string) =>
  `<g transform="rotate(${degrees} ${x} ${y})">${body}</g>`;
/**
 * The border is centred on the edge, so half of `width` lies outside the given box: a width of 3
 * adds 1.5 units on each side.
 */
export const sheet = (p: Ink, x: number, y: number, w: number, h: number, r = 6, width = 2.5) =>
  `<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${r}" fill="${p.paper}" stroke="${p.line}" stroke-width="${width}"/>`;
export const dot = (x: number, y: number, r: number, color: string) =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="${color}"/>`;
/**
 * The icon is as large as the radius and starts half a radius up and left of the centre, which
 * puts it in the middle. With r = 30 around 90, 138 it starts at 75, 123 and is 30 wide. It comes
 * after the circle, which would otherwise cover it.
 */
export const disc = (p: Ink, x: number, y: number, r: number, name: SymbolName) =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="${p.main}" stroke="${p.pale}" stroke-width="3"/>${symbol(name, x - r * 0.5, y - r * 0.5, r, '#fff', 1.9)}`;
/**
 * Here `s` is half the length of an arm: the default of 5 gives strokes of 10 that cross at x, y.
 */
export const plus = (x: number, y: number, color: string, s = 5) =>
  `<path d="M${x - s} ${y}h${2 * s}M${x} ${y - s}v${2 * s}" stroke="${color}" stroke-width="3" stroke-linecap="round"/>`;
/** It has four points. */
export const spark = (x: number, y: number, s: number, color: string) => {
  // The two parts add up to `s`. They place each control point 0.18 * s from the centre on both
  // axes, so the sides bend inwards; a larger `near` makes the shape fuller.
  const [near, far] = [s * 0.18, s * 0.82];
  // Four relative curves run clockwise from the top point to the right, the bottom, the left and
  // back, with the signs turning along. For s = 10 the first goes from 0, -10 to 10, 0 as seen
  // from the centre, with its control point at 1.8, -1.8.
  return `<path d="M${x} ${y - s}q${near} ${far} ${s} ${s}q${-far} ${near} ${-s} ${s}q${-near} ${-far} ${-s} ${-s}q${far} ${-near} ${s} ${-s}z" fill="${color}"/>`;
};
/** What everything stands on: a pale oval, two dots, a plus. */
export const ground = (p: Ink, cx: number, cy: number, rx: number, ry: number) =>
  `<ellipse cx="${cx}" cy="${cy}" rx="${rx}" ry="${ry}" fill="${p.pale}"/>` +
  dot(cx - rx * 0.86, cy - ry * 0.86, 4, p.mid) +
  dot(cx + rx * 0.82, cy - ry, 6, p.mid) +
  plus(cx - rx * 0.8, cy + ry * 0.62, p.mid);
/** Its nib is at x, y. */
export const quill = (p: Ink, x: number, y: number, size: number, degrees = 0) =>
  `<g transform="translate(${x} ${y}) rotate(${degrees}) scale(${size / 296}) translate(-138 -408)">` +
  `<path d="${quillFeather}" stroke="${p.paper}" stroke-width="${(6 * 296) / size}" stroke-linejoin="round"/>` +
  `<path d="${quillFeather}" fill="${p.main}"/>` +
  `<path d="${quillShaft}" stroke="${p.paper}" stroke-width="13" stroke-linecap="round"/></g>`;
/**
 * Starts at the left end, goes down by 0.36 * s and then up by 0.7 * s. The two steps to the right
 * add up to `s`, so that is the full width without the stroke.
 */
const tick = (x: number, y: number, s: number, color: string, width: number) =>
  `<path d="M${x} ${y}l${s * 0.36} ${s * 0.36}l${s * 0.64} ${-s * 0.7}" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;
/**
 * The mark is placed in shares of the side, so it stays near the middle at different sizes. For s
 * = 20 it starts 4.8 from the left and 10.4 from the top, is 10.8 wide and 2.5 thick. An empty box
 * has a border that reaches s / 18 beyond the side; a done box has none.
 */
export const box = (p: Ink, x: number, y: number, s: number, isDone = false) =>
  isDone
    ? `<rect x="${x}" y="${y}" width="${s}" height="${s}" rx="${s / 4}" fill="${p.main}"/>${tick(x + s * 0.24, y + s * 0.52, s * 0.54, '#fff', s / 8)}`
    : `<rect x="${x}" y="${y}" width="${s}" height="${s}" rx="${s / 4}" fill="${p.paper}" stroke="${p.line}" stroke-width="${s / 9}"/>`;
/** Mountains under a sun. */
export const photo = (p: Ink, x: number, y: number, w: number, h: number, r = 4) =>
  `<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${r}" fill="${p.mid}"/>` +
  dot(x + w * 0.74, y + h * 0.3, h * 0.13, p.warm) +
  `<path d="M${x} ${y + h * 0.78}l${w * 0.3} ${-h * 0.34}l${w * 0.22} ${h * 0.2}l${w * 0.16} ${-h * 0.12}l${w * 0.32} ${h * 0.26}v${h * 0.22 - r}a${r} ${r} 0 0 1 ${-r} ${r}h${-w + 2 * r}a${r} ${r} 0 0 1 ${-r} ${-r}z" fill="${p.main}"/>`;
/** Of a recording: one line for each height. */
export const wave = (x: number, y: number, heights: number[], color: string, gap = 7, width = 3.5) =>
  `<path d="${heights.map((h, i) => `M${x + i * gap} ${y - h / 2}v${h}`).join('')}" stroke="${color}" stroke-width="${width}" stroke-linecap="round"/>`;
