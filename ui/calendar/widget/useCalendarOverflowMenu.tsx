/*
 * Builds the entries of the calendar's "…" menu from the connection state in the calendar store.
 * There are none while that state is unknown, only one to connect while there is no connection,
 * and the full list otherwise. The view options are a row component of their own: it expands in
 * place and writes the choice to CalendarContext, where other readers of that context find it too.
 */
import { useContext, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CalendarConnectionContext } from '../../app/shell/later';
import { type WidgetOption, WidgetOptionKeys } from '../../home/frame/Widget';
import { textsOf } from '../../i18n';
import {
  ActionSheetButton,
  ActionSheetRowTitle,
  animateNextLayout,
  CalendarIcon,
  ListIcon,
  OptionsIcon,
  RowsIcon,
  SettingsIcon,
  space,
  TimelineIcon,
  useAnyNavigation,
  useTheme,
} from '../../kit';
import { CalendarContext, CalendarView } from '../../services/calendar/CalendarProvider';
import { useCalendarStore } from '../store/useCalendar';

const text = textsOf('CalendarWidget');

/** Hours or a list; the choice counts for Home and for the calendar's own screen. */
function ViewOptionsRow() {
  // The chosen view is kept in the context, so it outlasts this row. Only whether the row is
  // expanded is local, and it starts closed each time the row is mounted.
  const { selectedView, setSelectedView } = useContext(CalendarContext);
  const { actionMenu } = useTheme();
  const [isOpen, setIsOpen] = useState(false);
  // Whatever isn't Timeline counts as the list, so exactly one of the two buttons is selected.
  const isTimeline = selectedView === CalendarView.Timeline;
  const toggle = () => {
    // Comes before the state change, because it is the layout after this call that is animated.
    animateNextLayout(200);
    setIsOpen(!isOpen);
  };
  return (
    <>
      <ActionSheetRowTitle
        image={OptionsIcon}
        title={text('overflowMenuViewOptions')}
        selectedOption={text(isTimeline ? 'overflowMenuTimelineView' : 'overflowMenuListView')}
        onPress={toggle}
      />
      {isOpen && (
        <View style={[styles.views, { backgroundColor: actionMenu.expandedBackgroundColor }]}>
          <ActionSheetButton
            image={TimelineIcon}
            text={text('timelineView')}
            isSelected={isTimeline}
            onPress={() => setSelectedView(CalendarView.Timeline)}
            style={styles.view}
          />
          <ActionSheetButton
            image={RowsIcon}
            text={text('listView')}
            isSelected={!isTimeline}
            onPress={() => setSelectedView(CalendarView.List)}
            style={styles.view}
          />
        </View>
      )}
    </>
  );
}

/** What "…" offers, on Home and on the calendar's own screen. */
export function useCalendarOverflowMenu(hasOpenCalendar = true): readonly WidgetOption[] {
  // All hooks run before the early returns below, so their order stays the same when the
  // connection state changes.
  const { navigate } = useAnyNavigation();
  const { isConnected } = useCalendarStore().use();
  const connection = useContext(CalendarConnectionContext);
  // Undefined is kept apart from false: without this line, the menu would offer to connect before
  // the state is known.
  if (isConnected === undefined) return [];
  if (!isConnected)
    return [
      {
        key: WidgetOptionKeys.ConnectGoogleCalendar,
        title: text('connectGoogleCalendarCta'),
        image: CalendarIcon,
        onDismissAfterPress: () => void connection?.connect(),
      },
    ];
  const open: WidgetOption = {
    key: WidgetOptionKeys.CalendarOpenCalendar,
    title: text('overflowMenuOpenCalendar'),
    image: CalendarIcon,
    isDivider: true,
    onDismissAfterPress: () => navigate('CalendarStack'),
  };
  return [
    ...(hasOpenCalendar ? [open] : []),
    {
      key: WidgetOptionKeys.CalendarChooseCalendars,
      title: text('overflowMenuChooseCalendars'),
      image: ListIcon,
      onDismissAfterPress: () => navigate('CalendarSetupStack'),
    },
    { key: WidgetOptionKeys.CalendarViewOptions, RowComponent: ViewOptionsRow, isDivider: true },
    {
      key: WidgetOptionKeys.CalendarSettings,
      title: text('overflowMenuCalendarSettings'),
      image: SettingsIcon,
      onDismissAfterPress: () => navigate('CalendarSettingsStack'),
    },
  ];
}

const styles = StyleSheet.create({
  views: { flexDirection: 'row', gap: space.lg, padding: space.md },
  view: { flex: 1 },
});
