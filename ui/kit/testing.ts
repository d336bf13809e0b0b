let testing = false;
/** Simplifies what automated tests can't wait for. */
export const configureForTesting = () => {
  testing = true;
};
export const isTesting = () => testing;

/** The identifiers by which automated tests find controls. */
export const testIDs = {
  headerTitleId: 'header-title',
  // The arrow is also announced by these.
  drawerArrowUpTestId: 'Collapse',
  drawerArrowDownTestId: 'Expand',
  searchItemId: 'search-input',
  savedSearchItemId: 'saved-search-item',
  noteListSyncFlagOffline: 'note-list-sync-flag-offline',
  noteListSyncFlagError: 'note-list-sync-flag-error',
  noteListSyncFlagSyncing: 'note-list-sync-flag-syncing',
  toolbarSidebarButtonId: 'toolbar-sidebar-button',
  toolbarSearchButtonId: 'toolbar-search-button',
  actionSheetId: 'action-sheet',
  alertId: 'alert',
  toastId: 'toast',
  passcodeKeyPrefix: 'passcode-key-',
  accountSwitcherRowPrefix: 'account-switcher-row-',
} as const;

export const testID = (id: string | undefined) => (id ? { testID: id } : {});
