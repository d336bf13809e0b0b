import { useEffect, useRef } from 'react';
import { createLogger } from '../../../core/logger';
import { NoteListSortOption, recordClientEvent } from '../../data';
import { noteSortEventActions } from './noteSorting';

const logger = createLogger('ui');

/** Tells of each new order of a list, and how long the list took to have it. */
export function useSortEvent(option: number, isLoading: boolean): void {
  const last = useRef({ option, changedAt: 0 }).current;
  useEffect(() => {
    if (last.option !== option) Object.assign(last, { option, changedAt: Date.now() });
    if (!last.changedAt || isLoading) return;
    const loadTime = Date.now() - last.changedAt;
    last.changedAt = 0;
    // Only the trash can be sorted by deletion, and its own choices tell of that.
    const action = option === NoteListSortOption.DateDeleted ? undefined : noteSortEventActions[option];
    if (action) recordClientEvent({ category: 'note-list', action, label: 'note-list>overflow', loadTime });
    else logger.warn('Option not an expected action for this GA event: ', option);
  }, [option, isLoading, last]);
}
