/*
 * Shows one page of a PDF as a whole picture, with a sharper picture of a part laid over it if
 * `detail` asks for one. Both canvases are filled by the same hook, which draws again when the
 * file, page, part or scale changes and ignores pictures that come too late. The page's text is
 * fetched separately and becomes the label.
 */
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import type { PDFBox, PDFPageProps } from '../../types';

/** Draws a part of the page into the canvas. Until that is done, the canvas keeps its old picture. */
function useDrawn({ pdf, page }: PDFPageProps, part: PDFBox | undefined, scale: number) {
  const canvas = useRef<HTMLCanvasElement>(null);
  // Taken apart into numbers, since callers pass a new object at each rendering, and the effect
  // would otherwise run each time. Without a part, the width of 0 stops the effect.
  const { x, y, width, height } = part ?? { x: 0, y: 0, width: 0, height: 0 };
  useEffect(() => {
    if (!width) return;
    const end = new AbortController();
    pdf.draw(page, { part: { x, y, width, height }, scale, signal: end.signal }).then(
      (picture) => {
        const { current } = canvas;
        // Setting the size of a canvas clears it, so this waits until the new picture is there to
        // be drawn at once.
        if (current && !end.signal.aborted) {
          current.width = picture.width;
          current.height = picture.height;
          current.getContext('2d')!.drawImage(picture as ImageBitmap, 0, 0);
          current.style.visibility = 'visible';
        }
        // Closed even if it came too late to be shown, since a bitmap holds its memory until then.
        picture.close();
      },
      // The page stays white if the file was closed or is damaged.
      () => {},
    );
    return () => end.abort();
  }, [pdf, page, x, y, width, height, scale]);
  return canvas;
}

export function Page(props: PDFPageProps) {
  const { pdf, page, width, zoom, detail } = props;
  const size = pdf.pages[page]!;
  const scale = width / size.width;
  // Pixels for each point of the page: 600 points shown 300 wide, at zoom 2 on a screen with ratio
  // 2, give 0.5 * 2 * 2 = 2, a picture 1200 wide.
  const whole = useDrawn(props, { x: 0, y: 0, ...size }, scale * zoom * devicePixelRatio);
  const sharp = useDrawn(props, detail?.part, scale * (detail?.zoom ?? 1) * devicePixelRatio);
  const { part } = detail ?? {};
  const [text, setText] = useState('');
  useEffect(() => {
    // The text is for screen readers. The file may have been closed meanwhile.
    pdf.textOf(page).then(setText, () => {});
  }, [pdf, page]);
  // The key gives a moved part a new, hidden canvas, so the old picture never appears in the new
  // place.
  return (
    <div
      role="img"
      aria-label={text.trim() || String(page + 1)}
      style={{ ...styles.page, width, height: size.height * scale }}
    >
      <canvas ref={whole} style={styles.whole} />
      {part && (
        <canvas
          ref={sharp}
          key={[part.x, part.y, part.width].join()}
          style={{
            ...styles.detail,
            left: part.x * scale,
            top: part.y * scale,
            width: part.width * scale,
            height: part.height * scale,
          }}
        />
      )}
    </div>
  );
}

const styles = {
  page: { position: 'relative', background: 'white', overflow: 'hidden' },
  whole: { width: '100%', height: '100%', display: 'block', visibility: 'hidden' },
  detail: { position: 'absolute', visibility: 'hidden' },
} satisfies Record<string, CSSProperties>;
