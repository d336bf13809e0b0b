import { useCallback, useEffect, useState } from 'react';
import type { FormDrafts } from '../../data/formDrafts';
import { changesOf, type Draft, draftOf, type EditedTask, isWorthKeeping } from './draft';

/** What is being made of a task, with what it was before. */
interface Changed {
  before: Draft;
  now: Draft;
}

/** What is being written, which a later start of the app still has until it is forgotten. */
export function useDraft(drafts: FormDrafts, task?: EditedTask, note?: Draft['note']) {
  const key = task ? `task ${task.id}` : 'new task';
  const [draft, setDraft] = useState((): Draft => {
    if (!task) {
      const left = drafts.get<Draft>(key);
      return left ? { ...left, note: note ?? left.note } : draftOf(task, note);
    }
    const present = draftOf(task);
    const left = drafts.get<Changed>(key);
    // What has been changed and saved since then is newer.
    return left
      ? { ...present, ...changesOf(left.now, left.before), ...changesOf(present, left.before) }
      : present;
  });
  const keep = useCallback(
    (now: Draft | null) => {
      if (!now || !isWorthKeeping(now, task)) return drafts.set(key, null);
      drafts.set(key, task ? ({ before: draftOf(task), now } satisfies Changed) : now);
    },
    [task, key, drafts],
  );
  useEffect(() => keep(draft), [draft, keep]);
  return { draft, setDraft, forget: () => keep(null) };
}
