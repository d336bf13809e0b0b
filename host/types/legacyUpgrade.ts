/** An account that was signed in in an earlier app of the service. */
export interface LegacyAccountRecord {
  /** A host's name. */
  serviceHost: string;
  token: string;
  userID: number;
  offlinePrefs?: {
    offlineNotebooksSetting: 'none' | 'all' | 'selected';
    selectedNotebooks?: readonly string[];
  };
}
export interface LegacyPinlockRecord {
  pinlock: string;
  /** In minutes. */
  timeoutInterval?: number;
  remainingTries?: number;
  unlockWithBiometrics?: boolean;
}
export interface LegacyMigrationResult {
  /** Any other text means that not everything could be taken over. */
  status: 'no-upgrade-needed' | 'upgraded' | (string & {});
  auth?: readonly LegacyAccountRecord[];
  pinlock?: LegacyPinlockRecord;
}
/** What an earlier app of the service has left on the device. */
export interface LegacyUpgrade {
  /** Holds a folder of notes for each user. */
  readonly qdexLegacyMigrationFolder: string;
  isMigrationNeeded(): Promise<boolean>;
  migrateAccountsIfNeeded(): Promise<LegacyMigrationResult>;
  /** Call it when all accounts are signed in here. */
  migrationAuthSuccess(): void;
}
