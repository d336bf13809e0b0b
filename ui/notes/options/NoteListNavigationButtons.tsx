import { createLogger } from '../../../core/logger';
import type { Navigation } from '../../base/navigation';
import { type NoteListQuery, useUserPreferences } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { HeaderImageButton, OverflowIcon, useWork } from '../../kit';
import { createNoteListOptionSections } from './createNoteListOptionSections';

const logger = createLogger('ui');

interface Props {
  query: NoteListQuery;
  /** The reminders of the list are shown. */
  inTabReminder: boolean;
  navigation: Pick<Navigation, 'push' | 'pop' | 'navigate'>;
  /** Takes the list that comes into this one's place. */
  onModalReturned?: (query: NoteListQuery) => void;
}
/** What stands at the end of a list's bar: the way to all that can be done with the list. */
export function NoteListNavigationButtons({ query, inTabReminder, navigation, onModalReturned }: Props) {
  const userPrefs = useUserPreferences();
  const [open] = useWork(async () => {
    try {
      const list = { navigation, userPrefs, onModalReturned };
      const sections = await createNoteListOptionSections(query, inTabReminder, list);
      navigation.navigate('ActionSheet', { sections });
    } catch (error) {
      logger.error('Failed to show the options of a list: ', error);
    }
  });
  return (
    <HeaderImageButton
      image={OverflowIcon}
      accessibilityLabel={translate(I18NTable.NoteList, 'noteListOptionsAccessibilityLabel')}
      onPress={open}
    />
  );
}
