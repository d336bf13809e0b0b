import { useEffect, useRef } from 'react';
import { createLogger } from '../../core/logger';
import { type Answered, gql, spaceLabelQuery, useSubscription } from '../data';
import { I18NTable, textsOf, translate } from '../i18n';
import { showAlert, whenNobodyWrites } from '../kit';

const logger = createLogger('ui');
const refusedQuery = gql(`{
  RefusedMutations { mutationID isKept label workspace chatMessage { thread } taskWords { task } }
}`);
const retryMutation = gql(
  'mutation RetryRefused($mutationID: String!) { refusedMutationRetry(mutationID: $mutationID) { success } }',
);
const discardMutation = gql(
  'mutation DiscardRefused($mutationID: String!) { refusedMutationDiscard(mutationID: $mutationID) { success } }',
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
    for (const { isKept, taskWords } of refused ?? []) {
      if (!isKept || !taskWords || asked.current.has(taskWords.task)) continue;
      const { task } = taskWords;
      asked.current.add(task);
      import('../tasks/editor/refusedWords')
        .then(({ settleRefusedWords }) => settleRefusedWords(task, () => isShown.current))
        .catch((error) => logger.error('The words of a task stay refused', error))
        .finally(() => asked.current.delete(task));
    }
  }, [refused]);
  useEffect(() => {
    const open = (refused ?? []).filter(
      // Messages go back into their chats' boxes.
      ({ mutationID, chatMessage, taskWords, isKept }) =>
        isKept && !chatMessage && !taskWords && !asked.current.has(mutationID),
    );
    if (!open.length) return;
    const ids = open.map(({ mutationID }) => mutationID);
    for (const id of ids) asked.current.add(id);
    const decide = (mutation: typeof retryMutation | typeof discardMutation) => async () => {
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
            onPress: () => void decide(discardMutation)(),
          },
        ],
        { cancelable: true },
      );
    };
    void ask();
  }, [refused]);
  return null;
}
