import { useCallback, useEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/logger';
import { Priority } from '../../core/priority';
import { type Doc, type Live, useSubscription } from '../data/client';
import type { NoteFilter, NoteListResult, NotePage, NotePageVariables, NoteSort } from '../data/documents';

const logger = createLogger('pagination');
const noteListPageSize = 500;
/**
 * The next page is only loaded when a row this close to it is in view, since each new note changes all rows of every loaded
 * page.
 */
const AHEAD = 300;
/** The previous page becomes the current one when a row this far inside it comes into view. */
const BACK = 150;

/** Stands at every place whose page isn't loaded. */
export const placeholder: Partial<NoteListResult> = {};
export type ListItem = NoteListResult | typeof placeholder;
export const isLoaded = (item: ListItem): item is NoteListResult => item.id !== undefined;

/** What a list of notes is drawn from. */
export interface NoteSubscription extends Omit<Live<unknown>, 'data'> {
  data?: readonly ListItem[];
  onVisibleRange?(first: number, last: number): void;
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

/** Which page should become the current one when the rows from `first` on are in view. Undefined if none. */
export function nextStep(page: NotePage, first: number): 'forward' | 'back' | undefined {
  if (first >= page.numPriorItems + page.list.length) return 'forward';
  return page.numPriorItems > 0 && first <= page.numPriorItems - BACK ? 'back' : undefined;
}

/** The last answers for the three pages. They are used while a page is being loaded again. */
interface Pages {
  previous?: NotePage;
  current?: NotePage;
  next?: NotePage;
}

/**
 * Follows at most three pages of a list, however long it is. The rows outside them are placeholders, so every row has its
 * final place from the start.
 */
export function usePaginatedNoteListSubscription(
  document: Doc<NotePage, NotePageVariables>,
  sorts: readonly NoteSort[],
  filters: readonly NoteFilter[],
  priority: Priority = Priority.HIGH,
  skip = false,
): NoteSubscription & Required<Pick<NoteSubscription, 'onVisibleRange'>> {
  const order = JSON.stringify([document.text, sorts]);
  const list = order + JSON.stringify(filters);
  const [place, setPlace] = useState<{ list: string; startKey: string | null }>({ list, startKey: null });
  const startKey = place.list === list ? place.startKey : null;
  // With other filters, the rows stay until the new ones arrive.
  const known = useRef<{ order: string; pages: Pages }>({ order, pages: {} });
  const inView = useRef(0);
  if (known.current.order !== order) {
    known.current = { order, pages: {} };
    inView.current = 0;
  }
  const { pages } = known.current;

  const page = (pageSize: number, key: string | null | undefined) => ({
    sorts,
    filters,
    pageInfo: { pageSize, startKey: key ?? null },
  });
  const current = useSubscription(document, page(noteListPageSize, startKey), { priority, skip });
  if (current.data) pages.current = current.data;
  const { numPriorItems = 0, prevPageKey, nextPageKey } = pages.current ?? {};
  const before = Math.min(noteListPageSize, numPriorItems);
  const previous = useSubscription(document, page(before, prevPageKey), { skip: skip || !before });
  const [isNextNear, setIsNextNear] = useState(false);
  const hasNext = isNextNear && !!nextPageKey;
  const next = useSubscription(document, page(noteListPageSize, nextPageKey), { skip: skip || !hasNext });
  pages.previous = before ? (previous.data ?? pages.previous) : undefined;
  pages.next = hasNext ? (next.data ?? pages.next) : undefined;

  // The array stays the same object while no page has changed. In another order, the old rows stay until the first page
  // arrives.
  const merged = useRef<{ parts: readonly unknown[]; list: ListItem[] }>(undefined);
  const parts = [pages.previous, pages.current, pages.next];
  if (pages.current && parts.some((part, i) => part !== merged.current?.parts[i]))
    merged.current = { parts, list: mergePages(pages.previous, pages.current, pages.next) };

  const latest = useRef({ page: current.data, startKey, list });
  latest.current = { page: current.data, startKey, list };
  const follow = useCallback(() => {
    const { page: shown, startKey: key, list: of } = latest.current;
    if (!shown) return;
    setIsNextNear(!!shown.nextPageKey && inView.current > shown.numPriorItems + shown.list.length - AHEAD);
    const step = nextStep(shown, inView.current);
    if (!step) return;
    const to = step === 'forward' ? shown.nextPageKey : shown.prevPageKey;
    if ((to ?? null) === key) return;
    const { pages: old } = known.current;
    // If the next page isn't loaded yet, the list would be empty for a moment and jump to its top.
    if (!(step === 'forward' ? old.next : old.previous)) return;
    logger.debug('Switching the page', { step, from: key, to });
    known.current.pages =
      step === 'forward' ? { previous: shown, current: old.next } : { current: old.previous, next: shown };
    setPlace({ list: of, startKey: to ?? null });
  }, []);
  const onVisibleRange = useCallback(
    (first: number) => {
      inView.current = first;
      follow();
    },
    [follow],
  );
  // After a long jump, the next page may not be far enough, so look again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new page is the reason to look again
  useEffect(follow, [follow, current.data, previous.data, next.data]);

  return {
    loading: !merged.current && current.loading,
    ...(merged.current && { data: merged.current.list }),
    ...(current.error && { error: current.error, errors: current.errors }),
    onVisibleRange,
  };
}
