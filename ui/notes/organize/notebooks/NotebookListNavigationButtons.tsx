import {
  getLoadStartedMeasurementNavParam,
  MetricName,
  NotebookListSortOption,
  UserPreferenceKeys,
  useTransitionSafeNavigate,
  useTransitionSafePush,
  useUserPreferences,
} from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  type ActionSheetOption,
  HeaderImageButton,
  OverflowButton,
  PlusIcon,
  SettingsIcon,
  SortIcon,
} from '../../../kit';
import { NotebookListSortOptionPicker, notebookSortTitle } from './NotebookListSortOptionPicker';

const text = textsOf('Actions');
const { NotebookListSortOption: sortKey } = UserPreferenceKeys;

export function NotebookListNavigationButtons() {
  const push = useTransitionSafePush();
  const navigate = useTransitionSafeNavigate();
  const preferences = useUserPreferences();
  const createNotebook = () =>
    push('NotebookEditingStack', getLoadStartedMeasurementNavParam(MetricName.NotebookCreateLoadStart));
  const showOptions = () => {
    const settings: ActionSheetOption = {
      key: 'notebookSettingsAction',
      title: text('allNotebooksSettingsActionTitle'),
      image: SettingsIcon,
      onDismissAfterPress: () => push('NotebookSettingsStack'),
    };
    const data: ActionSheetOption[] = [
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
        selectedOption: () =>
          notebookSortTitle(preferences.numberFor(sortKey, NotebookListSortOption.Default)),
        renderExpandedArea: () => <NotebookListSortOptionPicker />,
        expandedAreaHeight: () => 150,
      },
      settings,
    ];
    navigate({
      routeName: 'ActionSheet',
      params: { sections: [{ key: 'main-options', title: null, data }] },
    });
  };
  return (
    <>
      <HeaderImageButton
        image={PlusIcon}
        accessibilityLabel={text('newNotebookActionTitle')}
        onPress={createNotebook}
      />
      <OverflowButton
        accessibilityLabel={translate(I18NTable.MainNavigation, 'notebookOptionsAccessibilityLabel')}
        onPress={showOptions}
      />
    </>
  );
}
