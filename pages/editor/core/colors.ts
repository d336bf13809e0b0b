import { parseStyle } from '../../../qdml';
import { darkGround } from '../protocol/darkGround';
import { pixels } from './markup';

type Rgb = [r: number, g: number, b: number, alpha: number];

let probe: CanvasRenderingContext2D | null | undefined;

const parsed = new Map<string, Rgb | null>();

/** The page's own rules are to win. */
const withoutImportant = (value: string) => value.replace(/!\s*important$/i, '').trimEnd();

/** Any colour that the browser understands, null for everything else. */
function parseColor(color: string): Rgb | null {
  const known = parsed.get(color);
  if (known !== undefined) return known;
  probe ??= document.createElement('canvas').getContext('2d')!;
  let rgb: Rgb | null = null;
  probe.fillStyle = '#010203';
  probe.fillStyle = withoutImportant(color);
  const text = probe.fillStyle;
  if (text !== '#010203' || /^#010203$/i.test(color)) {
    const numbers = text.startsWith('#')
      ? [1, 3, 5].map((i) => Number.parseInt(text.slice(i, i + 2), 16))
      : [...text.matchAll(/[\d.]+/g)].map(Number);
    rgb = [numbers[0]!, numbers[1]!, numbers[2]!, numbers[3] ?? 1];
  }
  parsed.set(color, rgb);
  return rgb;
}

/** "rgb(1, 2, 3)", the form in which colours travel between page, palettes and bars. */
export function normalColor(color: string): string {
  const rgb = parseColor(color);
  return rgb ? `rgb(${rgb[0]}, ${rgb[1]}, ${rgb[2]})` : color;
}

/** Text this light was made for a dark background. On white paper it would be unreadable. */
const PALE = 0.75;

/*
 * Colours that were chosen on white paper are declared for both themes. In the dark theme, text gets light enough and
 * backgrounds get dark enough to read, and the hue stays. The browser picks one, so nothing is drawn anew when the theme
 * changes.
 */

const lightnessOf = ([r, g, b]: Rgb): number => (Math.max(r, g, b) + Math.min(r, g, b)) / 510;

const rgbText = ([r, g, b, alpha]: Rgb): string => `rgb(${r}, ${g}, ${b}${alpha < 1 ? `, ${alpha}` : ''})`;

const withLightness = (color: string, light: number): string =>
  `hsl(from ${color} h s ${Math.round(light * 100)})`;

/** Declares the colour of text. */
export function textColor(color: string): string {
  const rgb = parseColor(color);
  if (!rgb || rgb[3] === 0) return 'color:inherit;';
  const own = rgbText(rgb);
  const light = lightnessOf(rgb);
  const dark = light < 0.62 ? withLightness(own, 0.9 - light * 0.45) : own;
  if (light < PALE) return `color:light-dark(${own}, ${dark});`;
  // Within this text, elements with a dark background of their own use the pale colour.
  const readable = withLightness(own, 0.15 + (1 - light) * 1.2);
  return `--pale:${own};color:light-dark(color-mix(in srgb, ${own} var(--on-dark, 0%), ${readable}), ${dark});`;
}

/** Declares a background colour. Pale text on a dark background keeps its colour. */
export function backgroundColor(color: string): string {
  const rgb = parseColor(color);
  if (!rgb || rgb[3] === 0) return 'background-color:inherit;';
  const own = rgbText(rgb);
  const shown = `background-color:light-dark(${own}, ${darkGround(own)});`;
  if (lightnessOf(rgb) > 0.5 || rgb[3] < 0.5) return shown;
  return `${shown}--on-dark:100%;color:light-dark(var(--pale, currentcolor), currentcolor);`;
}

/**
 * Adapts the colours in the value of a border: one that is hardly visible on white paper is hardly visible in the dark
 * theme.
 */
const borderColors = (value: string): string =>
  value.replace(/[^\s()]+(\([^)]*\))?/g, (part) => {
    const rgb = parseColor(part);
    if (!rgb?.[3]) return part;
    const own = rgbText(rgb);
    return `light-dark(${own}, ${withLightness(own, Math.min(1.15 - lightnessOf(rgb), 0.85))})`;
  });

/** The style properties that a note may use. None of them moves content out of its place, loads a file or runs a script. */
export const allowed =
  /^(color|background-color|background|font-(family|size|style|weight)|text-(align|decoration|indent|transform)|line-height|white-space|vertical-align|border(-(top|right|bottom|left))?(-(color|style|width))?|border-(radius|collapse)|direction|(padding|margin)(-(top|right|bottom|left))?|width|max-width|list-style-type|display)$/;

export const shown = new Map<string, string>();

const isLength = (value = '') => /^[\d.]+(px|pt|r?em|%)$/i.test(value);
/** Lengths from pages that are far wider than a phone. */
const longLengths = /\b\d{3,}(\.\d+)?(px|pt)\b|\b\d\d+(\.\d+)?r?em\b/gi;

/** The style text of the note as the page may use it. */
export function safeStyle(style: string): string {
  if (!style) return '';
  const known = shown.get(style);
  if (known !== undefined) return known;
  let css = '';
  const declarations = parseStyle(style).map(([name, value]) => [name, withoutImportant(value)] as const);
  const { width, 'max-width': widest } = Object.fromEntries(declarations);
  for (const [name, value] of declarations) {
    // Functions may load files, and a value that ends early would let unchecked declarations in.
    if (!allowed.test(name) || /[\\(;{}/*<\r\n\f]|-\d/.test(value.replace(/rgba?\(|hsla?\(/g, ''))) continue;
    const length = /^(font-size|line-height)$/.test(name) ? pixels(value) : undefined;
    // Text and line height grow with the font size that the user has chosen for the phone.
    if (length !== undefined) css += `${name}:calc(var(--px) * ${length});`;
    else if (name === 'color') css += textColor(value);
    // The text's own colour must come last.
    else if (name.startsWith('background')) css = backgroundColor(value) + css;
    else if (name.startsWith('border')) css += `${name}:${borderColors(value)};`;
    // Lines that can't break would be wider than the screen.
    else if (name === 'white-space')
      css += `${name}:${/^(normal|pre-line|break-spaces)$/i.test(value) ? value : 'pre-wrap'};`;
    else if (/^(margin|padding|text-indent)/.test(name))
      css += `${name}:${value.replace(longLengths, 'min($&, 25vw)')};`;
    // Without a width, the page itself limits how wide a block may get.
    else if (name === 'max-width') css += isLength(value) && !isLength(width) ? `${name}:${value};` : '';
    else if (name === 'width' && isLength(width) && isLength(widest))
      css += `width:min(${value}, ${widest});`;
    else if (name !== 'display' || /^(none|block|inline|inline-block)$/.test(value))
      css += `${name}:${value};`;
  }
  if (shown.size > 5000) shown.clear();
  shown.set(style, css);
  return css;
}
