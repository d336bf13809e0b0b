import { type ReactNode, useEffect, useRef, useState } from 'react';
import { MultiError, StorageError } from '../../../core/errors';
import { logger } from '../../../core/logger';
import {
  gql,
  notebookAcceptInviteMutation,
  OfflineNotebooksSetting,
  UserPreferenceKeys,
  type UserPreferences,
  usePreference,
  useUserPreferences,
} from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { showAlert } from '../../kit';
import { OfflineNotebookPreference, OfflineNotebooksContext, type OfflineSelection } from './settings';
import { type OfflineNotebookEntry, useOfflineNotebooks } from './useOfflineNotebooks';

const { OfflineNotebooks, SelectedOfflineNotebooks } = UserPreferenceKeys;
const { NoDownload, DownloadAll, DownloadSelected } = OfflineNotebooksSetting;
const { DoNotDownloadClearData, Download, DoNotDownloadKeepData } = OfflineNotebookPreference;

const notebookPartialQuery = gql('query ($id: String!) { Notebook(id: $id) { isPartialNotebook } }');
const notebookToggleAvailableOfflineMutation = gql(
  `mutation ($id: String!, $setOffline: Boolean!, $clearData: Boolean) {
  notebookToggleAvailableOffline(id: $id, setOffline: $setOffline, clearData: $clearData) { success }
}`,
);
const notebooksKeepAllOfflineMutation = gql(
  'mutation ($keepAll: Boolean) { notebooksKeepAllOffline(keepAll: $keepAll) { success } }',
);

/** Brings what the data layer keeps on the device in line with what the person has chosen. */
class OfflineSelectionStore {
  private readonly prefs: UserPreferences;
  private lastSetting: number;
  /** Changes that were requested, but that the data layer hasn't shown yet. */
  private readonly pendingToggles = new Map<string, 'waitingForOn' | 'waitingForOff'>();
  /** Notebooks whose change has failed. Choosing them again is a new try. */
  private readonly failed = new Set<string>();
  /**
   * Notebooks that were joined, or can't be. If everything is chosen, each update would otherwise join them again until the
   * list shows the result.
   */
  private readonly joined = new Set<string>();
  /** Notebooks that are being marked because everything is chosen. An update in between must not request them again. */
  private readonly underWay = new Set<string>();
  private isFullTold = false;
  /** What the data layer was told last: whether to keep everything, or only marked notebooks. */
  private toldToKeepAll: boolean | undefined;

  constructor(prefs: UserPreferences) {
    this.prefs = prefs;
    this.lastSetting = this.setting;
  }

  private get setting(): number {
    return this.prefs.numberFor(OfflineNotebooks);
  }
  /** Always read from the preferences, since several changes may run at the same time. */
  private get selection(): OfflineSelection {
    return (this.prefs.valueFor(SelectedOfflineNotebooks) ?? {}) as OfflineSelection;
  }
  private store(selection: OfflineSelection): void {
    this.prefs.setValue(selection, SelectedOfflineNotebooks);
  }

  readonly toggleDownloadNotebook = (download: boolean, notebookId: string, clearData = true): void => {
    this.toggle(download, notebookId, clearData).catch((error) => logger.error('Error toggling:', error));
  };
  private async toggle(
    download: boolean,
    notebookId: string,
    clearData: boolean,
    mayJoin = true,
  ): Promise<void> {
    const isOffered = await notebookPartialQuery.execute({ id: notebookId });
    if (isOffered && !mayJoin) return;
    const id = isOffered ? await this.join(notebookId) : notebookId;
    if (id === null) return;
    const choice = this.selection[notebookId];
    const isMet = download
      ? choice === Download
      : clearData
        ? choice === undefined || choice === DoNotDownloadClearData
        : choice === DoNotDownloadKeepData;
    const isNewTry = this.failed.delete(id);
    if (isMet && !isNewTry) return;
    if (!download && this.setting === DownloadAll) {
      this.prefs.setValue(DownloadSelected, OfflineNotebooks);
    }
    this.pendingToggles.delete(notebookId);
    const { [id]: _, ...others } = this.selection;
    if (download) this.store({ ...others, [id]: Download });
    else this.store(clearData ? others : { ...others, [id]: DoNotDownloadKeepData });
  }
  /** A notebook that was only shared must be joined before it can be downloaded. Returns the id of the joined notebook. */
  private async join(notebook: string): Promise<string | null> {
    this.joined.add(notebook);
    try {
      const { success, result } = await notebookAcceptInviteMutation.execute({ notebook });
      if (success && result) return result;
      showAlert(
        translate(I18NTable.SharedWithMe, 'noAccessAlertTitleNotebook'),
        translate(I18NTable.SharedWithMe, 'noAccessAlertMessageNotebook'),
      );
      logger.warn('notebookAcceptInviteMutation unsuccessful');
    } catch (error) {
      this.joined.delete(notebook);
      logger.warn('Could not accept invite in notebook list: ', error);
    }
    return null;
  }

  readonly setOfflineNBSettingsToNoDownloads = (clearData: boolean): void => {
    this.lastSetting = NoDownload;
    this.prefs.setValue(NoDownload, OfflineNotebooks);
    this.store(
      clearData
        ? {}
        : Object.fromEntries(Object.keys(this.selection).map((id) => [id, DoNotDownloadKeepData])),
    );
  };

  followSetting(view: readonly OfflineNotebookEntry[] | undefined): void {
    const { setting } = this;
    if (setting === this.lastSetting) return;
    this.lastSetting = setting;
    if (setting === NoDownload) {
      logger.warn(
        'Offline Notebooks warning: Please use setSettingsToNoDownloads unless downloaded data should automatically clear.',
      );
      this.store({});
    } else if (setting === DownloadAll)
      this.store(Object.fromEntries((view ?? []).map(({ id }) => [id, Download])));
  }

  reconcile(view: readonly OfflineNotebookEntry[] | undefined): void {
    const { selection, setting, pendingToggles } = this;
    if (view) this.tellWhetherAll(setting === DownloadAll);
    for (const { id, markedForOffline } of view ?? []) {
      const choice = selection[id];
      const pending = pendingToggles.get(id);
      if (pending === (markedForOffline ? 'waitingForOff' : 'waitingForOn')) continue;
      pendingToggles.delete(id);
      if (choice === Download) {
        if (!markedForOffline) this.send(id, true);
      } else if (setting === DownloadAll) {
        if (this.joined.has(id) || this.underWay.has(id)) continue;
        // Without a choice by the user, no notebook is joined.
        const hasChosen = this.prefs.valueFor(OfflineNotebooks) !== undefined;
        this.underWay.add(id);
        this.toggle(true, id, true, hasChosen)
          .catch((error) => logger.error('Error toggling:', error))
          .finally(() => this.underWay.delete(id));
      } else if (markedForOffline) this.send(id, false, choice !== DoNotDownloadKeepData);
    }
  }
  private tellWhetherAll(keepAll: boolean): void {
    if (this.toldToKeepAll === keepAll) return;
    this.toldToKeepAll = keepAll;
    notebooksKeepAllOfflineMutation.execute({ keepAll }).catch((error) => {
      this.toldToKeepAll = undefined;
      logger.error('Could not tell which notebooks are kept offline: ', error);
    });
  }
  private send(id: string, setOffline: boolean, clearData?: boolean): void {
    this.pendingToggles.set(id, setOffline ? 'waitingForOn' : 'waitingForOff');
    notebookToggleAvailableOfflineMutation
      .execute({ id, setOffline, ...(clearData !== undefined && { clearData }) })
      // Don't try again before the user chooses anew. It would fail for ever.
      .catch((error) => {
        this.failed.add(id);
        logger.error(`Could not toggle notebook's (${id}) offline state: `, error);
        if (error instanceof MultiError && error.errorList.some((each) => each instanceof StorageError))
          this.tellFull();
      });
  }
  private tellFull(): void {
    const text = textsOf('NotebookSettings');
    if (this.setting !== DownloadAll) showAlert(text('storageFullTitle'), text('storageFullMessage'));
    // The user hasn't chosen single notebooks, and all of them fail. So show the alert only once.
    else if (!this.isFullTold) showAlert('', text('storageFullWaiting'));
    this.isFullTold = true;
  }
}

export function OfflineNotebooksProvider({ children }: { children: ReactNode }) {
  const userPrefs = useUserPreferences();
  const [store] = useState(() => new OfflineSelectionStore(userPrefs));
  const view = useOfflineNotebooks();
  const setting = usePreference(OfflineNotebooks, Number);
  const selection = usePreference(SelectedOfflineNotebooks, Object);
  const latestView = useRef(view);
  latestView.current = view;
  // The change of the whole setting may choose other notebooks, so it comes first.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the store reads the setting itself
  useEffect(() => store.followSetting(latestView.current), [store, setting]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the store reads both choices itself
  useEffect(() => store.reconcile(view), [store, view, setting, selection]);
  return <OfflineNotebooksContext.Provider value={store}>{children}</OfflineNotebooksContext.Provider>;
}
