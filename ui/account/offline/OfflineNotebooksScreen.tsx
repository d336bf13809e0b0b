/*
 * Lets the person choose whether no, all or selected notebooks are downloaded, and switch single
 * ones in the list below. The choices go to the preferences or the offline context, whose provider
 * then brings the data layer in line; this screen requests no download itself. Whenever something
 * is to be given up, the person is first asked whether its downloaded notes stay, and nothing
 * changes before the answer. The options are the header of the list, so both scroll together.
 */
import { type ReactElement, useCallback, useContext, useState } from 'react';
import { View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import {
  gql,
  notebooksListQuery,
  OfflineNotebooksSetting,
  recordClientEvent,
  UserPreferenceKeys,
  usePreference,
  useSubscription,
  useUserPreferences,
} from '../../data';
import { textsOf } from '../../i18n';
import {
  arrowKeys,
  HalcyonText,
  SettingsRow,
  showAlert,
  showToast,
  space,
  ToastPresenter,
  usePlaceRowHeight,
  useSafeAreaInsets,
  useTheme,
  VirtualList,
} from '../../kit';
import { useToastsHere } from '../settings/useToastsHere';
import { OfflineNotebooksSelectionRow } from './OfflineNotebooksSelectionRow';
import { OfflineNotebooksContext } from './settings';

const text = textsOf('NotebookSettings');
const { NoDownload, DownloadAll, DownloadSelected } = OfflineNotebooksSetting;

const storageFullQuery = gql('{ SyncState { isStorageFull } }');

/**
 * The label is the same for all events of this screen; only the action tells them apart.
 */
const record = (action: string) =>
  recordClientEvent({ category: 'account', action, label: 'settings>offline-notebooks' });

/**
 * A component of its own, because the colour comes from a hook, and `tell` is called from event
 * handlers, where hooks can't run.
 */
function ToastText({ children }: { children: string }) {
  return <HalcyonText style={{ color: useTheme().toast.color }}>{children}</HalcyonText>;
}
const tell = (message: string) => showToast({ data: <ToastText>{message}</ToastText>, position: 'bottom' });

/** Asks whether downloaded notes may stay on the device. One of the two must be chosen, so the question can't be closed. */
const askToClear = (message: string, onAnswer: (clearData: boolean) => void) =>
  showAlert(text('clearDownloads'), message, [
    { text: text('keep'), onPress: () => onAnswer(false) },
    { text: text('clear'), onPress: () => onAnswer(true) },
  ]);

/**
 * The header is shown even if `shouldRenderContents` is false; only the notebooks are left out.
 */
interface AreaProps {
  shouldRenderContents: boolean;
  ListHeaderComponent: ReactElement;
}
function OfflineNotebooksSelectionArea({ shouldRenderContents, ListHeaderComponent }: AreaProps) {
  const { bottom } = useSafeAreaInsets();
  const rowHeight = usePlaceRowHeight();
  const { toggleDownloadNotebook } = useContext(OfflineNotebooksContext);
  const { data: notebooks = [] } = useSubscription(notebooksListQuery);
  // The notebook whose question is open. Its row shows the switch as off meanwhile, though nothing
  // has been changed yet. After the answer, the row follows the real progress again.
  const [hiddenID, setHiddenID] = useState('');
  // `hiddenID` must be among the dependencies, or the rows would go on comparing with an old one
  // and the switch wouldn't react to the question.
  const renderItem = useCallback(
    ({ id, label }: (typeof notebooks)[number]) => (
      <OfflineNotebooksSelectionRow
        notebookID={id}
        title={label}
        isProgressHidden={id === hiddenID}
        onSwitch={(isOn) => {
          // Switching on loses nothing, so there is no question. The toast only says that the
          // request was made: the toggle returns nothing, and its errors go to the log.
          if (isOn) {
            toggleDownloadNotebook(true, id);
            return tell(text('downloadingNotebook', { NOTEBOOK_NAME: label }));
          }
          // Must come before the question, since the row has to look switched off while it is
          // open.
          setHiddenID(id);
          askToClear(text('clearOrKeepNotes'), (clearData) => {
            // If everything was chosen so far, this also turns the setting into
            // `DownloadSelected`, so the choice in the header moves, too.
            toggleDownloadNotebook(false, id, clearData);
            setHiddenID('');
          });
        }}
      />
    ),
    [hiddenID, toggleDownloadNotebook],
  );
  // With `NoDownload` the list is empty but still there, because it carries the options. Without
  // it, the person couldn't choose anything else.
  return (
    <VirtualList
      data={shouldRenderContents ? notebooks : []}
      keyOf={({ id }) => id}
      renderItem={renderItem}
      rowHeight={rowHeight}
      header={ListHeaderComponent}
      contentContainerStyle={{ paddingBottom: bottom + 24 }}
    />
  );
}

export const OfflineNotebooksScreen: Screen = () => {
  useBar({ title: text('offlineNotebooksHeader') });
  const { bgPrimaryColor, list, errorColor } = useTheme();
  const { data: isStorageFull } = useSubscription(storageFullQuery);
  const hasToasts = useToastsHere();
  const userPrefs = useUserPreferences();
  const { setOfflineNBSettingsToNoDownloads } = useContext(OfflineNotebooksContext);
  const setting = usePreference(UserPreferenceKeys.OfflineNotebooks, Number);
  // Only writes the preference. The provider notices the change and adapts the selection.
  // `NoDownload` must not be set this way: the provider would then empty the selection, and an
  // answer to keep the notes would be lost.
  const choose = (next: OfflineNotebooksSetting) =>
    userPrefs.setValue(next, UserPreferenceKeys.OfflineNotebooks);
  // Does nothing if it is chosen already, since there is nothing to ask about. The event is
  // recorded before the answer, so it counts the press. The setting and what happens to the notes
  // are stored together, by the context's method.
  const chooseNone = () => {
    if (setting === NoDownload) return;
    record('offline-notebook-disable');
    askToClear(text('clearOrKeep'), (clearData) => {
      setOfflineNBSettingsToNoDownloads(clearData);
      tell(text('notDownloading'));
    });
  };
  // The provider then marks each notebook it knows as `Download`, so this choice overwrites
  // earlier ones for single notebooks.
  const chooseAll = () => {
    record('set-notebook-offline-all');
    choose(DownloadAll);
    tell(text('downloadingAll'));
  };
  // The selection stays as it is. Coming from `DownloadAll`, three notebooks marked `Download`
  // remain marked, and the person switches off what isn't wanted. Nothing starts or stops by this,
  // so there is no toast.
  const chooseSome = () => {
    record('set-notebook-offline-individual');
    choose(DownloadSelected);
  };
  // The storage warning and the divider depend on the setting: without downloads there is nothing
  // waiting for room, and no list to set apart.
  const options = (
    <View>
      <HalcyonText style={{ padding: space.lg, paddingTop: space.sm, color: list.subtitleColor }}>
        {text('offlineNotebooksDescription')}
      </HalcyonText>
      {isStorageFull && setting !== NoDownload && (
        <HalcyonText role="alert" style={{ padding: space.lg, paddingTop: 0, color: errorColor }}>
          {text('storageFullWaiting')}
        </HalcyonText>
      )}
      <View {...arrowKeys} role="radiogroup" accessibilityLabel={text('offlineNotebooksHeader')}>
        <SettingsRow text={text('doNotDownload')} isSelected={setting === NoDownload} onPress={chooseNone} />
        <SettingsRow text={text('downloadAll')} isSelected={setting === DownloadAll} onPress={chooseAll} />
        <SettingsRow
          text={text('downloadSelected')}
          isSelected={setting === DownloadSelected}
          showDividerBelow={false}
          onPress={chooseSome}
        />
      </View>
      {setting === DownloadSelected && (
        <HalcyonText style={{ padding: space.lg, color: list.subtitleColor }}>
          {text('notInNotebooks')}
        </HalcyonText>
      )}
      {setting !== NoDownload && <View style={{ height: 4, backgroundColor: list.dividerColor }} />}
    </View>
  );
  return (
    <ToastPresenter enabled={hasToasts}>
      <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
        <OfflineNotebooksSelectionArea
          shouldRenderContents={setting !== NoDownload}
          ListHeaderComponent={options}
        />
      </View>
    </ToastPresenter>
  );
};
