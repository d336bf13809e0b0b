import { useEffect } from 'react';
import { gql, useSubscription } from '../../data';
import { keepAsNote } from './padNotes';

const replacedTextsQuery = gql('{ WidgetContentConflictList { list { id content { content hash } } } }');

/** Also where the pad is hidden, or Home isn't shown, words that lost their place are kept. */
export function ReplacedTexts(): null {
  const { data } = useSubscription(replacedTextsQuery);
  useEffect(() => {
    for (const replaced of data ?? []) void keepAsNote(replaced);
  }, [data]);
  return null;
}
