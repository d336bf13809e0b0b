import { createContext } from 'react';

/** What was chosen for one notebook. Without an entry it isn't downloaded, and what was downloaded is cleared. */
export const OfflineNotebookPreference = {
  DoNotDownloadClearData: 0,
  Download: 1,
  DoNotDownloadKeepData: 2,
} as const;
export type OfflineNotebookPreference =
  (typeof OfflineNotebookPreference)[keyof typeof OfflineNotebookPreference];
/** By the notebook's id. */
export type OfflineSelection = Readonly<Record<string, OfflineNotebookPreference>>;

export const OfflineNotebooksContext = createContext({
  /** Off, what is there already is cleared unless `clearData` is false. */
  toggleDownloadNotebook(_download: boolean, _notebookId: string, _clearData?: boolean): void {},
  setOfflineNBSettingsToNoDownloads(_clearData: boolean): void {},
});
