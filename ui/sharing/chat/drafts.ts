/** What stands in the boxes of the chats and hasn't been sent. */
import { useCallback, useEffect, useRef } from 'react';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import {
  createUserStorage,
  gql,
  UserPreferenceKeys,
  type UserPreferences,
  useSubscription,
  useUserPreferences,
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

/** By the chat's id. */
type Drafts = Readonly<Record<string, string>>;
const { WorkChatDrafts: key } = UserPreferenceKeys;
const useDrafts = createUserStorage<Drafts>(key, {});

function changeDraft(
  preferences: UserPreferences,
  threadID: string,
  change: (typed: string) => string,
): void {
  const { [threadID]: typed = '', ...others } = (preferences.valueFor(key) ?? {}) as Drafts;
  const next = change(typed);
  preferences.setValue(next ? { ...others, [threadID]: next } : others, key);
}

/** It is still there after a restart. */
export function useMessageDraft(threadID: string): [string, ChangeText] {
  const preferences = useUserPreferences();
  const [drafts] = useDrafts();
  const change = useCallback<ChangeText>(
    (next) => changeDraft(preferences, threadID, next),
    [preferences, threadID],
  );
  return [drafts[threadID] ?? '', change];
}

const refusedQuery = gql('{ RefusedMutations { mutationID mutationName mutationJsonArgs isKept } }');
const discardMutation = gql(
  'mutation ($mutationID: String!) { refusedMutationDiscard(mutationID: $mutationID) { success } }',
);
/** Messages that the service has refused go back into their boxes. */
export function useReturnedMessages(): void {
  const preferences = useUserPreferences();
  const { data: refused } = useSubscription(refusedQuery);
  const returned = useRef(new Set<string>());
  useEffect(() => {
    for (const { mutationID, mutationName, mutationJsonArgs, isKept } of refused ?? []) {
      const { thread, content } = safeParse<{ thread: string; content: string }>(mutationJsonArgs) ?? {};
      if (!isKept || mutationName !== 'messageSendToThread' || !thread || !content) continue;
      if (returned.current.has(mutationID)) continue;
      returned.current.add(mutationID);
      const message = decodeXML(content);
      changeDraft(preferences, thread, putBack(message));
      showAlert(text('messageSendingFail'), text('messageIsBack', { MESSAGE: message }));
      discardMutation
        .execute({ mutationID })
        .catch((error) => logger.error('Could not drop a refused message', error));
    }
  }, [refused, preferences]);
}
