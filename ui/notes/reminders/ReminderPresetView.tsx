/*
 * Lists the preset dates as radio buttons and checks the one that equals the current date. The
 * selection isn't stored: it is worked out from the date prop at each draw, so a date chosen
 * elsewhere can check or uncheck a preset. A press hands the preset's date to the parent, and the
 * selection follows when that date comes back.
 */
import { useEffect } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import { corners, fonts, HalcyonText, ListSectionHeader, looks, space, useTheme } from '../../kit';
import { recordReminderEvent } from './events';
import { type Preset, presetListData } from './presets';

const text = textsOf('Reminders');

/**
 * Keyed by every preset id, so a new id doesn't compile until it has an event here.
 */
const chosenEvents: Record<Preset['id'], string> = {
  Tomorrow: 'select-tomorrow',
  TwoDays: 'select-in-2-days',
  Week: 'select-in-1-week',
  NoDueDate: 'select-no-date',
};

interface ItemProps {
  item: Preset;
  selectId: Preset['id'] | undefined;
  onPress(item: Preset): void;
}
function DataListItem({ item, selectId, onPress }: ItemProps) {
  const { addReminder: theme, list } = useTheme();
  const isSelected = selectId === item.id;
  return (
    <Pressable
      role="radio"
      aria-checked={isSelected}
      onPress={() => onPress(item)}
      style={({ pressed }) => [
        styles.item,
        { borderColor: isSelected ? theme.selectedPresetBorderColor : theme.presetBorderColor },
        pressed && { backgroundColor: list.highlightColor },
      ]}
    >
      <HalcyonText style={[looks.body, isSelected && fonts.main.semiBold, { color: theme.titleColor }]}>
        {item.text}
      </HalcyonText>
    </Pressable>
  );
}

interface Props {
  date: Date | undefined;
  onDateChanged(date: Date | undefined): void;
  hasReminder: boolean;
}
/** Dates that people choose most. */
export function ReminderPresetView({ date, onDateChanged, hasReminder }: Props) {
  // Compares times, as two Date objects are never equal themselves. Tomorrow at 9:00 finds a
  // preset, 9:01 finds none. Without a date both sides are undefined, which selects NoDueDate.
  const selectId = presetListData.find(({ getDate }) => getDate()?.getTime() === date?.getTime())?.id;
  // Follows the selection, not the press: a preset that matches on opening, or through the other
  // pickers, is recorded too.
  useEffect(() => {
    if (selectId) recordReminderEvent(chosenEvents[selectId], hasReminder);
  }, [selectId, hasReminder]);
  const select = ({ id, getDate }: Preset) => {
    // Pressing the selected preset again changes nothing.
    if (id !== selectId) onDateChanged(getDate());
  };
  return (
    <View style={styles.list}>
      <ListSectionHeader title={text('presetSuggestedHeader')} style={styles.header} />
      <View role="radiogroup" aria-label={text('presetSuggestedHeader')} style={styles.items}>
        {presetListData.map((item) => (
          <DataListItem key={item.id} item={item} selectId={selectId} onPress={select} />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  list: { minHeight: 266 },
  header: { borderBottomWidth: 0 },
  items: { paddingHorizontal: space.lg, gap: space.sm },
  item: {
    minHeight: 48,
    paddingHorizontal: space.md,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: corners.thumbnail,
  },
});
