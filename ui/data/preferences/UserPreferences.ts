import { createLogger } from '../../../core/logger';
import { host } from '../../base/host';
import { defaultFor } from './keys';
import {
  noteListSortType,
  searchResultsSortType,
  spaceListSortType,
  spaceSortType,
  workspaceDirectorySortType,
} from './sortOrders';

const logger = createLogger('preferences');

type Listener = (value: unknown) => void;
export interface UserPreferencesSubscription {
  unsubscribe(): void;
}

export const GLOBAL_PREFERENCES = ':GLOBAL';

/**
 * Settings and marks for things that happen once. All are in memory, and are stored as one text. Nothing is stored before
 * the old text was read. Values that are set earlier are added to it then, so that they don't overwrite the user's other
 * choices.
 */
export class UserPreferences {
  private storage = new Map<string, unknown>();
  /** Values that were set before the stored text was read. */
  private readonly early = new Map<string, unknown>();
  private readonly topics = new Map<string, Set<Listener>>();
  private readonly asyncStorageKey: string | undefined;
  private loading: Promise<void> | undefined;
  private keys: readonly string[] | undefined;
  private isStored = false;

  /** Without an id everything stays in memory. */
  constructor(id?: string) {
    if (id) this.asyncStorageKey = `Preferences::${id}`;
  }

  subscribe(key: string, listener: Listener): UserPreferencesSubscription {
    const listeners = this.topics.get(key) ?? new Set();
    this.topics.set(key, listeners.add(listener));
    return { unsubscribe: () => void listeners.delete(listener) };
  }
  setValue(value: unknown, key: string): void {
    this.storage.set(key, value);
    if (!this.isStored) this.early.set(key, value);
    this.savePreferencesToPeristanceStorage();
    for (const listener of [...(this.topics.get(key) ?? [])]) listener(value);
  }

  valueFor(key: string): unknown {
    return this.storage.get(key);
  }
  numberFor(key: string, otherwise = Number(defaultFor(key) ?? 0)): number {
    const number = Number(this.storage.get(key));
    return Number.isNaN(number) ? otherwise : number;
  }
  booleanFor(key: string): boolean {
    return Boolean(this.storage.get(key));
  }
  /** A stored null counts as false. */
  safeBooleanFor(key: string, otherwise = Boolean(defaultFor(key))): boolean {
    return this.storage.has(key) ? this.booleanFor(key) : otherwise;
  }

  readonly noteListSortType = noteListSortType;
  readonly searchResultsSortType = searchResultsSortType;
  readonly spaceListSortType = spaceListSortType;
  readonly workspaceDirectorySortType = workspaceDirectorySortType;
  readonly spaceSortType = spaceSortType;

  /**
   * Reads the values with the given names, and drops all others. Each provider reads them again, since another window may
   * have used the app in between.
   */
  loadPreferencesFromPersistanceStorage(keys: readonly string[]): Promise<void> {
    this.keys = keys;
    this.loading ??= this.load(keys).finally(() => {
      this.loading = undefined;
    });
    return this.loading;
  }
  private async load(keys: readonly string[]): Promise<void> {
    const place = this.asyncStorageKey;
    if (!place) throw new Error('Cannot load preferences for undefined userID');
    this.isStored = false;
    const text = await host().keyValue.getItem(place);
    let stored: Record<string, unknown> = {};
    let failure: unknown;
    try {
      if (text !== null) stored = readRecord(text);
    } catch (error) {
      failure = error;
      // The unreadable text is about to be overwritten. Keep a copy, in case it is still of use.
      await host().keyValue.setItem(`${place}::unreadable`, text!);
    }
    const known = keys.filter((key) => Object.hasOwn(stored, key));
    this.storage = new Map([...known.map((key) => [key, stored[key]] as const), ...this.early]);
    this.isStored = true;
    if (this.early.size) this.savePreferencesToPeristanceStorage();
    this.early.clear();
    if (failure) throw failure;
  }
  savePreferencesToPeristanceStorage(): void {
    if (!this.asyncStorageKey) return;
    if (!this.isStored) {
      // If reading has failed at the start, try again, and add what was set since.
      if (this.keys)
        this.loadPreferencesFromPersistanceStorage(this.keys).catch((error) =>
          logger.warn('Settings aren’t stored yet', error),
        );
      return;
    }
    const text = JSON.stringify(Object.fromEntries(this.storage));
    host()
      .keyValue.setItem(this.asyncStorageKey, text)
      .catch((error) => logger.error("Failed to save user's preferences to local storage: ", error));
  }
}

function readRecord(text: string): Record<string, unknown> {
  const value: unknown = JSON.parse(text);
  if (typeof value !== 'object' || value === null)
    throw new Error("Persistance storage has malformed data for user's perferences.");
  return value as Record<string, unknown>;
}

const stores = new Map<string, UserPreferences>();
/** The only store for this user, or for the device. Two stores would overwrite each other's changes. */
export function preferencesOf(id: string): UserPreferences {
  let store = stores.get(id);
  if (!store) stores.set(id, (store = new UserPreferences(id)));
  return store;
}
