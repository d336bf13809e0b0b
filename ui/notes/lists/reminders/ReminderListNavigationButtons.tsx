/*
 * Puts a single overflow button into the bar of the reminders screen, which navigates to an action
 * sheet. Two of the sheet's rows unfold a picker in place, one for what is shown and one for the
 * order, and the third is disabled.
 */
import { useEffectSafeNavMethods, useUserPreferences } from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  type ActionSheetOption,
  HeaderButtonsContainer,
  OptionsIcon,
  OverflowButton,
  SettingsIcon,
  SortIcon,
} from '../../../kit';
import {
  getSortObject,
  NoteListPreviewOptionPicker,
  NoteListSortOptionPicker,
  SortOptionPicker,
} from '../../options';

const text = textsOf('Actions');

/** Opens how the reminders are shown and sorted. */
export function ReminderListNavigationButtons() {
  const { navigate } = useEffectSafeNavMethods();
  const userPrefs = useUserPreferences();
  const { sortKey, rowTitles } = getSortObject('reminderList');
  // A function, called at each press, so the sheet gets freshly made options and not those of an
  // earlier render.
  const data = (): ActionSheetOption[] => [
    {
      key: '1',
      title: text('viewOptionsActionTitle'),
      image: OptionsIcon,
      renderExpandedArea: () => <NoteListPreviewOptionPicker userPrefs={userPrefs} inReminders />,
      expandedAreaHeight: () => NoteListPreviewOptionPicker.reminderHeight,
    },
    {
      key: '2',
      title: text('sortByActionTitle'),
      image: SortIcon,
      renderExpandedArea: () => <SortOptionPicker screenName="reminderList" />,
      // Room for exactly four rows; if the picker gets more or fewer of them, this number has to
      // change too.
      expandedAreaHeight: () => 4 * NoteListSortOptionPicker.rowHeight,
      // Reads the preference when it is called, so the row can name the order that is set by then.
      selectedOption: () => rowTitles(userPrefs.numberFor(sortKey)),
    },
    // There are no settings of reminders to open yet.
    { key: '3', title: text('reminderSettingsActionTitle'), image: SettingsIcon, isDisabled: true },
  ];
  return (
    <HeaderButtonsContainer extraStyles={{ flexGrow: 0 }}>
      <OverflowButton
        accessibilityLabel={translate(I18NTable.ReminderList, 'reminderListOptionsAccessibilityLabel')}
        onPress={() =>
          navigate('ActionSheet', { sections: [{ key: 'main-options', title: null, data: data() }] })
        }
      />
    </HeaderButtonsContainer>
  );
}
