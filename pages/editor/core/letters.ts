import type { LetterFace } from '../protocol';

/**
 * The page brings the letters of western Europe along. For all others it has one empty typeface in each style: as soon as a
 * browser takes one of them up, a text needs such letters, and the app is asked for them.
 */
const missing = new Map<string, Pick<LetterFace, 'weight' | 'style'>>();

type Ask = (name: 'lettersMissing', face: Pick<LetterFace, 'weight' | 'style'>) => void;

export function watchLetters(ask: Ask): void {
  document.fonts.addEventListener('loadingdone', ({ fontfaces }) => {
    for (const { weight, style, unicodeRange } of fontfaces) {
      const key = `${weight} ${style}`;
      if (!unicodeRange.startsWith('U+100-130, U+132') || missing.has(key)) continue;
      missing.set(key, { weight, style });
      ask('lettersMissing', { weight, style });
    }
  });
}

/** The app that was asked before may have gone without an answer. */
export function askAgainForLetters(ask: Ask): void {
  for (const face of missing.values()) ask('lettersMissing', face);
}

export function addLetters(faces: readonly LetterFace[]): void {
  for (const { data, ...look } of faces) {
    missing.delete(`${look.weight} ${look.style}`);
    document.fonts.add(new FontFace('Source Sans Pro', data, look));
  }
}
