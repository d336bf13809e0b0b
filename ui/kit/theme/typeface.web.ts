import type { LetterFace } from '../../../pages/editor/protocol';
import './access.css';
import './selection.css';
import '@fontsource/source-sans-pro/300.css';
import '@fontsource/source-sans-pro/300-italic.css';
import '@fontsource/source-sans-pro/400.css';
import '@fontsource/source-sans-pro/400-italic.css';
import '@fontsource/source-sans-pro/600.css';
import '@fontsource/source-sans-pro/600-italic.css';
import '@fontsource/source-sans-pro/700.css';
import '@fontsource/source-sans-pro/700-italic.css';

// Under way before the first text asks for them.
for (const weight of [400, 600, 700]) document.fonts.load(`${weight} 1em "Source Sans Pro"`).catch(() => {});

/** What people write their notes with besides it: fetched when a text needs it, or a choice that shows it. */
const typefacesOfNotes: Readonly<Record<string, () => Promise<unknown>>> = {
  'Noto Serif': () =>
    Promise.all([
      import('@fontsource/noto-serif/400.css'),
      import('@fontsource/noto-serif/400-italic.css'),
      import('@fontsource/noto-serif/700.css'),
      import('@fontsource/noto-serif/700-italic.css'),
    ]),
  'Roboto Slab': () =>
    Promise.all([import('@fontsource/roboto-slab/400.css'), import('@fontsource/roboto-slab/700.css')]),
  'Dancing Script': () =>
    Promise.all([import('@fontsource/dancing-script/400.css'), import('@fontsource/dancing-script/700.css')]),
  Caveat: () => Promise.all([import('@fontsource/caveat/400.css'), import('@fontsource/caveat/700.css')]),
};
/** Notes name a typeface that few devices have; this one is drawn in its place. */
const standIns: Readonly<Record<string, string>> = { 'Coming Soon': 'Caveat' };
export const loadTypefacesOfNotes = () => Promise.all(Object.values(typefacesOfNotes).map((load) => load()));

/**
 * A typeface's letters in one style; of the app's own, those beyond western Europe. Browsers fetch them for the app as texts
 * need them; a page in a frame of its own has to get them from here.
 */
export async function lettersOf({
  family,
  weight,
  style,
}: Pick<LetterFace, 'family' | 'weight' | 'style'>): Promise<LetterFace[]> {
  const drawn = standIns[family] ?? family;
  const isOfNotes = Object.hasOwn(typefacesOfNotes, drawn);
  if (isOfNotes) await typefacesOfNotes[drawn]!();
  const faces = [...document.styleSheets].flatMap((sheet) =>
    [...sheet.cssRules].flatMap((rule) => {
      if (!(rule instanceof CSSFontFaceRule)) return [];
      const value = (name: string) => rule.style.getPropertyValue(name);
      const file = /url\("?([^")]+\.woff2)/.exec(value('src'))?.[1];
      const unicodeRange = value('unicode-range');
      const isOther =
        value('font-family').replace(/["']/g, '') === drawn &&
        value('font-weight') === weight &&
        value('font-style') === style &&
        (isOfNotes || !/^U\+0+-/i.test(unicodeRange));
      return file && isOther ? [{ url: new URL(file, sheet.href ?? location.href).href, unicodeRange }] : [];
    }),
  );
  return Promise.all(
    faces.map(async ({ url, unicodeRange }) => ({
      data: await (await fetch(url)).arrayBuffer(),
      family,
      weight,
      style,
      unicodeRange,
    })),
  );
}
