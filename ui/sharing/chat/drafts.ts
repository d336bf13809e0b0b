/** What stands in the boxes of the chats and hasn't been sent. */
import { useCallback, useEffect, useRef } from 'react';
import { createLogger } from '../../../core/logger';
import {
  discardRefusedMutation,
  type FormDrafts,
  gql,
  useFormDraft,
  useFormDrafts,
  useSubscription,
} from '../../data';
import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';
import { decodeXML } from './text';

const logger = createLogger('ui');
const text = textsOf('WorkChat');

/** Gets what stands in the box now and answers what shall stand there. */
export type ChangeText = (change: (typed: string) => string) => void;

/** In front of what has been typed since. */
export const putBack = (message: string) => (typed: string) => (typed ? `${message}\n${typed}` : message);

export const draftKeyOf = (threadID: string) => `message ${threadID}`;
export const changeDraft = (drafts: FormDrafts, threadID: string, change: (typed: string) => string) =>
  drafts.set(draftKeyOf(threadID), change(drafts.get(draftKeyOf(threadID)) ?? '') || null);

/** It is still there after a restart. Nothing can be typed before that is known. */
export function useMessageDraft(threadID: string): [typed: string, change: ChangeText | undefined] {
  const drafts = useFormDrafts();
  const typed = useFormDraft<string>(drafts, draftKeyOf(threadID));
  const change = useCallback<ChangeText>(
    (next) => drafts && changeDraft(drafts, threadID, next),
    [drafts, threadID],
  );
  return [typed ?? '', drafts && change];
}

const refusedQuery = gql('{ RefusedMutations { mutationID isKept chatMessage { thread content } } }');
/** Messages that the service has refused go back into their boxes. */
export function useReturnedMessages(): void {
  const { data: refused } = useSubscription(refusedQuery);
  const drafts = useFormDrafts(Boolean(refused?.length));
  const returned = useRef(new Set<string>());
  useEffect(() => {
    if (!drafts) return;
    for (const { mutationID, chatMessage, isKept } of refused ?? []) {
      if (!isKept || !chatMessage || returned.current.has(mutationID)) continue;
      returned.current.add(mutationID);
      const message = decodeXML(chatMessage.content);
      changeDraft(drafts, chatMessage.thread, putBack(message));
      showAlert(text('messageSendingFail'), text('messageIsBack', { MESSAGE: message }));
      discardRefusedMutation
        .execute({ mutationID })
        .catch((error) => logger.error('Could not drop a refused message', error));
    }
  }, [refused, drafts]);
}
