import { useCallback, useEffect, useState } from 'react';
import { type FormDrafts, useFormDrafts } from '../../data/formDrafts';
import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';
import { taskParentsQuery } from '../operations/documents';
import { changesOf, type Draft, draftOf, type EditedTask, isWorthKeeping } from './draft';
import { isGone } from './saveTask';

const text = textsOf('Tasks');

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
  const [first] = useState((): Changed & { isRenamed?: boolean } => {
    const present = draftOf(task, note);
    if (!task) {
      const left = drafts.get<Draft>(key);
      return { before: present, now: left ? { ...left, note: note ?? left.note } : present };
    }
    const left = drafts.get<Changed>(key);
    if (!left) return { before: present, now: present };
    const own = changesOf(left.now, left.before);
    // What has been changed and saved since then is newer.
    const now = { ...present, ...own, ...changesOf(present, left.before) };
    if (!own.label?.trim() || now.label === own.label) return { before: present, now };
    // Only the person can say which words are the right ones.
    const before = { ...present, label: left.before.label };
    return { before, now: { ...now, label: own.label }, isRenamed: true };
  });
  const [draft, setDraft] = useState(first.now);
  /** The old words count until a choice was made, so that a later start asks again. */
  const [before, setBefore] = useState(first.before);
  useEffect(() => {
    if (!first.isRenamed) return;
    const present = draftOf(task);
    const { label } = first.now;
    let end = () => {};
    const until = new Promise<void>((done) => {
      end = done;
    });
    const keepWords = {
      text: text('keepTaskWords'),
      style: 'cancel',
      onPress: () => setBefore(present),
    } as const;
    const discard = {
      text: text('discardTask'),
      style: 'destructive',
      onPress() {
        setBefore(present);
        setDraft((old) => ({ ...old, label: present.label }));
      },
    } as const;
    const description = text('keepTaskWordsDescription', { TASK: present.label, WORDS: label });
    showAlert(text('keepTaskWordsTitle'), description, [keepWords, discard], { until });
    return end;
  }, [first, task]);
  const keep = useCallback(
    (now: Draft | null) => {
      if (!now || !isWorthKeeping(now, task)) return drafts.set(key, null);
      drafts.set(key, task ? ({ before, now } satisfies Changed) : now);
    },
    [task, key, drafts, before],
  );
  useEffect(() => keep(draft), [draft, keep]);
  return { draft, setDraft, forget: () => keep(null) };
}
