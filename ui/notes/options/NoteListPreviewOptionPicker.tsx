/*
 * Lets the user choose the layout of the rows in note lists and which elements of a note they
 * show. Both choices live in the user preferences: a press writes one, and useStored supplies the
 * current value for the selected marks. The enabled elements share one number as bit flags. A
 * change of layout is reported by a listener on the preference, a change of elements by the press
 * handler itself. Heights set on the function tell a sheet how much room to give.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { createLogger } from '../../../core/logger';
import {
  NoteListPreviewEnabledElements as Element,
  NoteListPreviewEnabledAction,
  NoteListPreviewType,
  NoteListPreviewTypeEventAction,
  recordClientEvent,
  UserPreferenceKeys,
  type UserPreferences,
} from '../../data';
import { textsOf } from '../../i18n';
import {
  ActionSheetButton,
  ActionSheetSublist,
  ActionSheetSublistRow,
  CardsIcon,
  LargeRowsIcon,
  SmallRowsIcon,
  space,
} from '../../kit';
import { useStored, useStoredEvent } from './useStored';

const logger = createLogger('ui');
const text = textsOf('Actions');
const { NoteListPreviewType: typeKey, NoteListPreviewEnabledElements: elementsKey } = UserPreferenceKeys;

const layouts = [
  { type: NoteListPreviewType.Small, title: 'noteListSmallViewOption', image: SmallRowsIcon },
  { type: NoteListPreviewType.Medium, title: 'noteListLargeViewOption', image: LargeRowsIcon },
  { type: NoteListPreviewType.Card, title: 'noteListCardViewOption', image: CardsIcon },
] as const;
/**
 * Looked up by the stored number, so a value without an entry gives undefined, which is logged
 * instead of recorded.
 */
const layoutActions: Readonly<Record<number, NoteListPreviewTypeEventAction>> = {
  [NoteListPreviewType.Small]: NoteListPreviewTypeEventAction.Small,
  [NoteListPreviewType.Medium]: NoteListPreviewTypeEventAction.Medium,
  [NoteListPreviewType.Card]: NoteListPreviewTypeEventAction.Card,
};

const previewElementOptions = [
  { key: Element.Images, title: 'noteListShowImagesOption' },
  { key: Element.BodyText, title: 'noteListShowTextOption' },
  { key: Element.Tags, title: 'noteListShowTagsOption' },
] as const;
const previewElementReminderOptions = [
  ...previewElementOptions,
  { key: Element.Reminders, title: 'noteListShowRemindersOption' },
] as const;

const record = (action: string) =>
  recordClientEvent({ category: 'note-list', action, label: 'note-list>header-overflow' });
/**
 * Reports images and body text; Tags and Reminders match neither test and send no event.
 */
function recordNoteListChangePreview(element: number, isOn: boolean): void {
  const { ImagesOn, ImagesOff, SnippetOn, SnippetOff } = NoteListPreviewEnabledAction;
  if (element === Element.Images) record(isOn ? ImagesOn : ImagesOff);
  if (element === Element.BodyText) record(isOn ? SnippetOn : SnippetOff);
}

interface Props {
  userPrefs: UserPreferences;
  /** The rows are those of reminders, and no other option tells whether completed ones are shown. */
  inReminders?: boolean;
  style?: StyleProp<ViewStyle>;
}
/** How the rows of all lists of notes look, and what they show of a note. */
export function NoteListPreviewOptionPicker({ userPrefs, inReminders = false, style }: Props) {
  const readType = () => userPrefs.numberFor(typeKey);
  const readElements = () => userPrefs.numberFor(elementsKey);
  const type = useStored({ userPrefs, key: typeKey }, readType);
  const elements = useStored({ userPrefs, key: elementsKey }, readElements);
  // Reads the preference anew in the listener, since `type` belongs to the last render and may
  // still be the old layout.
  useStoredEvent(userPrefs, [typeKey], () => {
    const action = layoutActions[readType()];
    if (action) record(action);
    else logger.warn('No action given for this GA event');
  });
  const onPressEnableElementRow = (element: number) => {
    // XOR flips the one bit and keeps the others: if 0b101 is stored and the element's bit is
    // 0b100, next is 0b001, and a further press gives 0b101 again. It starts from the stored
    // number, not from the one last rendered.
    const next = readElements() ^ element;
    userPrefs.setValue(next, elementsKey);
    // Tests the bit in the new number, so the event tells the state after the press.
    recordNoteListChangePreview(element, (next & element) !== 0);
  };
  const rows = inReminders ? previewElementReminderOptions : previewElementOptions;
  // These are assigned further down when the module loads, which is before any render can read
  // them.
  const { height, reminderHeight } = NoteListPreviewOptionPicker;
  return (
    <View style={[{ minHeight: inReminders ? reminderHeight : height }, style]}>
      <View style={styles.layouts}>
        {layouts.map((layout) => (
          <ActionSheetButton
            key={layout.type}
            text={text(layout.title)}
            image={layout.image}
            isSelected={layout.type === type}
            onPress={() => userPrefs.setValue(layout.type, typeKey)}
          />
        ))}
      </View>
      <ActionSheetSublist
        items={rows}
        titleForRow={(row) => text(rows[row]!.title)}
        selectedOptions={rows.map(({ key }) => key).filter((element) => (elements & element) !== 0)}
        onPressRow={(_, element) => onPressEnableElementRow(element)}
      />
    </View>
  );
}
/**
 * Serves as the minimum height of the layout buttons and as a part of the heights below; changing
 * it here keeps the two in step.
 */
const topOptionsHeight = 100;
const rowHeight = ActionSheetSublistRow.defaultHeight;
/** How high the area is that a sheet opens for it. */
NoteListPreviewOptionPicker.topOptionsHeight = topOptionsHeight;
// With three element rows and, say, a row height of 50, this is 100 + 3 * 50 = 250; the variant
// for reminders has a fourth row and would be 300.
NoteListPreviewOptionPicker.height = topOptionsHeight + previewElementOptions.length * rowHeight;
NoteListPreviewOptionPicker.reminderHeight =
  topOptionsHeight + previewElementReminderOptions.length * rowHeight;

const styles = StyleSheet.create({
  layouts: {
    minHeight: topOptionsHeight,
    flexDirection: 'row',
    alignItems: 'center',
    padding: space.sm,
  },
});
