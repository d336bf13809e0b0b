import { useEffect } from 'react';
import { gql, useSubscription } from '../../data';
import { keepAsNote } from './padNotes';

const replacedTextsQuery = gql('{ WidgetContentConflictList { list { id content { content hash } } } }');
const isSendingQuery = gql('{ HasPendingMutations { result } }');
const LOOK_AFTER_MS = 2000;

/** Also where the pad is hidden, or Home isn't shown, words that lost their place are kept. */
export function ReplacedTexts(): null {
  const { data: replaced } = useSubscription(replacedTextsQuery);
  useEffect(() => {
    if (!replaced?.length) return;
    let timer: ReturnType<typeof setTimeout>;
    let isCurrent = true;
    // A save on its way may for a moment seem to replace the one after it. What is left when all is sent was replaced.
    const look = async () => {
      const isSending: boolean | null = await isSendingQuery.execute().catch(() => true);
      if (!isCurrent) return;
      if (isSending) timer = setTimeout(look, LOOK_AFTER_MS);
      else for (const one of replaced) void keepAsNote(one);
    };
    timer = setTimeout(look, LOOK_AFTER_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [replaced]);
  return null;
}
