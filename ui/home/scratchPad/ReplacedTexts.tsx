import { useEffect } from 'react';
import { debounceTime, first, retry } from 'rxjs';
import { gql, toVelloraObservable, useSubscription } from '../../data';
import { keepAsNote } from './padNotes';

const replacedTextsQuery = gql('{ WidgetContentConflictList { list { id content { hash } } } }');
/** One answer to both, so that the list is what is left once all is sent. It may follow the queue a moment later. */
const textsLeftQuery = gql(`{
  HasPendingMutations { result }
  WidgetContentConflictList { list { id content { content hash } } }
}`);
const SETTLED_AFTER_MS = 2000;

/** Also where the pad is hidden, or Home isn't shown, words that lost their place are kept. */
export function ReplacedTexts(): null {
  const { data: replaced } = useSubscription(replacedTextsQuery);
  useEffect(() => {
    if (!replaced?.length) return;
    // A save on its way may for a moment seem to replace the one after it. What is left when all is sent was replaced.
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
