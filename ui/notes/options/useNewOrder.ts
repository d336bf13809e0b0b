import { useEffect, useRef } from 'react';
import { createLogger } from '../../../core/logger';
import { NoteListSortOption, noteOrderOf, recordClientEvent } from '../../data';
import { useLatest } from '../../kit';

const logger = createLogger('ui');

function recordSort(option: number, loadTime: number): void {
  // Only the trash can be sorted by deletion, and it records its own events.
  if (option === NoteListSortOption.DateDeleted)
    return logger.warn('Option not an expected action for this GA event: ', option);
  const action = noteOrderOf(option).event;
  recordClientEvent({ category: 'note-list', action, label: 'note-list>overflow', loadTime });
}

/** All open lists get a new order together. The first of them that shows it tells. */
let nextChange = { isTold: false };

interface SortedList {
  sortOption: number;
  isAscending: boolean;
  data: unknown;
}
/** Calls back once a newly chosen order can be seen. Until then the rows stay in their former one. */
export function useNewOrder({ sortOption, isAscending, data }: SortedList, onReordered: () => void): void {
  const last = useRef({
    sortOption,
    isAscending,
    data,
    former: data,
    changedAt: 0,
    change: { isTold: true },
  }).current;
  const latest = useLatest(onReordered);
  useEffect(() => {
    if (last.sortOption !== sortOption || last.isAscending !== isAscending) {
      if (last.sortOption !== sortOption) last.change = nextChange;
      Object.assign(last, { sortOption, isAscending, former: last.data, changedAt: Date.now() });
    }
    last.data = data;
    if (!last.changedAt || !data || data === last.former) return;
    if (!last.change.isTold) {
      recordSort(sortOption, Date.now() - last.changedAt);
      last.change.isTold = true;
      nextChange = { isTold: false };
    }
    last.changedAt = 0;
    latest.current();
  }, [sortOption, isAscending, data, last, latest]);
}
