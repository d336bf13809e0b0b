/*
 * Supplies the header of the notebook list with a create button and an options menu for creating,
 * sorting and settings. Creating is one function shared by the button and the menu entry, and
 * sorting unfolds the picker inside the menu.
 */
import {
  getLoadStartedMeasurementNavParam,
  MetricName,
  UserPreferenceKeys,
  useTransitionSafePush,
  useUserPreferences,
} from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import { PlusIcon, SettingsIcon, SortIcon } from '../../../kit';
import { ListButtons } from '../../options/ListButtons';
import { NotebookListSortOptionPicker, notebookSortTitle } from './NotebookListSortOptionPicker';

const text = textsOf('Actions');
const { NotebookListSortOption: sortKey } = UserPreferenceKeys;

export function NotebookListNavigationButtons() {
  const push = useTransitionSafePush();
  const preferences = useUserPreferences();
  // The metric must be the one that NotebookCreation passes to useLoadStartedMeasurement, or the
  // start and the end of the measurement won't belong together.
  const createNotebook = () =>
    push('NotebookEditingStack', getLoadStartedMeasurementNavParam(MetricName.NotebookCreateLoadStart));
  return (
    <ListButtons
      createLabel={text('newNotebookActionTitle')}
      onCreate={createNotebook}
      optionsLabel={translate(I18NTable.MainNavigation, 'notebookOptionsAccessibilityLabel')}
      options={() => [
        {
          key: 'addNotebookAction',
          title: text('newNotebookActionTitle'),
          image: PlusIcon,
          onDismissAfterPress: createNotebook,
        },
        {
          key: 'sortNotebookByAction',
          title: text('sortByActionTitle'),
          image: SortIcon,
          // A function, so the title comes from the preference at the time of the call and can
          // follow a choice made in the picker.
          selectedOption: () => notebookSortTitle(preferences.numberFor(sortKey)),
          renderExpandedArea: () => <NotebookListSortOptionPicker />,
          // Fixed, while the picker draws a row for each entry of notebookOrders; check this
          // height when adding one.
          expandedAreaHeight: () => 150,
        },
        {
          key: 'notebookSettingsAction',
          title: text('allNotebooksSettingsActionTitle'),
          image: SettingsIcon,
          onDismissAfterPress: () => push('NotebookSettingsStack'),
        },
      ]}
    />
  );
}
