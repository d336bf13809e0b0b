import { useCallback, useEffect, useState } from 'react';
import { createUserStorage, UserPreferenceKeys } from '../../data/preferences';
import { useLatest } from '../../kit';
import { changesOf, type Draft, draftOf, type EditedTask, isWorthKeeping } from './draft';

/** A new task that was neither saved nor discarded when the app ended. */
const useUnsavedTask = createUserStorage<Draft | null>(UserPreferenceKeys.NewTaskDraft, null);
/** And what was being made of others, by their ids, with what they were before. */
const useUnsavedChanges = createUserStorage<Readonly<Record<string, { before: Draft; now: Draft }>>>(
  UserPreferenceKeys.ChangedTaskDrafts,
  {},
);

/** What is being written, which a later start of the app still has until it is forgotten. */
export function useDraft(task?: EditedTask, note?: Draft['note']) {
  const [unsaved, keepUnsaved] = useUnsavedTask();
  const [changes, keepChanges] = useUnsavedChanges();
  const [draft, setDraft] = useState((): Draft => {
    const left = task && changes[task.id];
    if (left) {
      const present = draftOf(task);
      // What has been changed and saved since then is newer.
      return { ...present, ...changesOf(left.now, left.before), ...changesOf(present, left.before) };
    }
    return unsaved && !task ? { ...unsaved, note: note ?? unsaved.note } : draftOf(task, note);
  });
  const latest = useLatest(changes);
  const keep = useCallback(
    (next: Draft | null) => {
      if (!task) return keepUnsaved(next && isWorthKeeping(next) ? next : null);
      const { [task.id]: _, ...others } = latest.current;
      keepChanges(
        next && isWorthKeeping(next, task)
          ? { ...others, [task.id]: { before: draftOf(task), now: next } }
          : others,
      );
    },
    [task, latest, keepUnsaved, keepChanges],
  );
  useEffect(() => keep(draft), [draft, keep]);
  return { draft, setDraft, forget: () => keep(null) };
}
