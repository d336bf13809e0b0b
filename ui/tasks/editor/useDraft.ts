import { useCallback, useEffect, useState } from 'react';
import type { FormDrafts } from '../../data/formDrafts';
import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';
import { changesOf, type Draft, draftOf, type EditedTask, isWorthKeeping } from './draft';

const text = textsOf('Tasks');

/** What is being made of a task, with what it was before. */
interface Changed {
  before: Draft;
  now: Draft;
}

/** What is being written, which a later start of the app still has until it is forgotten. */
export function useDraft(drafts: FormDrafts, task?: EditedTask, note?: Draft['note']) {
  const key = task ? `task ${task.id}` : 'new task';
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
