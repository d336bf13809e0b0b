import withoutLetters from '@fontsource/source-sans-pro/files/source-sans-pro-greek-ext-400-italic.woff2?inline';
import { uuid } from '../../../core/ids';
import type { LetterFace } from '../protocol';

type Look = Pick<LetterFace, 'family' | 'weight' | 'style'>;
const missing = new Map<string, Look>();
const keyOf = ({ family, weight, style }: Look): string => `${family} ${weight} ${style}`;

const OTHER_LETTERS = 'U+0100-0130,U+0132-0151,U+0154-02BA,U+0370-052F,U+1E00-1FFF';
const ALL_LETTERS = 'U+0-10FFFF';
/** Those that `fontFamilies` names, and the page's own. */
const typefaces = [
  { family: 'Source Sans Pro', weights: ['400', '600', '700'], hasItalic: true, unicodeRange: OTHER_LETTERS },
  { family: 'Noto Serif', weights: ['400', '700'], hasItalic: true, unicodeRange: ALL_LETTERS },
  ...['Roboto Slab', 'Dancing Script', 'Coming Soon'].map((family) => ({
    family,
    weights: ['400', '700'],
    hasItalic: false,
    unicodeRange: ALL_LETTERS,
  })),
];

/**
 * Call it before a note is shown. Otherwise the browser loads bold letters only when the text needs them: bold words would
 * be invisible for a moment, and a long note would be laid out twice.
 */
export function loadBoldLetters(): void {
  // If loading fails, the browser tries again when the text needs them.
  document.fonts.load('bold 1em "Source Sans Pro"').catch(() => {});
}

type Ask = (name: 'lettersMissing', face: Look) => void;

/**
 * The page has its own typeface only for the letters of western Europe. For all others it declares empty typefaces, one for
 * each style. As soon as the browser loads one of them, the text has such letters, and the app is asked for the real
 * typeface.
 */
export function watchLetters(ask: Ask): void {
  for (const { family, weights, hasItalic, unicodeRange } of typefaces)
    for (const weight of weights)
      for (const style of hasItalic ? ['normal', 'italic'] : ['normal']) {
        // The address must be unique: the browser would load a known one at once, even if the text doesn't need it.
        const source = `url(${withoutLetters}#${uuid()})`;
        const face = new FontFace(family, source, { weight, style, unicodeRange, display: 'block' });
        document.fonts.add(face);
        const look = { family, weight, style };
        const take = () => {
          missing.set(keyOf(look), look);
          ask('lettersMissing', look);
        };
        // If loading it failed, it was needed as well.
        face.loaded.then(take, take);
      }
}

/** The app that was asked before may have closed without an answer. */
export function askAgainForLetters(ask: Ask): void {
  for (const face of missing.values()) ask('lettersMissing', face);
}

export function addLetters(faces: readonly LetterFace[]): void {
  for (const { data, family, ...look } of faces) {
    missing.delete(keyOf({ family, ...look }));
    document.fonts.add(new FontFace(family, data, look));
  }
}
