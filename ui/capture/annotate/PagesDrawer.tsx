/*
 * Shows a tab that opens and closes a list of small page pictures, and reports a pressed page
 * through onSelect. The drawer itself only keeps whether it is open; the current page and the
 * sheets come from its caller. The list is told the height of each row by a function, so rowHeight
 * has to agree with what Thumbnail lays out: both build on pictureHeight, EDGE and barFontScale.
 */
import { useCallback, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { OpenPDF, PDFPageSize } from '../../../host/types';
import type { Sheets } from '../../editor/attachments/sheet';
import { textsOf } from '../../i18n';
import {
  barFontScale,
  Colors,
  corners,
  HalcyonText,
  host,
  looks,
  shadows,
  space,
  TintedPicture,
  useCloseHandler,
  useFontScale,
  useLatest,
  useTheme,
  VirtualList,
  type VirtualListHandle,
} from '../../kit';
import { ClosePagesIcon, OpenPagesIcon } from '../drawing/icons';

const text = textsOf('Pintle');
const note = textsOf('NoteEditor');

const WIDTH = 132;
const TAB = 32;
const PICTURE = 80;
/**
 * What is left beside the picture, halved: (132 - 32 - 80) / 2 = 10. As padding of a thumbnail, it
 * centres the picture in the list, which is 100 wide.
 */
const EDGE = (WIDTH - TAB - PICTURE) / 2;
const nothing = () => {};

/**
 * Keeps the proportions of the page: one of 200 by 400 becomes 80 * 400 / 200 = 160 high.
 */
const pictureHeight = ({ width, height }: PDFPageSize): number => (PICTURE * height) / width;
/**
 * Pages can have equal sizes, so only the index tells them apart.
 */
const keyOf = (_: PDFPageSize, index: number): string => String(index);

interface Props {
  pdf: OpenPDF;
  sheets: Sheets;
  /**
   * Counts from 0, as does the page given to onSelect. The labels show one more.
   */
  page: number;
  onSelect(page: number): void;
}
/** Small pictures of all pages in a drawer at the start edge. While it is closed, only its tab is visible. */
export function PagesDrawer({ pdf, sheets, page, onSelect }: Props) {
  const [isOpen, setOpen] = useState(false);
  const { bgPrimaryColor, iconTintColor } = useTheme();
  useCloseHandler(isOpen, () => setOpen(false));
  const ground = { backgroundColor: bgPrimaryColor };
  // Read through a ref, so that showCurrent stays the same function when the page changes. React
  // calls a ref callback again when it gets a new one, and the list would then scroll at every
  // page change, not just on opening.
  const current = useLatest(page);
  /** Scrolls so that the current page is below the one before it. */
  const showCurrent = useCallback(
    (list: VirtualListHandle | null) => list?.scrollToIndex(current.current - 1, false),
    [current],
  );
  // The number below a picture grows with the user's font size, but only up to barFontScale.
  // Thumbnail sets the same limit on its text; if the two differed, the rows would be higher or
  // lower than the list expects.
  const numberHeight = looks.small.lineHeight * Math.min(useFontScale(), barFontScale);
  // Picture, number, and padding above and below. With a number 24 high, a page of 200 by 400
  // needs 160 + 24 + 20 = 204.
  const rowHeight = useCallback(
    (size: PDFPageSize) => pictureHeight(size) + numberHeight + 2 * EDGE,
    [numberHeight],
  );
  // Depends on the sheets and the page, because an older function would go on drawing former marks
  // and highlighting the former page.
  const draw = useCallback(
    (_: PDFPageSize, index: number) => (
      <Thumbnail
        pdf={pdf}
        sheets={sheets}
        page={index}
        isCurrent={index === page}
        onPress={() => onSelect(index)}
      />
    ),
    [pdf, sheets, page, onSelect],
  );
  return (
    <View style={styles.drawer}>
      {isOpen ? (
        <View style={[styles.pages, ground]}>
          <HalcyonText look="detail" style={styles.count}>
            {note('imageGalleryNavigationLabel', { CURRENT_IMAGE: page + 1, IMAGES_COUNT: pdf.pages.length })}
          </HalcyonText>
          <VirtualList
            ref={showCurrent}
            data={pdf.pages}
            keyOf={keyOf}
            rowHeight={rowHeight}
            renderItem={draw}
          />
        </View>
      ) : null}
      <Pressable
        role="button"
        aria-expanded={isOpen}
        accessibilityLabel={text('pages')}
        onPress={() => setOpen(!isOpen)}
        style={[styles.tab, ground]}
      >
        <TintedPicture picture={isOpen ? ClosePagesIcon : OpenPagesIcon} tint={iconTintColor} />
      </Pressable>
    </View>
  );
}

interface ThumbnailProps {
  pdf: OpenPDF;
  sheets: Sheets;
  page: number;
  isCurrent: boolean;
  onPress(): void;
}
/**
 * Lays the marks over the picture of the page. They are in the coordinates of the sheet, so they
 * are scaled by its width: on a sheet 400 wide by 80 / 400 = 0.2. A page without a sheet or
 * without marks gets no drawing view.
 */
function Thumbnail({ pdf, sheets, page, isCurrent, onPress }: ThumbnailProps) {
  const { pdfs, drawing } = host();
  const { iconTintColor } = useTheme();
  const sheet = sheets.get(page);
  return (
    <Pressable
      role="button"
      accessibilityLabel={String(page + 1)}
      aria-current={isCurrent}
      onPress={onPress}
      style={[styles.thumbnail, isCurrent && { backgroundColor: Colors.OceanBoatBlueDark }]}
    >
      <View style={[styles.picture, { height: pictureHeight(pdf.pages[page]!) }]}>
        <pdfs.Page pdf={pdf} page={page} width={PICTURE} zoom={1} />
        {sheet?.marks.length ? (
          <drawing.View
            {...sheet}
            isClear
            zoom={{ x: 0, y: 0, scale: PICTURE / sheet.width }}
            isMoving={false}
            accessibilityLabel=""
            onStroke={nothing}
          />
        ) : null}
      </View>
      <HalcyonText
        look="small"
        maxFontSizeMultiplier={barFontScale}
        style={{ color: isCurrent ? Colors.White : iconTintColor }}
      >
        {page + 1}
      </HalcyonText>
    </Pressable>
  );
}

/**
 * With box-none the drawer takes no touches itself, only its tab and list do, so one can draw
 * beside the tab. The picture takes none either, which leaves the press to the whole thumbnail.
 */
const styles = StyleSheet.create({
  drawer: {
    position: 'absolute',
    start: 0,
    top: 0,
    bottom: 0,
    flexDirection: 'row',
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  pages: { width: WIDTH - TAB, height: '100%', ...shadows.middle },
  count: { textAlign: 'center', paddingVertical: space.md },
  thumbnail: { padding: EDGE, alignItems: 'center' },
  picture: { width: PICTURE, pointerEvents: 'none', ...shadows.low },
  tab: {
    width: TAB,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderTopEndRadius: corners.panel,
    borderBottomEndRadius: corners.panel,
    ...shadows.low,
  },
});
