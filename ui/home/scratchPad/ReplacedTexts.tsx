import { useEffect } from 'react';
import { first } from 'rxjs';
import { gql, toVelloraObservable, useSubscription } from '../../data';
import { homeLogger } from '../widgets';
import { keepAsNote } from './padNotes';

const replacedTextsQuery = gql('{ WidgetContentConflictList { list { id content { hash } } } }');
/** One answer to both, so that the list is what is left once all is sent. */
const textsLeftQuery = gql(`{
  HasPendingMutations { result }
  WidgetContentConflictList { list { id content { content hash } } }
}`);

/** Also where the pad is hidden, or Home isn't shown, words that lost their place are kept. */
export function ReplacedTexts(): null {
  const { data: replaced } = useSubscription(replacedTextsQuery);
  useEffect(() => {
    if (!replaced?.length) return;
    // A save on its way may for a moment seem to replace the one after it. What is left when all is sent was replaced.
    const allSent = toVelloraObservable(textsLeftQuery).pipe(
      first(({ HasPendingMutations }) => !HasPendingMutations.result),
    );
    const following = allSent.subscribe({
      next({ WidgetContentConflictList }) {
        for (const one of WidgetContentConflictList.list) void keepAsNote(one);
      },
      error: (error) => homeLogger.error('Replaced words of the scratch pad wait for the next start:', error),
    });
    return () => following.unsubscribe();
  }, [replaced]);
  return null;
}
