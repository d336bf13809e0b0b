import { useCallback, useRef, useState } from 'react';
import { createLogger } from '../../core/logger';
import { Priority } from '../../core/priority';
import { type Doc, type Live, useSubscription } from '../data/client';
import type { ListedNote, NoteListVariables, NotePage } from './documents';

const logger = createLogger('pagination');
export const noteListPageSize = 500;
/** The window goes back once a row this far before its first one comes into view. */
const BACK = 150;

/** Stands at every place whose page isn't loaded. */
export const placeholder: Partial<ListedNote> = {};
export type ListItem = ListedNote | typeof placeholder;
export const isLoaded = (item: ListItem): item is ListedNote => item.id !== undefined;

interface Shown {
  query: string;
  startKey: string | null;
  /** The last results, which stand in while a page loads anew. */
  previous?: NotePage;
  current?: NotePage;
  next?: NotePage;
}
const holes = (count: number | undefined): ListItem[] => new Array<ListItem>(count ?? 0).fill(placeholder);

export function mergePages(previous?: NotePage, current?: NotePage, next?: NotePage): ListItem[] {
  return [
    ...holes((previous ?? current)?.numPriorItems),
    ...(previous?.list ?? []),
    ...(current?.list ?? []),
    ...(next?.list ?? []),
    ...holes((next ?? current)?.numRemainingItems),
  ];
}

/**
 * Follows at most three pages of a list, however long it is. The rows outside them are placeholders, so every row has its
 * final place from the start.
 */
export function usePaginatedNoteListSubscription(
  document: Doc<NotePage, NoteListVariables>,
  sorts: NoteListVariables['sorts'],
  filters: NoteListVariables['filters'],
  priority: Priority = Priority.HIGH,
  skip = false,
): Live<ListItem[]> & { onVisibleRange(first: number, last: number): void } {
  const query = `${document.text}${JSON.stringify(sorts)}`;
  const [shown, setShown] = useState<Shown>({ query, startKey: null });
  const isSame = shown.query === query;
  const startKey = isSame ? shown.startKey : null;
  const kept: Shown = isSame ? shown : { query, startKey: null };

  const page = (pageSize: number, key: string | null | undefined) => ({
    sorts,
    filters,
    pageInfo: { pageSize, startKey: key ?? null },
  });
  const current = useSubscription(document, page(noteListPageSize, startKey), priority, skip);
  const now = current.data ?? kept.current;
  const before = Math.min(noteListPageSize, now?.numPriorItems ?? 0);
  const previous = useSubscription(
    document,
    page(before, now?.prevPageKey),
    Priority.HIGH,
    skip || before === 0,
  );
  const next = useSubscription(
    document,
    page(noteListPageSize, now?.nextPageKey),
    Priority.HIGH,
    skip || !now?.nextPageKey,
  );
  const pages = {
    previous: before ? (previous.data ?? kept.previous) : undefined,
    current: now,
    next: now?.nextPageKey ? (next.data ?? kept.next) : undefined,
  };

  // The rows keep their identity while no page has changed.
  const merged = useRef<{ parts: readonly unknown[]; list: ListItem[] }>(undefined);
  const parts = [pages.previous, pages.current, pages.next];
  if (!merged.current || parts.some((part, i) => part !== merged.current?.parts[i]))
    merged.current = { parts, list: mergePages(pages.previous, pages.current, pages.next) };

  const latest = useRef({ current, pages, startKey, query });
  latest.current = { current, pages, startKey, query };
  const onVisibleRange = useCallback((first: number, _last: number) => {
    const { current: live, pages: known, startKey: key, query: asked } = latest.current;
    const { data } = live;
    if (!data) return;
    const end = data.numPriorItems + data.list.length;
    const move = (to: string | null, moved: Partial<Shown>) => {
      if (to === key) return;
      logger.info('Switching the page', { from: key, to, first });
      setShown({ query: asked, startKey: to, ...moved });
    };
    if (first >= end) move(data.nextPageKey, { previous: data, current: known.next });
    else if (first <= data.numPriorItems - BACK)
      move(data.prevPageKey, { current: known.previous, next: data });
  }, []);

  const { list } = merged.current;
  return {
    loading: !pages.current && current.loading,
    ...(pages.current && { data: list }),
    ...(current.error && { error: current.error, errors: current.errors ?? [] }),
    onVisibleRange,
  };
}
