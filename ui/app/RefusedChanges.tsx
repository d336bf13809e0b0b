import { useEffect, useRef } from 'react';
import { createLogger } from '../../core/logger';
import {
  type Answered,
  discardRefusedMutation,
  gql,
  notebookLabelQuery,
  spaceLabelQuery,
  useSubscription,
} from '../data';
import { I18NTable, textsOf, translate } from '../i18n';
import { showAlert, whenNobodyWrites } from '../kit';

const logger = createLogger('ui');
const refusedQuery = gql(`{
  RefusedMutations { mutationID isKept label workspace chatMessage { thread } taskWords { task } fullNotebook }
}`);
const retryMutation = gql(
  'mutation RetryRefused($mutationID: String!) { refusedMutationRetry(mutationID: $mutationID) { success } }',
);
const text = textsOf('Alert');

type RefusedChange = Answered<typeof refusedQuery>[number];
/** What the person called the thing that the change was about, or the space in which it was. */
async function nameOf({ label, workspace }: RefusedChange): Promise<string[]> {
  const name =
    label ?? (workspace && (await spaceLabelQuery.execute({ id: workspace }).catch(() => undefined)));
  return name ? [translate(I18NTable.Utils, 'quoted', { WORDS: name })] : [];
}
async function namesOf(changes: readonly RefusedChange[]): Promise<string> {
  const names = await Promise.all(changes.map(nameOf));
  return [...new Set(names.flat())].join(', ');
}

/** Asks once what to do with changes that the service has refused. Without an answer it asks again at the next start. */
export function RefusedChanges() {
  const { data: refused } = useSubscription(refusedQuery);
  const asked = useRef(new Set<string>());
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  useEffect(() => {
    const settle = (key: string, work: () => Promise<void>) => {
      if (asked.current.has(key)) return;
      asked.current.add(key);
      work()
        .catch((error) => logger.error('A refused change is still open', error))
        .finally(() => asked.current.delete(key));
    };
    for (const { mutationID, isKept, taskWords, fullNotebook } of refused ?? []) {
      if (isKept && taskWords)
        settle(taskWords.task, async () => {
          const { settleRefusedWords } = await import('../tasks/editor/refusedWords');
          await settleRefusedWords(taskWords.task, () => isShown.current);
        });
      if (isKept && fullNotebook)
        settle(mutationID, async () => {
          const NOTEBOOK_NAME = (await notebookLabelQuery.execute({ id: fullNotebook })) ?? '';
          await whenNobodyWrites();
          if (!isShown.current) return;
          showAlert(text('notebookNotDeletedTitle'), text('notebookNotDeletedMessage', { NOTEBOOK_NAME }));
          await discardRefusedMutation.execute({ mutationID });
        });
    }
  }, [refused]);
  useEffect(() => {
    const open = (refused ?? []).filter(
      // Messages go back into their chats' boxes.
      ({ mutationID, chatMessage, taskWords, fullNotebook, isKept }) =>
        isKept && !chatMessage && !taskWords && !fullNotebook && !asked.current.has(mutationID),
    );
    if (!open.length) return;
    const ids = open.map(({ mutationID }) => mutationID);
    for (const id of ids) asked.current.add(id);
    const decide = (mutation: typeof retryMutation | typeof discardRefusedMutation) => async () => {
      for (const mutationID of ids) {
        await mutation.execute({ mutationID });
        // If it is refused again, ask again.
        asked.current.delete(mutationID);
      }
    };
    const ask = async () => {
      const names = await namesOf(open);
      await whenNobodyWrites();
      // Somebody else may have signed in.
      if (!isShown.current) return;
      showAlert(
        text('refusedChangesTitle'),
        names ? text('refusedChangesNamed', { NAMES: names }) : text('refusedChangesUnnamed'),
        [
          { text: text('refusedChangesRetry'), onPress: () => void decide(retryMutation)() },
          {
            text: text('refusedChangesDiscard'),
            style: 'destructive',
            onPress: () => void decide(discardRefusedMutation)(),
          },
        ],
        { cancelable: true },
      );
    };
    void ask();
  }, [refused]);
  return null;
}
