import { useEffect, useRef, useState } from 'react';
import { isNotFoundError } from '../../../core/errors';
import { type FormDrafts, useFormDrafts } from '../../data/formDrafts';
import { useLatest } from '../../kit';
import { taskParentsQuery } from '../operations/documents';
import { askForWords } from './askForWords';
import { changesOf, type Draft, draftOf, type EditedTask, isWorthKeeping } from './draft';
import { labelOf } from './saveTask';

/** What is being made of a task, with what it was before. */
interface Changed {
  before: Draft;
  now: Draft;
}

const NEW_TASK = 'new task';
const keyOf = (id: string) => `task ${id}`;

/** If an edited task was deleted elsewhere, its unsaved words are offered when a new task is begun. */
async function takeOver(drafts: FormDrafts): Promise<void> {
  for (const key of drafts.keysWith(keyOf(''))) {
    const isMissing = await taskParentsQuery
      .execute({ id: key.slice(keyOf('').length) })
      .then(() => false, isNotFoundError);
    const left = isMissing && drafts.get<Changed>(key);
    if (!left) continue;
    // Without its note, which may have been deleted, too.
    if (left.now.label !== left.before.label) drafts.set(NEW_TASK, { ...left.now, note: undefined });
    drafts.set(key, null);
    return;
  }
}
/** Undefined until it is known whether an earlier run of the app has left something. */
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

/** What is being written. It is stored until `forget` is called, even if the app ends. */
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
    // Changes that were saved since then are newer, so they win. Only about the name is the user asked.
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
    // The new name may be the one that was just saved here.
    if (own === before.label || labelOf({ label: own }) === present) return choose(present);
    return askForWords({ own, present }, choose);
  }, [present, before.label, written]);
  const isForgotten = useRef(false);
  useEffect(() => {
    // After saving, the changed task may arrive while the sheet is closing. It must not be stored again.
    const isKept = !isForgotten.current && isWorthKeeping(draft, task);
    drafts.set(key, isKept ? (task ? ({ before, now: draft } satisfies Changed) : draft) : null);
  }, [draft, task, key, drafts, before]);
  const forget = () => {
    isForgotten.current = true;
    drafts.set(key, null);
  };
  return { draft, setDraft, forget };
}
