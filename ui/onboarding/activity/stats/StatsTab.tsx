/*
 * Shows the account's statistics as cards along a scrolling line. Values from useStatistics and
 * the actions built here go into statCards, which decides what there is to show, and StatsCard
 * draws the results in that order. The actions tie the cards' buttons to navigation and to the
 * shell's functions for notes, tags and attachments. A low window swaps the direction of
 * scrolling, of the line and of the cards together, since these styles have to match.
 */
import { useMemo } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useShowNoteEditor, useShowSearchAttachments, useShowTag } from '../../../app/shell/accessors';
import { space, useNavigation, useTheme, useTraitCollection } from '../../../kit';
import { type StatActions, statCards } from './cards';
import { StatsCard } from './StatsCard';
import { useStatistics } from './statistics';

/**
 * Keys into the theme's highlightColors, in the order in which the cards take them.
 */
const colorNames = ['CarrotOrange', 'KeyLimePie', 'Violet', 'OceanBoatBlueLight'] as const;

/** Cards along a line of time: downwards, or sideways in a low window. */
export function StatsTab() {
  const { gamificationStats: colors } = useTheme();
  const { isVerticalSizeCompact: isLow } = useTraitCollection();
  const { push, navigate } = useNavigation<'UserActivityStack'>();
  const showNoteEditor = useShowNoteEditor();
  const showTag = useShowTag();
  const showAttachments = useShowSearchAttachments();
  const actions = useMemo<StatActions>(
    () => ({
      showNote: (id) => void showNoteEditor(id),
      showTags: () => push('TagList', { isBackButtonVisible: true }),
      showTag,
      showAttachments,
      showNotes: () => navigate('NoteList'),
      showNotebooks: () => push('NotebookList', { isBackButtonVisible: true }),
    }),
    [showNoteEditor, showTag, showAttachments, push, navigate],
  );
  const cards = statCards(useStatistics(), actions);
  const line = (
    <ScrollView
      horizontal={isLow}
      style={{ backgroundColor: colors.backgroundColor }}
      contentContainerStyle={isLow ? styles.sideways : styles.downwards}
    >
      <View style={[isLow ? styles.lineAcross : styles.lineDown, { backgroundColor: colors.lineColor }]} />
      <View style={isLow ? styles.row : styles.column}>
        {cards.map((statData, place) => {
          // Keys go by place, so when a card turns up in the middle, the components after it stay
          // mounted and get other data.
          const key = `statCard${place}`;
          // Colours start again after the fourth card: place 5 gives 5 % 4 = 1, KeyLimePie. The
          // remainder stays within the array, which the assertion relies on.
          const color = colors.highlightColors[colorNames[place % colorNames.length]!];
          return <StatsCard key={key} statData={statData} color={color} />;
        })}
      </View>
    </ScrollView>
  );
  // A low window may be lower than a card.
  return isLow ? <ScrollView>{line}</ScrollView> : line;
}

/**
 * Padding of the cards' container, so the line runs on past the last card.
 */
const AFTER_LAST = 80;
/** The cards’ pointers and dots stand there. */
const BESIDE_LINE = 30;
/**
 * The line has no length of its own. It is stretched across the container's direction to the
 * extent of the cards, and the minimum of 100% lets it fill the window when there are few of them.
 */
const styles = StyleSheet.create({
  downwards: { flexDirection: 'row', justifyContent: 'center', minHeight: '100%' },
  lineDown: { width: 2, marginHorizontal: BESIDE_LINE },
  column: { paddingBottom: AFTER_LAST },
  sideways: { flexDirection: 'column', minWidth: '100%' },
  lineAcross: { height: 2, marginVertical: BESIDE_LINE },
  row: { flexDirection: 'row', alignItems: 'flex-start', paddingStart: space.xxxl, paddingEnd: AFTER_LAST },
});
