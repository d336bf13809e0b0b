/*
 * Draws one note of a list as a card, a medium row or a short row, and handles pressing and
 * swiping it. The row starts with the label and time that the list knows, then subscribes to the
 * note once the list allows it, and presentationOf turns both into what the layouts show. Rights
 * are asked for only after the first touch, hover or focus, and until they arrive there is nothing
 * to swipe to. PlaceholderRow fills the place of a row that has no id yet.
 */
import { memo, useCallback, useContext, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSubscription } from '../data/client';
import { noteNameQuery, notePermissionQuery, noteRowQuery } from '../data/documents';
import { featuresEnabled } from '../data/features';
import { useToday } from '../data/lifecycle';
import { endMeasurement } from '../data/measurements';
import { useWordlessFiles } from '../data/noteNames';
import { NoteListPreviewEnabledElements, NoteListPreviewType } from '../data/preferences';
import { corners, space, useTheme } from '../kit';
import { NoteCard, NoteCardEmptyImageLayout } from './NoteCard';
import { highlightExtendedMargin, NoteListMediumRow, NoteListShortRow } from './NoteRows';
import { OpenNoteOptions } from './options/OpenNoteOptions';
import { deleteNoteForever, moveNoteToTrash } from './options/removal';
import { presentationOf } from './presentation';
import { NoteListRowsCommonContext, useShouldNoteListRowsSubscribe } from './RowsCommon';
import {
  lookOfSwipeOption,
  type NoteListRowDateType,
  NoteListSwipeOption,
  noteListRowSwipeOptions,
} from './rowOptions';
import { SwipeableRow, useActiveSwipe } from './SwipeableRow';
import { UnsentFlag } from './UnsentFlag';
import { useReportAppUIReadyMetric } from './uiReadyMetric';

interface Props {
  id: string;
  /** What the list knows, until the note itself is there. */
  label: string;
  updated: number;
  type: NoteListPreviewType;
  enabledElements: number;
  dateType: NoteListRowDateType;
  width: number;
  height: number;
  isSelected?: boolean;
  /**
   * Used by the short and medium rows only. The photo and notebook label below go only to the
   * card.
   */
  unselectedBackgroundColor?: string;
  profilePhoto?: string;
  notebookLabel?: string;
  /**
   * Takes the id so that one function can serve all rows. The row is memoized, so a new function
   * at every render of the list would redraw each row.
   */
  onPress(id: string): void;
}

/** A note in a list, in the layout that the user has chosen. */
export const NoteListRow = memo(function NoteListRow({
  id,
  label,
  updated,
  type,
  enabledElements,
  dateType,
  width,
  height,
  isSelected,
  unselectedBackgroundColor,
  profilePhoto,
  notebookLabel,
  onPress,
}: Props) {
  const { searchHighlightTerms, firstNoteLoadedMeasurement, getParam, setParams } =
    useContext(NoteListRowsCommonContext);
  const { closeOpenSwipe } = useActiveSwipe();
  // While this is false the note query is skipped and the row is built from label and updated
  // alone.
  const isFollowed = useShouldNoteListRowsSubscribe();
  // A search word may end in a star, which is taken off for the query: "invo*" is sent as "invo".
  // Without search words the searched variable is left out altogether.
  const { data: note, loading } = useSubscription(
    noteRowQuery,
    {
      id,
      isTasksFeatureEnabled: featuresEnabled.tasks,
      ...(searchHighlightTerms.length > 0 && {
        searched: searchHighlightTerms.map((word) => word.replace(/\*$/, '')),
      }),
    },
    { skip: !isFollowed, isOneOfMany: true },
  );
  useToday();
  // Runs only during a search, and only once the note has arrived and turns out to be untitled.
  // While note is undefined it is skipped too.
  const { data: named } = useSubscription(
    noteNameQuery,
    { id },
    { skip: !note?.isUntitled || searchHighlightTerms.length === 0, isOneOfMany: true },
  );
  // The lines below overwrite fields of the row that comes back, so presentationOf must return a
  // new object each time. In a row, snippetContent undefined means that the text is still to come
  // and draws loading lines; null means that there is none.
  const known = { label, updated };
  const row = presentationOf(known, note, enabledElements, dateType, searchHighlightTerms, named);
  const { kind, name } = useWordlessFiles(id, note);
  if (name) row.title = name;
  // A search also finds notes that are only offered to the user. Their text arrives once they are opened.
  if (isFollowed && !loading && !note && label) Object.assign(row, { title: label, snippetContent: null });
  const { reportAppUIReadyMetric } = useReportAppUIReadyMetric();
  const isLoaded = note !== undefined;
  // Depends on whether the note is there, not on the note itself, so later changes to the note
  // don't report again.
  useEffect(() => {
    if (!isLoaded) return;
    reportAppUIReadyMetric();
    if (firstNoteLoadedMeasurement) endMeasurement(firstNoteLoadedMeasurement);
  }, [isLoaded, firstNoteLoadedMeasurement, reportAppUIReadyMetric]);

  // The row asks what a swipe may do only when a finger touches it: most rows are only looked at.
  const [isTouched, setIsTouched] = useState(false);
  // isTouched is never set back, so the rights stay subscribed for as long as the row is mounted.
  const { data: rights } = useSubscription(notePermissionQuery, { id }, { skip: !isTouched });
  const swipeOptions = note && rights ? noteListRowSwipeOptions(note.inTrash, rights) : 0;
  const [isAsked, setIsAsked] = useState(false);
  const act = useCallback(
    (option: number) => {
      closeOpenSwipe();
      if (option === NoteListSwipeOption.MoveToTrash) void moveNoteToTrash(id);
      if (option === NoteListSwipeOption.DeleteFromTrash)
        deleteNoteForever(id, {
          // The parameter is read when the deletion is done, not when it is asked for, so another
          // note opened in the meantime stays open.
          onDeleted: () => {
            // On a wide window, also closes the note beside the list.
            if (getParam('noteID') === id) setParams({ noteID: null });
          },
        });
      // Mounts OpenNoteOptions, whose onOpened sets this back to false. Otherwise choosing the
      // same option again would change nothing.
      if (option === NoteListSwipeOption.Overflow) setIsAsked(true);
    },
    [closeOpenSwipe, id, getParam, setParams],
  );

  const open = () => {
    closeOpenSwipe();
    onPress(id);
  };
  const { notelist } = useTheme();
  const [timesSent, setTimesSent] = useState(0);
  // useThumbnail remembers a failed picture under this version and its address, so a new version
  // makes it try again. With updated at 1700 it goes from "0 1700" to "1 1700" once UnsentFlag
  // reports a sending, even if updated stays the same.
  const version = `${timesSent} ${note?.updated}`;
  const shared = { ...row, version, width, isSelected, onPress: open };
  const isCard = type === NoteListPreviewType.Card;
  const { Hide, Placeholder } = NoteCardEmptyImageLayout;
  const hasImages = (enabledElements & NoteListPreviewEnabledElements.Images) !== 0;
  // Each type but Small gets the medium row here; for a card this value isn't used.
  const Row = type === NoteListPreviewType.Small ? NoteListShortRow : NoteListMediumRow;
  return (
    <View
      style={isCard && styles.card}
      onTouchStart={() => setIsTouched(true)}
      onPointerEnter={() => setIsTouched(true)}
      onFocus={() => setIsTouched(true)}
    >
      <SwipeableRow
        swipeOptions={swipeOptions}
        lastOption={NoteListSwipeOption.Last}
        buttonPropsForSwipeOption={lookOfSwipeOption}
        onSelectedSwipeOption={act}
      >
        {isCard ? (
          // Its buttons don't show through beside its round corners.
          <View style={{ height, backgroundColor: notelist.backgroundColor }}>
            <NoteCard
              {...shared}
              profilePhoto={profilePhoto}
              notebookLabel={notebookLabel}
              pictureHeight={height / 2}
              emptyImageLayout={hasImages && row.snippetContent === null ? Placeholder : Hide}
            />
          </View>
        ) : (
          <Row
            {...shared}
            isRecording={hasImages && kind === 'audio'}
            height={height}
            unselectedBackgroundColor={unselectedBackgroundColor}
          />
        )}
        <UnsentFlag id={id} onSent={() => setTimesSent((times) => times + 1)} />
      </SwipeableRow>
      {isAsked && note && rights && (
        <OpenNoteOptions id={id} note={note} rights={rights} onOpened={() => setIsAsked(false)} />
      )}
    </View>
  );
});

/**
 * The widths are also the keys of the lines, so no two may be equal.
 */
const widths = ['55%', '80%', '20%'] as const;
/** Takes the place of a row whose page isn't there yet. */
export function PlaceholderRow({ height }: { height: number }) {
  // Outside NoteListRowsCommonProvider this style is empty, and the lines would have neither
  // height nor colour.
  const { lineStyle } = useContext(NoteListRowsCommonContext).rowStyles;
  const { list } = useTheme();
  return (
    <View style={[styles.placeholder, { height, borderBottomColor: list.dividerColor }]}>
      {widths.map((width) => (
        <View key={width} style={[lineStyle, { width }]} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: corners.card, overflow: 'hidden' },
  placeholder: {
    paddingHorizontal: highlightExtendedMargin,
    paddingVertical: space.md,
    justifyContent: 'space-between',
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
});
