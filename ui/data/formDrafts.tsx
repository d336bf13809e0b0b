/** Text in fields outside of notes. It is stored while people type, and is still there if the app ends. */
import { createContext, type ReactNode, useContext, useEffect, useMemo, useSyncExternalStore } from 'react';
import { uuid } from '../../core/ids';
import { createLogger } from '../../core/logger';
import { gql } from './client';
import { onLastCall } from './lastCall';

const logger = createLogger('formDrafts');

const RETRY_DELAY_MS = 5000;
const formDraftsQuery = gql('{ FormDrafts { key draft } }');
const keepMutation = gql(`mutation KeepFormDraft($key: String!, $owner: Float, $draft: JSON) {
  formDraftKeep(key: $key, owner: $owner, draft: $draft) { success }
}`);

export class FormDrafts {
  private readonly drafts = new Map<string, unknown>();
  private readonly listeners = new Set<() => void>();
  private readonly owner: number | undefined;
  private loading: Promise<void> | undefined;
  private keeping: Promise<unknown> = Promise.resolve();
  /** Drafts that didn't fit on the disk. There may be room before the next letter is typed. */
  private readonly unkept = new Set<string>();
  private readonly beingSent = new Set<string>();
  private retry: ReturnType<typeof setTimeout> | undefined;
  private isOver = false;
  /** Nothing may be stored before the old drafts are loaded, or it would overwrite them. */
  isLoaded = false;

  constructor(userID?: string) {
    this.owner = Number(userID) || undefined;
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };
  private tell(): void {
    for (const listener of [...this.listeners]) listener();
  }
  load(): Promise<void> {
    this.loading ??= formDraftsQuery
      .execute()
      .then((stored) => {
        for (const { key, draft } of stored) this.drafts.set(key, draft);
      })
      // Go on without the old drafts, instead of waiting for ever.
      .catch((error) => logger.error('What was being written can’t be read', error))
      .then(() => {
        this.isLoaded = true;
        this.tell();
      });
    return this.loading;
  }
  get<T>(key: string): T | null {
    return (this.drafts.get(key) as T | undefined) ?? null;
  }
  /** Of all that begin so. */
  keysWith(start: string): string[] {
    return [...this.drafts.keys()].filter((key) => key.startsWith(start));
  }
  /**
   * The key for a form with this name. It is that of an unfinished draft, if there is one, but not of one that is being
   * sent.
   */
  keyOfForm(name: string): string {
    const isFree = (key: string) => !this.beingSent.has(key);
    const left = [name, ...this.keysWith(`${name} `)].find((key) => this.drafts.has(key) && isFree(key));
    return left ?? (isFree(name) ? name : `${name} ${uuid()}`);
  }
  async whileSending<R>(key: string, sending: Promise<R>): Promise<R> {
    this.beingSent.add(key);
    try {
      return await sending;
    } finally {
      this.beingSent.delete(key);
    }
  }
  set(key: string, draft: object | string | null): void {
    if (draft === null && !this.drafts.has(key)) return;
    if (draft === null) this.drafts.delete(key);
    else this.drafts.set(key, draft);
    this.tell();
    this.keep(key);
  }
  /** Sends the draft at once, without waiting for earlier answers: the app may end at any moment. */
  private keep(key: string): void {
    const draft = this.get<object | string>(key);
    this.keeping = keepMutation
      .execute({ key, ...(this.owner && { owner: this.owner }), draft })
      .catch((error) => {
        logger.error('What is being written isn’t on the disk', error);
        if (this.isOver) return;
        this.unkept.add(key);
        this.retry ??= setTimeout(this.keepRest, RETRY_DELAY_MS);
      });
  }
  private readonly keepRest = (): void => {
    this.retry = undefined;
    const keys = [...this.unkept];
    this.unkept.clear();
    for (const key of keys) this.keep(key);
  };
  /** Resolves once everything is on the disk that fits there. */
  readonly whenKept = (): Promise<unknown> => this.keeping;
  /** Call it when the user has signed out. */
  end(): void {
    this.isOver = true;
    clearTimeout(this.retry);
  }
}

const FormDraftsContext = createContext(new FormDrafts());

export function FormDraftsProvider({ userID, children }: { userID: string; children?: ReactNode }) {
  const drafts = useMemo(() => new FormDrafts(userID), [userID]);
  useEffect(() => {
    const forget = onLastCall(drafts.whenKept);
    return () => {
      forget();
      drafts.end();
    };
  }, [drafts]);
  return <FormDraftsContext.Provider value={drafts}>{children}</FormDraftsContext.Provider>;
}

/** Undefined until the old drafts are loaded. */
export function useFormDrafts(isWanted = true): FormDrafts | undefined {
  const drafts = useContext(FormDraftsContext);
  useEffect(() => {
    if (isWanted) void drafts.load();
  }, [drafts, isWanted]);
  return useSyncExternalStore(drafts.subscribe, () => drafts.isLoaded) ? drafts : undefined;
}
/** A single draft, which may also change elsewhere. */
export const useFormDraft = <T,>(drafts: FormDrafts | undefined, key: string): T | null =>
  useSyncExternalStore(drafts?.subscribe ?? noSubscription, () => drafts?.get<T>(key) ?? null);
const noSubscription = () => () => {};

/**
 * The contents of a form's fields. They are restored, even after a restart, until `forget` is called because the form was
 * sent; anything that was typed since then stays. Only draw the fields once `isReady` is true, since nothing can be stored
 * before that. If the form is opened again `whileSending`, it is empty. To open the same form again, pass its `key` as
 * `earlierKey`.
 */
export function useWrittenForm<T extends Readonly<Record<string, string | undefined>>>(
  name: string,
  empty: T,
  earlierKey?: string,
) {
  const drafts = useFormDrafts();
  const key = useMemo(() => earlierKey ?? drafts?.keyOfForm(name) ?? name, [earlierKey, drafts, name]);
  const left = useFormDraft<T>(drafts, key);
  const change = (changed: Partial<T>) => {
    const next = { ...empty, ...drafts?.get<T>(key), ...changed };
    drafts?.set(key, Object.keys(next).some((field) => next[field] !== empty[field]) ? next : null);
  };
  const forget = () => {
    if (drafts?.get(key) === left) drafts.set(key, null);
  };
  const whileSending = <R,>(sending: Promise<R>) => drafts?.whileSending(key, sending) ?? sending;
  return { key, written: left ?? empty, change, forget, whileSending, isReady: drafts !== undefined };
}
