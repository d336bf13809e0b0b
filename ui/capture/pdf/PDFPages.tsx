/*
 * Shows the pages of an open PDF as one tall column that is moved and enlarged as a whole.
 * `layOut` places the pages in fixed units, `useZoom` supplies the shift and scale, and everything
 * else is derived from these on each render: which pages are drawn, which part of them needs more
 * detail, and what the scroll thumb and page number say.
 */
import { useMemo } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import type { OpenPDF } from '../../../host/types';
import { textsOf } from '../../i18n';
import { host, navBarHeightDefaultAndroid, space, transformOf, useSafeAreaInsets, useZoom } from '../../kit';
import { Passing, Thumb } from '../drawing/Floating';
import { useLingering } from '../drawing/useLingering';
import { layOut, PAGE_WIDTH, type PagePlace, pageInSight, pageMargin } from './pageLayout';

const text = textsOf('NoteEditor');

/** All pages of a file, below each other: they can be moved and enlarged. */
export function PDFPages({ pdf, title }: { pdf: OpenPDF; title: string }) {
  const { Page } = host().pdfs;
  const { places, content: pages } = useMemo(() => layOut(pdf.pages), [pdf]);
  const { width, height } = useWindowDimensions();
  const { top } = useSafeAreaInsets();
  /** Short files begin at the top, too. */
  const room = (pages.width * (height - top - navBarHeightDefaultAndroid)) / width;
  // The column is at least as high as the room below the bar, in layout units. If 1000 of a window
  // 800 wide are left, that is 400 * 1000 / 800 = 500, so a column of 300 is extended to 500.
  const content = { ...pages, height: Math.max(pages.height, Math.floor(room)) };
  const { zoom, frame, isMoving, view } = useZoom({ content, start: 'width', wheel: 'move', largest: 6 });
  const isNumberShown = useLingering(isMoving);
  // What the frame shows, in layout units: with y at -300, a scale of 2 and a frame 800 high, that
  // is 400 units from 150 on.
  const seen = zoom && frame && { top: -zoom.y / zoom.scale, height: frame.height / zoom.scale };
  // The scale at which the column just fills the width of the frame; 1 until the frame has been
  // measured.
  const usual = frame ? frame.width / content.width : 1;

  // Finds the visible part of a page, in the page's own units, so that this part can be drawn
  // again for the current zoom.
  const detailOf = ({ page, top }: PagePlace) => {
    // While things move, the part would be outdated at once, and up to a tenth above the usual
    // scale the page as drawn will do.
    if (!zoom || !frame || isMoving || zoom.scale < usual * 1.1) return undefined;
    const size = pdf.pages[page]!;
    // Screen units for one unit of the page: a page 768 wide at zoom 4 gives 384 * 4 / 768 = 2.
    const scale = (PAGE_WIDTH * zoom.scale) / size.width;
    const [x, y] = [zoom.x + pageMargin * zoom.scale, zoom.y + top * zoom.scale];
    // How much of the page is cut off at the left. With x at -100 and a scale of 2, the part
    // begins at 50.
    const left = Math.max(0, -x / scale);
    const start = Math.max(0, -y / scale);
    // In a frame 800 wide, the view ends at (800 + 100) / 2 = 450, so the part is 400 wide.
    const width = Math.min(size.width, (frame.width - x) / scale) - left;
    const height = Math.min(size.height, (frame.height - y) / scale) - start;
    // Neighbours outside the frame come out with no width or height and get no detail.
    return width > 0 && height > 0
      ? { part: { x: left, y: start, width, height }, zoom: zoom.scale }
      : undefined;
  };
  return (
    <View {...view} role="group" accessibilityLabel={title} style={[styles.fill, view.style]}>
      {zoom && seen && (
        <>
          <View style={[styles.content, content, { transform: transformOf(zoom) }]}>
            {places
              // The neighbours are drawn too, so that they are ready for scrolling.
              .filter(
                ({ top, height }) =>
                  top < seen.top + 1.5 * seen.height && top + height > seen.top - 0.5 * seen.height,
              )
              .map((place) => (
                <View key={place.page} style={[styles.page, { top: place.top }]}>
                  <Page
                    pdf={pdf}
                    page={place.page}
                    width={PAGE_WIDTH}
                    zoom={usual}
                    detail={detailOf(place)}
                  />
                </View>
              ))}
          </View>
          {isNumberShown && <Thumb from={seen.top / content.height} share={seen.height / content.height} />}
          {isNumberShown && places.length > 1 && (
            <View style={styles.number}>
              <Passing>
                {text('imageGalleryNavigationLabel', {
                  CURRENT_IMAGE: pageInSight(places, seen.top, seen.height) + 1,
                  IMAGES_COUNT: places.length,
                })}
              </Passing>
            </View>
          )}
        </>
      )}
    </View>
  );
}

/**
 * The origin has to be the top left corner: `seen` and `detailOf` take the zoom's x and y as the
 * place of that corner.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  // Left and right are the same for fingers in every language.
  content: { position: 'absolute', left: 0, top: 0, transformOrigin: 'top left' },
  page: { position: 'absolute', left: pageMargin },
  number: { position: 'absolute', top: space.xxxl, end: space.lg },
});
