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

/**
 * The typeface's letters beyond those of western Europe, in one style. Browsers fetch them for the app as texts need them; a
 * page in a frame of its own has to get them from here.
 */
export async function lettersOf(weight: string, style: string): Promise<LetterFace[]> {
  const faces = [...document.styleSheets].flatMap((sheet) =>
    [...sheet.cssRules].flatMap((rule) => {
      if (!(rule instanceof CSSFontFaceRule)) return [];
      const value = (name: string) => rule.style.getPropertyValue(name);
      const file = /url\("?([^")]+\.woff2)/.exec(value('src'))?.[1];
      const unicodeRange = value('unicode-range');
      const isOther =
        value('font-weight') === weight && value('font-style') === style && !/^U\+0+-/i.test(unicodeRange);
      return file && isOther ? [{ url: new URL(file, sheet.href ?? location.href).href, unicodeRange }] : [];
    }),
  );
  return Promise.all(
    faces.map(async ({ url, unicodeRange }) => ({
      data: await (await fetch(url)).arrayBuffer(),
      weight,
      style,
      unicodeRange,
    })),
  );
}
