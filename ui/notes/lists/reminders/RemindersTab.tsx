/*
 * Shows the notes with reminders as two lists laid over each other, with tabs and a swipe to
 * choose between them. `useRemindersData` supplies both lists, and `RemindersTab` holds the
 * choice, which a press on a tab and a swipe both change through `setChosen`. Both lists stay
 * mounted, and the one not chosen is only hidden. While there are no reminders the tabs are gone
 * and `All` is selected, but the choice is kept and counts again once there are some.
 */
import { useMemo, useState } from 'react';
import { PanResponder, StyleSheet, View } from 'react-native';
import type { Screen } from '../../../app/navigation/routes';
import { useShowNoteEditor } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  column,
  HeaderLarge,
  navBarHeightDefaultAndroid,
  space,
  TabComponent,
  towardsEnd,
  useLatest,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
  useTraitCollection,
} from '../../../kit';
import { NoteList } from '../../NoteList';
import { EmptyReminderListScreen, type ReminderTabName } from './EmptyReminderListScreen';
import { ReminderListNavigationButtons } from './ReminderListNavigationButtons';
import { type RemindersData, useRemindersData } from './useRemindersData';

const text = textsOf('ReminderList');
/**
 * The order matters: a swipe steps through it, and `ReminderTabs` gives the selected tab as an
 * index into it, so the tabs there must be listed in the same order.
 */
const tabNames = ['All', 'Upcoming'] as const;
const SWIPE = 60;

/** A swipe beside the rows, which have swipes of their own, goes to the next tab. */
function useTabSwipe(onSwipe: (step: 1 | -1) => void) {
  // The responder is made once, so it must reach the handler through this ref. Otherwise a swipe
  // would go on counting from the tab that was selected at the first render.
  const latest = useLatest(onSwipe);
  return useMemo(
    () =>
      PanResponder.create({
        // Takes the gesture only if it is clearly sideways: 20 across and 8 down is taken, as 20
        // is more than 16, but 20 across and 12 down is left to the scrolling.
        onMoveShouldSetPanResponder: (_, { dx, dy }) => Math.abs(dx) > 15 && Math.abs(dx) > 2 * Math.abs(dy),
        onPanResponderRelease: (_, { dx }) => {
          // A gesture that was taken but ends within 60 does nothing. Where `towardsEnd()` is 1,
          // ending at -70 gives step 1, the next tab, and ending at 70 gives -1, the one before.
          if (Math.abs(dx) > SWIPE) latest.current(dx * towardsEnd() < 0 ? 1 : -1);
        },
      }).panHandlers,
    [latest],
  );
}

interface TabsProps extends Pick<RemindersData, 'allReminders' | 'upcomingReminders'> {
  selected: ReminderTabName;
  onSelect(tab: ReminderTabName): void;
}
function ReminderTabs({ allReminders, upcomingReminders, selected, onSelect }: TabsProps) {
  // A list that isn't known yet counts as empty, so its tab would say 0.
  const labelOf = (name: string, list: readonly unknown[] = []) =>
    `${name} ${text('tabCount', { TAB_COUNT: list.length })}`;
  return (
    <TabComponent
      accessibilityLabel={translate(I18NTable.Collections, 'reminders')}
      tabs={[
        { id: 'All', tabLabel: labelOf(text('allRemindersTabName'), allReminders) },
        { id: 'Upcoming', tabLabel: labelOf(text('upcomingRemindersTabName'), upcomingReminders) },
      ]}
      defaultSelectedTabId={tabNames.indexOf(selected)}
      marginHorizontal={useNavigation<'ReminderList'>().getParam('horizontalPadding')}
      onNavigate={(id) => onSelect(id as ReminderTabName)}
    />
  );
}

/** All notes with a reminder in one tab, and in another those that are still to come. */
export const RemindersTab: Screen = () => {
  useBar(null);
  const { list } = useTheme();
  const { top } = useSafeAreaInsets();
  const { isVerticalSizeCompact } = useTraitCollection();
  const showNoteEditor = useShowNoteEditor();
  const { response, allReminders, upcomingReminders } = useRemindersData();
  // False while the first answer is awaited as well, so no tabs appear before there is something
  // to count.
  const hasReminders = allReminders !== undefined && allReminders.length > 0;
  const [chosen, setChosen] = useState<ReminderTabName>('All');
  const selected = hasReminders ? chosen : 'All';
  const swipe = useTabSwipe((step) => {
    // Past either end the index finds nothing and the swipe is ignored: from `Upcoming`, step 1
    // leads to index 2, which is undefined. The tabs don't go round in a circle.
    const next = tabNames[tabNames.indexOf(selected) + step];
    if (hasReminders && next) setChosen(next);
  });
  return (
    <View {...swipe} style={[styles.screen, { backgroundColor: list.backgroundColor, paddingTop: top }]}>
      <View style={styles.bar}>
        {!isVerticalSizeCompact && (
          <HeaderLarge title={text('screenTitle')} isBesideButtons style={styles.title} />
        )}
        <View style={styles.buttons}>
          <ReminderListNavigationButtons />
        </View>
      </View>
      {hasReminders && (
        <ReminderTabs {...{ allReminders, upcomingReminders, selected }} onSelect={setChosen} />
      )}
      <View style={{ flex: 1 }}>
        {tabNames.map((name) => (
          // Each tab keeps its place while the other one shows.
          <View
            key={name}
            aria-hidden={name !== selected}
            style={[StyleSheet.absoluteFill, name !== selected && styles.hidden]}
          >
            <NoteList
              isRemindersScreen
              noteSubscription={{ ...response, data: name === 'All' ? allReminders : upcomingReminders }}
              EmptyState={<EmptyReminderListScreen routeName={name} />}
              onOpen={(noteID) => void showNoteEditor(noteID)}
            />
          </View>
        ))}
      </View>
    </View>
  );
};

/**
 * `hidden` keeps the layout of the list and so its place. It must also let touches through, since
 * `Upcoming` lies over `All` and would otherwise catch the presses meant for it.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, ...column },
  bar: { flexDirection: 'row', alignItems: 'flex-start', justifyContent: 'flex-end' },
  title: { flex: 1, paddingBottom: space.md },
  buttons: { height: navBarHeightDefaultAndroid, justifyContent: 'center' },
  hidden: { visibility: 'hidden' as never, pointerEvents: 'none' },
});
