/*
 * Draws one note as a card: a picture or its placeholder on top, then the title, the snippet, and
 * a foot with pills, date and tags. What the card doesn't use for its own look stays together in
 * `row`, which also feeds the thumbnail, the icons and the pills. Whether there is a picture and
 * whether there are pills decides together how much of the snippet is shown. The card keeps no
 * state itself; selection and presses belong to whoever draws it.
 */
import { type ReactNode, useContext } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import {
  CachedImage,
  corners,
  fonts,
  GrowingIcons,
  HalcyonText,
  ImageIcon,
  looks,
  NotebookIcon,
  ProfileImage,
  space,
  useTheme,
} from '../kit';
import { hasReminder, InfoPills } from './NoteListExtraInfoPill';
import {
  FoundText,
  isTitleToCome,
  type ThumbnailProps,
  TitleIcons,
  TitleToCome,
  titleOf,
  useThumbnail,
} from './NoteRows';
import type { RowPresentation } from './presentation';
import { NoteListRowsCommonContext } from './RowsCommon';
import { TagsOnNoteRow } from './TagsOnNoteRow';

/** What a card without a picture has in its place. */
export const NoteCardEmptyImageLayout = { Hide: 0, Placeholder: 1 } as const;
/**
 * It has the same name as the constant, so one import serves as value and as type. The type comes
 * out as `0 | 1`.
 */
export type NoteCardEmptyImageLayout =
  (typeof NoteCardEmptyImageLayout)[keyof typeof NoteCardEmptyImageLayout];

/** Cards of a grid are never narrower. */
export const minCardWidth = 180;

interface Props extends RowPresentation, ThumbnailProps {
  isSelected?: boolean;
  onPress(): void;
  /**
   * This doesn't size the card, which fills its container unless `containerStyle` says otherwise.
   * It only becomes part of the `place` given to the tags, and without it they get none.
   */
  width?: number;
  /**
   * Matters only while there is no thumbnail. `Placeholder` keeps an area as high as a picture, so
   * that cards side by side line up; `Hide` lets the text start at the top.
   */
  emptyImageLayout?: NoteCardEmptyImageLayout;
  /** In place of an icon where there is no picture. */
  emptyPicture?: ReactNode;
  pictureHeight?: number;
  /** On a narrow card the title needs the whole width, and the icons stand at its foot. */
  hasIconsAtFoot?: boolean;
  maxTitleLines?: number;
  lineHeight?: number;
  /** In lists of what others share. */
  notebookLabel?: string;
  profilePhoto?: string;
  /**
   * Comes last in the list of styles and so wins over the card's own, including `flex: 1` and the
   * background that shows a press.
   */
  containerStyle?: StyleProp<ViewStyle>;
}
export function NoteCard({
  isSelected = false,
  onPress,
  emptyImageLayout = NoteCardEmptyImageLayout.Hide,
  emptyPicture,
  pictureHeight = 120,
  hasIconsAtFoot = false,
  maxTitleLines = 2,
  lineHeight = 20,
  notebookLabel,
  profilePhoto,
  containerStyle,
  ...row
}: Props) {
  const { notelist, list } = useTheme();
  const { lineStyle } = useContext(NoteListRowsCommonContext).rowStyles;
  // For the snippet, undefined and null differ: undefined means it is still to come and draws a
  // bar in its place, null means there is none and leaves the space empty. A null `date` leaves
  // out the whole last line, tags included, unless the icons stand there.
  const { title, snippetContent, date, tags, highlightTerms } = row;
  const { thumbnail, onError } = useThumbnail(row);
  // Below a picture, reminder and tasks take the place of the text.
  const hasPicture = thumbnail !== null || emptyPicture !== undefined;
  // A note with 3 tasks and a picture shows no snippet at all; without a picture it gets 5 lines
  // instead of 6. With neither pills nor tasks, a picture still leaves one line. A `tasksTotal` of
  // 0 doesn't count.
  const hasPills = hasReminder(row) || row.tasksTotal > 0;
  // The colour at rest. While a finger is down the highlight replaces it, on a selected card as
  // well.
  const plain = isSelected ? notelist.selectedRowColor : notelist.cardBackgroundColor;
  return (
    <Pressable
      role="button"
      aria-current={isSelected || undefined}
      onPress={onPress}
      style={({ pressed }) => [
        styles.card,
        { backgroundColor: pressed ? list.highlightColor : plain, borderColor: notelist.cardBorderColor },
        containerStyle,
      ]}
    >
      {thumbnail !== null ? (
        <CachedImage
          source={thumbnail}
          onError={onError}
          defaultSource={<View style={{ flex: 1, backgroundColor: notelist.tagBackgroundColor }} />}
          style={[
            styles.picture,
            styles.aboveText,
            { height: pictureHeight, borderBottomColor: notelist.cardBorderColor },
          ]}
        />
      ) : emptyImageLayout === NoteCardEmptyImageLayout.Placeholder ? (
        <View
          style={[
            styles.picture,
            { height: pictureHeight },
            !emptyPicture && [styles.empty, { backgroundColor: notelist.tagBackgroundColor }],
          ]}
        >
          {emptyPicture ?? <ImageIcon size={28} color={notelist.tagTextColor} />}
        </View>
      ) : null}
      <GrowingIcons>
        <View style={styles.texts}>
          {(notebookLabel || profilePhoto) && (
            <View style={styles.line}>
              {profilePhoto && <ProfileImage source={profilePhoto} circleSize={18} />}
              {notebookLabel && <NotebookIcon size={14} color={list.iconTintColor} />}
              <HalcyonText numberOfLines={1} style={[styles.small, { color: list.subtitleColor }]}>
                {notebookLabel}
              </HalcyonText>
            </View>
          )}
          <View style={styles.titleLine}>
            {isTitleToCome(row) ? (
              <TitleToCome lineHeight={lineHeight} />
            ) : (
              <FoundText
                text={titleOf(title)}
                terms={highlightTerms}
                numberOfLines={maxTitleLines}
                style={[fonts.main.semiBold, styles.title, { lineHeight, color: notelist.titleColor }]}
              />
            )}
            {!hasIconsAtFoot && <TitleIcons {...row} lineHeight={lineHeight} />}
          </View>
          {snippetContent === undefined ? (
            <View style={[lineStyle, styles.loading]} />
          ) : hasPicture && hasPills ? null : (
            <View style={styles.ifThereIsRoom}>
              <View style={styles.firstInColumn} />
              {snippetContent !== null && (
                <FoundText
                  text={snippetContent}
                  terms={highlightTerms}
                  style={[styles.snippet, { color: notelist.snippetColor }]}
                  numberOfLines={hasPicture ? 1 : hasPills ? 5 : 6}
                />
              )}
            </View>
          )}
          <View style={[styles.info, hasIconsAtFoot && { marginTop: 'auto' }]}>
            <InfoPills {...row} isShort={hasIconsAtFoot} />
            {(date !== null || hasIconsAtFoot) && (
              <View style={styles.line}>
                <HalcyonText
                  numberOfLines={1}
                  style={[
                    styles.small,
                    // As high as the icons, whether or not there are any.
                    hasIconsAtFoot && { flex: 1, lineHeight },
                    { color: notelist.dateColor },
                  ]}
                >
                  {date}
                </HalcyonText>
                {hasIconsAtFoot && <TitleIcons {...row} lineHeight={lineHeight} />}
                {tags.length > 0 && (
                  <TagsOnNoteRow
                    tags={tags}
                    useSecondaryColor={isSelected}
                    place={row.width === undefined ? undefined : `card ${row.width} ${date}`}
                  />
                )}
              </View>
            )}
          </View>
        </View>
      </GrowingIcons>
    </Pressable>
  );
}

/**
 * `ifThereIsRoom` and `firstInColumn` depend on each other. The first item of a column never
 * wraps, so without the spacer a snippet that is too high would stay and be cut through a line.
 * Behind the spacer it moves to a second column, which the full width of the first pushes outside
 * the box, where `overflow` hides it. `flexShrink` is needed as well: only a box that can get
 * lower than its content makes it wrap. On `title` it lets a long title give way to the icons
 * beside it.
 */
const styles = StyleSheet.create({
  card: { flex: 1, borderWidth: 1, borderRadius: corners.card, overflow: 'hidden' },
  picture: { width: '100%' },
  aboveText: { borderBottomWidth: 1 },
  empty: { alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, paddingHorizontal: space.md, paddingVertical: space.sm },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  titleLine: { flexDirection: 'row', gap: space.sm },
  title: { ...looks.body, flexShrink: 1 },
  /** A text for which there is no room wraps into a second column, out of sight, rather than being cut off. */
  ifThereIsRoom: { flexShrink: 1, flexWrap: 'wrap', overflow: 'hidden' },
  firstInColumn: { width: '100%', height: space.xs },
  snippet: { ...looks.detail, width: '100%' },
  loading: { width: '80%', marginTop: space.sm },
  info: { marginTop: space.sm, gap: space.xs },
  small: looks.small,
});
