/*
 * Draws the list of filter kinds from a fixed table and keeps no state: what is set comes in
 * through props, and presses leave through callbacks. Rows that aren't hidden take their name and
 * icon from the table, and a text or a count looked up by kind. The reminder row is wired to a
 * switch, the others to navigation. One row component lays out both forms and rearranges itself in
 * large type.
 */
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { type TextKey, textsOf } from '../../../i18n';
import {
  ArrowRightIcon,
  AttachmentIcon,
  BadgeCount,
  CalendarIcon,
  GrowingIcons,
  HalcyonSwitch,
  HalcyonText,
  type IconComponent,
  NotebookIcon,
  ReminderIcon,
  space,
  TagIcon,
  useIsTypeLarge,
  useTheme,
} from '../../../kit';
import { FilterMainRowType } from './kinds';

const text = textsOf('FilterNotes');

/**
 * The order here is the order on screen. The updated date has to stay last, because its divider is
 * left out by kind and not by position.
 */
const rows: readonly (readonly [FilterMainRowType, TextKey<'FilterNotes'>, IconComponent])[] = [
  [FilterMainRowType.Reminder, 'filterTypeReminders', ReminderIcon],
  [FilterMainRowType.Tag, 'filterTypeTags', TagIcon],
  [FilterMainRowType.LocatedIn, 'filterTypeLocatedIn', NotebookIcon],
  [FilterMainRowType.Contains, 'filterTypeContains', AttachmentIcon],
  [FilterMainRowType.CreatedDate, 'filterTypeCreatedDate', CalendarIcon],
  [FilterMainRowType.UpdatedDate, 'filterTypeUpdatedDate', CalendarIcon],
];

interface Props {
  navigateToFilterScreen(kind: FilterMainRowType): void;
  rowsToHide?: readonly FilterMainRowType[];
  /**
   * The screen keeps no copy of this, so the parent has to pass the new value after a press for
   * the switch to show it.
   */
  reminderSwitchValue: boolean;
  onPressReminderSwitchValue(isOn: boolean): void;
  locatedInLabel?: string;
  createdLabel?: string;
  updatedLabel?: string;
  tagCount: number;
  containsCount: number;
}
/** By what a search can be narrowed down, and what is set. */
export function FilterNotesMainScreen({
  navigateToFilterScreen,
  rowsToHide = [],
  reminderSwitchValue,
  onPressReminderSwitchValue,
  locatedInLabel,
  createdLabel,
  updatedLabel,
  tagCount,
  containsCount,
}: Props) {
  const shown = rows.filter(([kind]) => !rowsToHide.includes(kind));
  // A kind without an entry, or with an undefined label, gives the row no text, and it falls back
  // to a badge or an arrow.
  const labels: Partial<Record<FilterMainRowType, string>> = {
    [FilterMainRowType.LocatedIn]: locatedInLabel,
    [FilterMainRowType.CreatedDate]: createdLabel,
    [FilterMainRowType.UpdatedDate]: updatedLabel,
  };
  // A count of 0 and a missing entry look the same in the row, where the count defaults to 0.
  const counts: Partial<Record<FilterMainRowType, number>> = {
    [FilterMainRowType.Tag]: tagCount,
    [FilterMainRowType.Contains]: containsCount,
  };
  // The theme hook is called inside the JSX, so no early return may be put before this one: hooks
  // have to run in the same order on each render.
  return (
    <ScrollView
      bounces={false}
      showsVerticalScrollIndicator={false}
      style={{ backgroundColor: useTheme().list.backgroundColor }}
    >
      {shown.map(([kind, key, Icon]) => (
        <FilterMainScreenRow
          key={kind}
          label={text(key)}
          Icon={Icon}
          showDivider={kind !== FilterMainRowType.UpdatedDate}
          rightLabel={labels[kind]}
          count={counts[kind]}
          {...(kind === FilterMainRowType.Reminder
            ? { hasSwitch: true, switchValue: reminderSwitchValue, onPress: onPressReminderSwitchValue }
            : { onPress: () => navigateToFilterScreen(kind) })}
        />
      ))}
    </ScrollView>
  );
}

interface RowProps {
  label: string;
  /** `isOn` is the new state of the row's switch, if it has one. */
  onPress(isOn: boolean): void;
  showDivider?: boolean;
  Icon: IconComponent;
  hasSwitch?: boolean;
  switchValue?: boolean;
  disableSwitching?: boolean;
  rightLabel?: string;
  count?: number;
}
/**
 * What stands at the end tells what is set: a tag count of 3 gives a badge and no arrow, while 0
 * gives the arrow alone, as there is then no label, badge or switch.
 */
function FilterMainScreenRow({
  label,
  onPress,
  showDivider = true,
  Icon,
  hasSwitch = false,
  switchValue = false,
  disableSwitching,
  rightLabel,
  count = 0,
}: RowProps) {
  const { list } = useTheme();
  const isLarge = useIsTypeLarge();
  // Built before the wrapper is chosen, so that both kinds of row share one layout. Wrapping needs
  // large type and also a label or a switch; a row that ends in a badge or an arrow stays on one
  // line.
  const content = (
    <GrowingIcons>
      <Icon color={list.titleColor} />
      <View
        style={[
          styles.content,
          isLarge && (rightLabel || hasSwitch) && styles.wrapping,
          showDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor },
        ]}
      >
        <HalcyonText
          look="name"
          numberOfLines={2}
          style={[isLarge ? styles.large : styles.label, { color: list.titleColor }]}
        >
          {label}
        </HalcyonText>
        <View style={[styles.end, isLarge && styles.whole, hasSwitch && styles.atEdge]}>
          {rightLabel && (
            <HalcyonText look="body" numberOfLines={1} style={{ color: list.subtitleColor }}>
              {rightLabel}
            </HalcyonText>
          )}
          {count > 0 && <BadgeCount count={count} />}
          {hasSwitch && (
            <HalcyonSwitch
              isSmall
              value={switchValue}
              disabled={disableSwitching}
              onValueChange={onPress}
              accessibilityLabel={label}
              style={styles.switch}
            />
          )}
          {!hasSwitch && !rightLabel && count === 0 && <ArrowRightIcon color={list.subtitleColor} />}
        </View>
      </View>
    </GrowingIcons>
  );
  // Only the switch itself can be pressed, not the row.
  if (hasSwitch) return <View style={styles.row}>{content}</View>;
  // Without a switch there is no new state to report. The `true` only fills the shared signature,
  // and the navigating handlers ignore it.
  return (
    <Pressable role="button" hitSlop={10} onPress={() => onPress(true)} style={styles.row}>
      {content}
    </Pressable>
  );
}

/**
 * In normal type the name keeps up to 70% of the width and the end part gives way; in large type
 * it is the other way round, and the name shrinks. The auto margin holds a switch at the far edge
 * even when it has wrapped to a line of its own, where space-between would leave it at the start.
 */
const styles = StyleSheet.create({
  row: { minHeight: 50, flexDirection: 'row', alignItems: 'center', paddingStart: space.lg },
  content: {
    flex: 1,
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.lg,
    marginStart: space.lg,
    paddingVertical: space.sm,
    paddingEnd: space.lg,
  },
  label: { maxWidth: '70%', flexShrink: 0 },
  large: { maxWidth: '100%', flexShrink: 1 },
  end: { flexDirection: 'row', alignItems: 'center', flexShrink: 1 },
  whole: { maxWidth: '100%', flexShrink: 0 },
  atEdge: { marginStart: 'auto' },
  // With large type, a date gets its own line, so that it isn't cut. So does a switch next to a word that needs the room.
  wrapping: { flexWrap: 'wrap', alignContent: 'center', rowGap: 0 },
  // The area for the finger is higher than the row, which stays as high as the others.
  switch: { marginVertical: -space.sm },
});
