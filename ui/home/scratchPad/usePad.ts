import { useEffect, useMemo, useState } from 'react';
import {
  getWidgetContentQuery,
  onLastCall,
  setScratchPadContentMutation,
  useAppStatus,
  useFormDraft,
  useFormDrafts,
  useSubscription,
} from '../../data';
import { homeLogger } from '../widgets';
import { splitAtLimit, wholeText } from './limits';
import { PadText } from './PadText';
import { makeNoteOf } from './padNotes';

/** The text of the pad. It is saved after a while, and at the latest when the pad or the app isn't visible any more. */
function usePadText(id: string) {
  const { data, loading } = useSubscription(getWidgetContentQuery, { id });
  const [words, setWords] = useState('');
  const pad = useMemo(
    () =>
      new PadText({
        save: (content, previousContentHash) =>
          setScratchPadContentMutation.execute({ widget: id, content, previousContentHash }),
        read: () => getWidgetContentQuery.execute({ id }),
        onChange: setWords,
        onFailure: (error) => homeLogger.error('Saving the scratch pad failed:', error),
      }),
    [id],
  );
  useEffect(() => {
    if (data) pad.receive(data);
  }, [data, pad]);
  useEffect(() => {
    const forget = onLastCall(pad.save);
    return () => {
      forget();
      void pad.save();
    };
  }, [pad]);
  const status = useAppStatus();
  useEffect(() => {
    if (status !== 'active') void pad.save();
  }, [status, pad]);
  return { pad, words, isLoading: loading || !data };
}

/**
 * The pad, and the text that was pasted beyond its limit. That is stored on this device until it is in a note or the user
 * clears the pad. If the user deletes the visible text by hand, the rest stays.
 */
export function usePad(id: string) {
  const { pad, words, isLoading } = usePadText(id);
  const drafts = useFormDrafts();
  const key = `pad ${id}`;
  const hasMore = useFormDraft<string>(drafts, key) !== null;
  const readRest = () => drafts?.get<string>(key) ?? '';
  const write = (next: string, rest: string) => {
    if (rest !== readRest()) drafts?.set(key, rest || null);
    if (next !== pad.text) pad.write(next);
  };
  return {
    pad,
    words,
    hasMore,
    isLoading: isLoading || !drafts,
    change(next: string) {
      const [kept, more] = splitAtLimit(next);
      // The user has typed one more letter, for which there is no room.
      if (more && next.length === pad.text.length + 1) return;
      write(kept, kept === pad.text ? readRest() + more : more + readRest());
    },
    /** Creates a note from the text, and returns its title. */
    async convert(): Promise<string | undefined> {
      const [converted, rest] = [pad.text, readRest()];
      const whole = wholeText(converted, rest);
      if (!whole.trim()) return undefined;
      const title = await makeNoteOf(whole);
      // Keep what was written or pasted meanwhile, since it isn't in a note yet.
      const added = readRest().startsWith(rest) ? readRest().slice(rest.length) : readRest();
      if (pad.text === converted) write(...splitAtLimit(added));
      else write(pad.text, added);
      await pad.save();
      return title;
    },
    /** Returns whether it has worked. If not, nothing changes. */
    async clear(): Promise<boolean> {
      const [cleared, rest] = [pad.text, readRest()];
      write('', '');
      const isDone = await pad.save();
      if (!isDone && !pad.text) write(cleared, rest + readRest());
      return isDone;
    },
  };
}
