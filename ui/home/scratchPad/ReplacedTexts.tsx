import { useEffect } from 'react';
import { debounceTime, first, retry } from 'rxjs';
import { gql, toVelloraObservable, useSubscription } from '../../data';
import { keepAsNote } from './padNotes';

const replacedTextsQuery = gql('{ WidgetContentConflictList { list { id content { hash } } } }');
/**
 * Both are in one query, so that the list belongs to the state in which everything was sent. It may be updated a moment
 * later.
 */
const textsLeftQuery = gql(`{
  HasPendingMutations { result }
  WidgetContentConflictList { list { id content { content hash } } }
}`);
const SETTLED_AFTER_MS = 2000;

/** Saves text that was replaced by another device, even if the pad or Home isn't visible. */
export function ReplacedTexts(): null {
  const { data: replaced } = useSubscription(replacedTextsQuery);
  useEffect(() => {
    if (!replaced?.length) return;
    // A save that is still being sent may seem to replace the next one for a moment. So wait until everything was sent.
    const allSent = toVelloraObservable(textsLeftQuery).pipe(
      retry({ delay: SETTLED_AFTER_MS }),
      debounceTime(SETTLED_AFTER_MS),
      first(({ HasPendingMutations }) => !HasPendingMutations.result),
    );
    const following = allSent.subscribe(({ WidgetContentConflictList }) => {
      for (const one of WidgetContentConflictList.list) void keepAsNote(one);
    });
    return () => following.unsubscribe();
  }, [replaced]);
  return null;
}
