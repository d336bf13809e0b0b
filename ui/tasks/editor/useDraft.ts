import { useEffect, useRef, useState } from 'react';
import { type FormDrafts, useFormDrafts } from '../../data/formDrafts';
import { useLatest } from '../../kit';
import { taskParentsQuery } from '../operations/documents';
import { askForWords } from './askForWords';
import { changesOf, type Draft, draftOf, type EditedTask, isWorthKeeping } from './draft';
import { isGone, labelOf } from './saveTask';

/** What is being made of a task, with what it was before. */
interface Changed {
  before: Draft;
  now: Draft;
}

const NEW_TASK = 'new task';
const keyOf = (id: string) => `task ${id}`;

/** Words for a task that has been deleted elsewhere since are there when a new one is begun. */
async function takeOver(drafts: FormDrafts): Promise<void> {
  for (const key of drafts.keysWith(keyOf(''))) {
    const isMissing = await taskParentsQuery
      .execute({ id: key.slice(keyOf('').length) })
      .then(() => false, isGone);
    const left = isMissing && drafts.get<Changed>(key);
    if (!left) continue;
    // Its note may have gone, too.
    if (left.now.label !== left.before.label) drafts.set(NEW_TASK, { ...left.now, note: undefined });
    drafts.set(key, null);
    return;
  }
}
/** Undefined until it is known what an earlier run of the app has left. */
export function useTaskDrafts(isNew: boolean): FormDrafts | undefined {
  const drafts = useFormDrafts();
  const [isAsked, setIsAsked] = useState(false);
  const mustAsk =
    isNew && !isAsked && !!drafts && !drafts.get(NEW_TASK) && drafts.keysWith(keyOf('')).length > 0;
  useEffect(() => {
    if (mustAsk) void takeOver(drafts).then(() => setIsAsked(true));
  }, [mustAsk, drafts]);
  return mustAsk ? undefined : drafts;
}

/** What is being written, which a later start of the app still has until it is forgotten. */
export function useDraft(drafts: FormDrafts, task?: EditedTask, note?: Draft['note']) {
  const key = task ? keyOf(task.id) : NEW_TASK;
  const [first] = useState((): Changed => {
    const present = draftOf(task, note);
    if (!task) {
      const left = drafts.get<Draft>(key);
      return { before: present, now: left ? { ...left, note: note ?? left.note } : present };
    }
    const left = drafts.get<Changed>(key);
    if (!left) return { before: present, now: present };
    const own = changesOf(left.now, left.before);
    // What has been changed and saved since then is newer, but nobody has seen yet which words are the right ones.
    const now = { ...present, ...own, ...changesOf(present, left.before) };
    return own.label?.trim()
      ? { before: { ...present, label: left.before.label }, now: { ...now, label: own.label } }
      : { before: present, now };
  });
  const [draft, setDraft] = useState(first.now);
  const [before, setBefore] = useState(first.before);
  const written = useLatest(draft.label);
  const present = task?.label;
  useEffect(() => {
    if (present === undefined || present === before.label) return;
    const choose = (label: string) => {
      setBefore((old) => ({ ...old, label: present }));
      setDraft((old) => ({ ...old, label }));
    };
    const own = written.current;
    // It may have been saved just now.
    if (own === before.label || labelOf({ label: own }) === present) return choose(present);
    return askForWords({ own, present }, choose);
  }, [present, before.label, written]);
  const isForgotten = useRef(false);
  useEffect(() => {
    // News of a task that was just saved may come while its sheet goes.
    const isKept = !isForgotten.current && isWorthKeeping(draft, task);
    drafts.set(key, isKept ? (task ? ({ before, now: draft } satisfies Changed) : draft) : null);
  }, [draft, task, key, drafts, before]);
  const forget = () => {
    isForgotten.current = true;
    drafts.set(key, null);
  };
  return { draft, setDraft, forget };
}
