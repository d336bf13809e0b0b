/*
 * Shows the settings for notebooks: the way to the default notebook, the way to the offline
 * notebooks, and for business accounts a switch for notebooks inside spaces. The default's name
 * comes from a subscription, and the switch reads and writes a user preference, so neither value
 * is stored in the screen. Only the service level is local state, asked for once and used to
 * decide whether the switch is there.
 */
import { useEffect, useState } from 'react';
import { logger } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import {
  gql,
  UserPreferenceKeys,
  UserServiceLevel,
  usePreference,
  userServiceLevelQuery,
  useSubscription,
  useUserPreferences,
} from '../../data';
import { textsOf } from '../../i18n';
import { SettingsRow, useNavigation } from '../../kit';
import { SettingsList } from './SettingsList';

/**
 * The texts come from the same table that the picker for the default notebook uses, so a changed
 * key concerns both screens.
 */
const text = textsOf('NotebookSettings');

const NotebookSettingsSectionKeys = {
  General: 'General',
  Offline: 'Offline',
  NotebooksInSpaces: 'NotebooksInSpaces',
} as const;

/**
 * The label is asked for through a fragment on Notebook, so a default of another type would bring
 * no label.
 */
const defaultNotebookLabelQuery = gql('{ me { defaultNotebook { ... on Notebook { label } } } }');

/**
 * Pairs the stored preference with a function that writes its opposite. The row keeps no copy, so
 * its switch moves when the preference does.
 */
function useNotebookInsideSpacesPreference() {
  const userPrefs = useUserPreferences();
  const { NotebooksInsideSpacesShown } = UserPreferenceKeys;
  const showNotebookInsideSpaces = usePreference(NotebooksInsideSpacesShown, Boolean);
  return {
    showNotebookInsideSpaces,
    // Negates the value from the render in which this function was made: shown as true, a press
    // stores false.
    toggleNotebookInsideSpacesVisibility: () =>
      userPrefs.setValue(!showNotebookInsideSpaces, NotebooksInsideSpacesShown),
  };
}

function OfflineNotebookSettingsRow() {
  const { navigate } = useNavigation<'NotebookSettings'>();
  return (
    <SettingsRow
      text={text('offlineNotebooksTitle')}
      showRightArrow
      onPress={() => navigate('OfflineNotebooksScreen')}
    />
  );
}

function NotebookInSpacesSettingsRow() {
  const { showNotebookInsideSpaces, toggleNotebookInsideSpacesVisibility } =
    useNotebookInsideSpacesPreference();
  return (
    <SettingsRow
      id={NotebookSettingsSectionKeys.NotebooksInSpaces}
      text={text('notebookInsideSpacesTitle')}
      subText={text('notebookInsideSpacesDesc')}
      isSwitch
      isSwitchSelected={showNotebookInsideSpaces}
      showDividerBelow={false}
      onPress={toggleNotebookInsideSpacesVisibility}
    />
  );
}

/** Accounts without spaces have one setting less, and so has everybody until the level is known. */
function useServiceLevel(): UserServiceLevel {
  // Basic also remains when the query fails or answers with nothing, so the switch for spaces
  // stays hidden in those cases.
  const [level, setLevel] = useState<UserServiceLevel>(UserServiceLevel.Basic);
  // Runs once for each mounting. A level that changes while the screen is open is seen only when
  // it is opened again.
  useEffect(() => {
    userServiceLevelQuery.execute().then(
      (answer) => answer && setLevel(answer),
      (error) => logger.error('Could not get service level: ', error),
    );
  }, []);
  return level;
}

export const NotebookSettings: Screen = () => {
  const navigation = useNavigation<'NotebookSettings'>();
  // In a stack of its own the screen has nothing to go back to, so it gets a close button. Within
  // the settings it gets a back button.
  const isAlone = navigation.getParent()?.state.routeName === 'NotebookSettingsStack';
  useBar({ title: text('notebookSettingsTitle'), leading: isAlone ? 'close' : 'back' });
  // The label may be null or not yet loaded. Both end as undefined for the row.
  const { data: label } = useSubscription(defaultNotebookLabelQuery);
  const level = useServiceLevel();
  return (
    <SettingsList>
      <SettingsRow
        id={NotebookSettingsSectionKeys.General}
        text={text('defaultNotebookSettingsRowTitle')}
        selectedOption={label ?? undefined}
        showRightArrow
        onPress={() => navigation.navigate('DefaultNotebookPicker')}
      />
      <OfflineNotebookSettingsRow />
      {level === UserServiceLevel.Business && <NotebookInSpacesSettingsRow />}
    </SettingsList>
  );
};
