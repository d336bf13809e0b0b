import withoutLetters from '@fontsource/source-sans-pro/files/source-sans-pro-greek-ext-400-italic.woff2?inline';
import { uuid } from '../../../core/ids';
import type { LetterFace } from '../protocol';

type Look = Pick<LetterFace, 'weight' | 'style'>;
const missing = new Map<string, Look>();
const keyOf = ({ weight, style }: Look): string => `${weight} ${style}`;

const OTHER_LETTERS = 'U+0100-0130,U+0132-0151,U+0154-02BA,U+0370-052F,U+1E00-1FFF';

type Ask = (name: 'lettersMissing', face: Look) => void;

/**
 * The page brings the letters of western Europe along. For all others it has one empty typeface in each style: as soon as a
 * browser takes one of them up, a text needs such letters, and the app is asked for them.
 */
export function watchLetters(ask: Ask): void {
  // What another page had under the same address would be taken up at once, whatever the text needs.
  const source = `url(${withoutLetters}#${uuid()})`;
  for (const weight of ['400', '600', '700'])
    for (const style of ['normal', 'italic']) {
      const look = { weight, style };
      const face = new FontFace('Source Sans Pro', source, {
        ...look,
        unicodeRange: OTHER_LETTERS,
        display: 'block',
      });
      document.fonts.add(face);
      const take = () => {
        missing.set(keyOf(look), look);
        ask('lettersMissing', look);
      };
      // One that was given up was needed, too.
      face.loaded.then(take, take);
    }
}

/** The app that was asked before may have gone without an answer. */
export function askAgainForLetters(ask: Ask): void {
  for (const face of missing.values()) ask('lettersMissing', face);
}

export function addLetters(faces: readonly LetterFace[]): void {
  for (const { data, ...look } of faces) {
    missing.delete(keyOf(look));
    document.fonts.add(new FontFace('Source Sans Pro', data, look));
  }
}
