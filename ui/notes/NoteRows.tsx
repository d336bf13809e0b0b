import { type ReactNode, useContext, useState } from 'react';
import { I18nManager, Pressable, StyleSheet, View } from 'react-native';
import { withDotsAtLineEnds } from '../../qdml';
import { isRTLText } from '../data/labels';
import { I18NTable, translate } from '../i18n';
import {
  barFontScale,
  CachedImage,
  corners,
  fonts,
  HalcyonText,
  type HalcyonTextProps,
  Highlighter,
  host,
  looks,
  MicrophoneIcon,
  PeopleIcon,
  ShortcutIcon,
  space,
  TasksIcon,
  useFontScale,
  useTheme,
} from '../kit';
import { hasReminder, InfoPills, TasksPill } from './NoteListExtraInfoPill';
import type { RowPresentation } from './presentation';
import { NoteListRowsCommonContext } from './RowsCommon';
import { TagsOnNoteRow } from './TagsOnNoteRow';
import { textWidth } from './textWidth';

/** A short row's content stands so far from its edges. */
export const highlightExtendedMargin = 16;

interface NoteRowProps extends RowPresentation, ThumbnailProps {
  width: number;
  height: number;
  isSelected?: boolean;
  /** There is nothing to see but a sign for it. */
  isRecording?: boolean;
  unselectedBackgroundColor?: string;
  onPress(): void;
}

export const titleOf = (title: string): string =>
  title || translate(I18NTable.NoteEditor, 'untitledNoteLabel');

/** A search may find a note before it knows its title; "Untitled" would be a false one. */
export const isTitleToCome = ({ title, snippetContent }: Pick<RowPresentation, 'title' | 'snippetContent'>) =>
  !title && snippetContent === undefined;
/** Stands in for a title that isn't there yet, as high as one line of it. */
export function TitleToCome({ lineHeight = looks.name.lineHeight }: { lineHeight?: number }) {
  const { lineStyle } = useContext(NoteListRowsCommonContext).rowStyles;
  return (
    <View style={{ width: '55%', height: lineHeight * useFontScale(), justifyContent: 'center' }}>
      <View style={lineStyle} />
    </View>
  );
}

/** Stands beside the first line of a title, however many lines that has. */
function BesideTitle({
  lineHeight = looks.name.lineHeight,
  children,
}: {
  lineHeight?: number;
  children: ReactNode;
}) {
  return <View style={[styles.beside, { height: lineHeight * useFontScale() }]}>{children}</View>;
}
type Marks = Pick<RowPresentation, 'isDefaultTaskNote' | 'isShortcut' | 'isShared'>;
/** What marks a note. */
export function TitleIcons({
  isDefaultTaskNote,
  isShortcut,
  isShared,
  lineHeight,
}: Marks & { lineHeight?: number }) {
  const { list, shortcutColor } = useTheme();
  if (!isDefaultTaskNote && !isShortcut && !isShared) return null;
  return (
    <BesideTitle lineHeight={lineHeight}>
      {isDefaultTaskNote && <TasksIcon size={16} color={list.iconTintColor} />}
      {isShortcut && <ShortcutIcon size={16} color={shortcutColor} />}
      {isShared && <PeopleIcon size={16} color={list.iconTintColor} />}
    </BesideTitle>
  );
}

/**
 * A note has the address of a picture as soon as it has any attachment: only the service knows whether there is one, and
 * may know better once it has more of the note.
 */
export function useThumbnail({ resourceURL, version }: ThumbnailProps) {
  const [missing, setMissing] = useState<string | null>(null);
  const asked = `${version} ${resourceURL}`;
  return { thumbnail: asked === missing ? null : resourceURL, onError: () => setMissing(asked) };
}
export interface ThumbnailProps extends Pick<RowPresentation, 'resourceURL'> {
  /** Changes whenever the service has got more of the note, from this device or another. */
  version?: string;
}

/** The smallest width of the date column. With it, the tags of all rows begin at the same place even if dates are short. */
const smallestDate = 56;
/** The browser may draw a text a fraction of a point wider than it says. */
const dateColumnWidth = (dateWidth: number): number => Math.max(smallestDate, Math.ceil(dateWidth) + 1);

interface Look {
  titleLines: number;
  snippetLines: number;
  /** Widths of the lines that stand in for a text that isn't there yet. */
  loadingLines: readonly `${number}%`[];
  picture: { width: number; height: number };
  top: number;
  /** Between the text, the reminder and the date. */
  gap: number;
}

/** A note's title or text, in which the words that were searched for are marked. */
export function FoundText({
  text,
  terms,
  ...paragraph
}: { text: string; terms: readonly string[] } & Omit<HalcyonTextProps, 'children' | 'onPress'>) {
  const { notelist } = useTheme();
  return (
    <Highlighter
      textToHighlight={withDotsAtLineEnds(text)}
      searchWords={terms}
      isWhole
      highlightStyle={{ backgroundColor: notelist.searchHighlightColor, color: notelist.titleColor }}
      {...paragraph}
    />
  );
}

/** The width of a reminder, alone and with tasks beside it, at the usual font size. */
const reminderWidth = 150;
const reminderAndTasksWidth = 205;
/** The smallest width that a title needs for its words. */
const narrowestTexts = 95;

/**
 * The picture grows with the font size. If that leaves no room for a reminder beside it, the reminder goes below. Then the
 * picture grows no more than bars do, and only as far as there is room.
 */
function arrange(look: Look, width: number, height: number, textScale: number) {
  const { picture, top, gap } = look;
  const beside = width - space.md;
  if (beside - picture.width * textScale >= reminderWidth * textScale)
    return { isNarrow: false, pictureScale: textScale };
  const infoHeight = 2 * looks.detail.lineHeight * textScale + space.xs;
  const pictureScale = Math.min(
    barFontScale,
    textScale,
    (height - top - 2 * gap - infoHeight) / picture.height,
    Math.max(1, (beside - narrowestTexts * textScale) / picture.width),
  );
  return { isNarrow: true, pictureScale };
}

function NoteTextRow({ look, ...row }: NoteRowProps & { look: Look }) {
  const { notelist, list, selectionColor } = useTheme();
  const { lineStyle } = useContext(NoteListRowsCommonContext).rowStyles;
  const { title, snippetContent, date, highlightTerms, isSelected = false } = row;
  const { thumbnail, onError } = useThumbnail(row);
  const plain = isSelected
    ? notelist.selectedRowColor
    : (row.unselectedBackgroundColor ?? notelist.backgroundColor);
  const fontScale = useFontScale();
  const dateWidth = textWidth(date ?? '', looks.detail.fontSize * fontScale);
  const hasPicture = thumbnail !== null || row.isRecording === true;
  const wholeWidth = row.width - 2 * highlightExtendedMargin;
  const textScale = Math.max(1, fontScale);
  const { isNarrow, pictureScale } = hasPicture
    ? arrange(look, wholeWidth, row.height, textScale)
    : { isNarrow: false, pictureScale: 0 };
  const pictureWidth = look.picture.width * pictureScale;
  // If there is only a date, it stays below the title, where the room beside the picture would otherwise be empty.
  const isDateAlone = snippetContent === null && !hasReminder(row) && !row.tasksTotal && !row.tags.length;
  const isInfoBelow = isNarrow && !isDateAlone;
  const infoLineWidth = wholeWidth - (hasPicture && !isInfoBelow ? pictureWidth + space.md : 0);
  const pictureStyle = [
    styles.picture,
    { width: pictureWidth, height: look.picture.height * pictureScale },
    { borderColor: list.dividerColor, marginTop: isNarrow ? look.top : 0 },
  ];
  const areTasksBesideDate =
    date !== null && hasReminder(row) && infoLineWidth < reminderAndTasksWidth * textScale;
  const isToCome = isTitleToCome(row);

  const info = (
    <View style={{ marginTop: look.gap, gap: Math.min(look.gap, space.xs) }}>
      <InfoPills {...row} tasksTotal={areTasksBesideDate ? 0 : row.tasksTotal} />
      {date !== null && (
        <View style={styles.line}>
          <HalcyonText numberOfLines={1} style={[styles.date, { color: notelist.dateColor }]}>
            {date}
          </HalcyonText>
          {areTasksBesideDate && <TasksPill {...row} />}
          {row.tags.length > 0 && (
            <TagsOnNoteRow
              tags={row.tags}
              useSecondaryColor={isSelected}
              place={`${infoLineWidth} ${areTasksBesideDate && row.tasksTotal} ${dateWidth ?? date}`}
              width={
                !host().device.hasMouse && dateWidth !== undefined && !areTasksBesideDate
                  ? infoLineWidth - dateColumnWidth(dateWidth) - space.xs
                  : undefined
              }
            />
          )}
        </View>
      )}
    </View>
  );
  const textsAndPicture = (
    <>
      <View style={[styles.texts, { paddingTop: look.top }]}>
        <View style={[styles.titleLine, !I18nManager.isRTL && isRTLText(title) && styles.fromRight]}>
          {row.isDueTodayReminder && (
            <BesideTitle>
              <View style={[styles.dot, { backgroundColor: selectionColor }]} />
            </BesideTitle>
          )}
          {isToCome ? (
            <TitleToCome />
          ) : (
            <FoundText
              text={titleOf(title)}
              terms={highlightTerms}
              numberOfLines={look.titleLines}
              style={[fonts.main.semiBold, styles.title, { color: notelist.titleColor }]}
            />
          )}
          <TitleIcons {...row} />
        </View>
        {look.snippetLines > 0 &&
          (snippetContent === undefined
            ? look.loadingLines.map((width) => (
                <View key={width} style={[lineStyle, styles.loading, { width }]} />
              ))
            : snippetContent !== null && (
                <FoundText
                  text={snippetContent}
                  terms={highlightTerms}
                  numberOfLines={look.snippetLines}
                  style={[styles.snippet, { color: notelist.snippetColor }]}
                />
              ))}
        {!isInfoBelow && info}
      </View>
      {row.isRecording ? (
        <View
          aria-hidden
          style={[pictureStyle, styles.sign, { backgroundColor: notelist.tagBackgroundColor }]}
        >
          <MicrophoneIcon color={list.iconTintColor} />
        </View>
      ) : thumbnail !== null ? (
        <CachedImage
          source={thumbnail}
          onError={onError}
          // Keeps the picture's place, so that the text beside it doesn't move when it comes.
          defaultSource={
            <View style={[styles.noPicture, { backgroundColor: notelist.tagBackgroundColor }]} />
          }
          // White paper would have none of its own.
          style={pictureStyle}
        />
      ) : null}
    </>
  );
  return (
    <Pressable
      role="button"
      aria-current={isSelected || undefined}
      onPress={row.onPress}
      style={({ pressed }) => [
        styles.row,
        !isNarrow && styles.sideBySide,
        {
          height: row.height,
          backgroundColor: pressed ? list.highlightColor : plain,
          borderBottomColor: list.dividerColor,
        },
      ]}
    >
      {isNarrow ? (
        <>
          <View style={styles.sideBySide}>{textsAndPicture}</View>
          {isInfoBelow && info}
        </>
      ) : (
        textsAndPicture
      )}
    </Pressable>
  );
}

const small = { width: 59, height: 51 };
/** A reminder or tasks take the place of the text. */
export const NoteListShortRow = (row: NoteRowProps) => (
  <NoteTextRow
    {...row}
    look={{
      titleLines: 1,
      snippetLines: row.isReminderExist || row.tasksTotal > 0 ? 0 : 1,
      loadingLines: ['80%'],
      picture: small,
      top: row.imageOrTextEnabled ? 10 : 7,
      gap: space.xs,
    }}
  />
);
const large = { width: 110, height: 115 };
export const NoteListMediumRow = (row: NoteRowProps) => (
  <NoteTextRow
    {...row}
    look={{
      titleLines: row.imageOrTextEnabled ? 2 : 1,
      snippetLines: row.isReminderExist ? 2 : 3,
      loadingLines: ['80%', '40%'],
      picture: large,
      top: 13,
      gap: space.sm,
    }}
  />
);

const styles = StyleSheet.create({
  row: { paddingHorizontal: highlightExtendedMargin, borderBottomWidth: StyleSheet.hairlineWidth },
  sideBySide: { flexDirection: 'row' },
  texts: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  titleLine: { flexDirection: 'row', gap: space.sm },
  fromRight: { flexDirection: 'row-reverse' },
  beside: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  dot: { width: 7, height: 7, borderRadius: corners.thumbnail },
  title: { ...looks.name, flexShrink: 1 },
  /** Read as a paragraph, in its own direction. */
  snippet: { ...looks.body, textAlign: 'auto' },
  loading: { marginTop: space.sm },
  date: { ...looks.detail, minWidth: smallestDate, flexShrink: 0 },
  picture: {
    alignSelf: 'center',
    borderWidth: 1,
    borderRadius: corners.thumbnail,
    marginStart: space.md,
  },
  sign: { alignItems: 'center', justifyContent: 'center' },
  noPicture: { flex: 1, borderRadius: corners.thumbnail },
});
