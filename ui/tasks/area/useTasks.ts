import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { MILLIS_IN_ONE_DAY } from '../../../core/time';
import { useSubscription } from '../../data/client';
import { TaskStatus } from '../../data/schemaEnums.generated';
import { textsOf } from '../../i18n';
import { showToast } from '../../kit';
import { taskUpdateMutation } from '../operations/documents';
import { logger } from '../operations/log';
import type { TaskFilters } from '../state';
import { type ListedTask, type TaskFilter, tasksQuery } from './documents';

function filtersOf({ completed, dueDateRange, creator }: TaskFilters): TaskFilter[] {
  const filters: TaskFilter[] = [{ field: 'isNoteInTrash', match: { boolean: false } }];
  // There may be thousands of completed ones.
  if (!completed) filters.push({ field: 'status', match: { string: TaskStatus.Open } });
  if (creator) filters.push({ field: 'creator', match: { node: { id: creator.id, type: 'Profile' } } });
  const { fromDate, toDate } = dueDateRange ?? {};
  if (fromDate !== undefined && toDate !== undefined)
    filters.push({
      field: 'dueDate',
      // A whole day is kept as a time in the zone where it was chosen. `narrowed` leaves out what is due on other days.
      min: { int: fromDate - MILLIS_IN_ONE_DAY },
      max: { int: toDate + MILLIS_IN_ONE_DAY },
    });
  return filters;
}
export function useTasks(filters: TaskFilters) {
  const variables = useMemo(
    () => ({ filters: filtersOf(filters), withPlaces: filters.location !== undefined }),
    [filters],
  );
  return useSubscription(tasksQuery, variables);
}

/** For this long, a ticked task stays where it was, so that a mistake can be undone. */
const STAY_MS = 3000;
const text = textsOf('Tasks');

/** Ticks tasks, and keeps those that leave the list by it in sight for a moment. */
export function useTicking(tasks: readonly ListedTask[] | undefined) {
  /** As they were before they were ticked. */
  const [turned, setTurned] = useState<ReadonlyMap<string, ListedTask>>(new Map());
  const timers = useRef(new Map<string, ReturnType<typeof setTimeout>>()).current;
  useEffect(
    () => () => {
      for (const timer of timers.values()) clearTimeout(timer);
    },
    [timers],
  );
  const forget = useCallback(
    (id: string) => {
      clearTimeout(timers.get(id));
      timers.delete(id);
      setTurned((old) => {
        const rest = new Map(old);
        rest.delete(id);
        return rest;
      });
    },
    [timers],
  );
  const tick = useCallback(
    (task: ListedTask) => {
      const { id } = task;
      const isBack = timers.has(id);
      const isDone = (task.status === TaskStatus.Completed) !== isBack;
      if (isBack) forget(id);
      else {
        setTurned((old) => new Map(old).set(id, task));
        timers.set(
          id,
          setTimeout(() => forget(id), STAY_MS),
        );
      }
      taskUpdateMutation
        .execute({ id, status: isDone ? TaskStatus.Open : TaskStatus.Completed })
        .catch((error) => {
          logger.error('Ticking a task', error);
          forget(id);
          showToast({ data: text('taskChangeFailed'), position: 'bottom' });
        });
    },
    [timers, forget],
  );
  const shown = useMemo(() => {
    if (!tasks || !turned.size) return tasks;
    const others = tasks.filter(({ id }) => !turned.has(id));
    return [...others, ...turned.values()];
  }, [tasks, turned]);
  return { shown, turned, tick };
}
