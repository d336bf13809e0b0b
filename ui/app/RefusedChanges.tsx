/*
 * Watches the refused changes and sorts the kept ones by what they concern. Words of a task go to
 * a settling step that is imported on demand, entries with `fullNotebook` lead to a notice and are
 * then discarded, and the others share one alert that offers to retry or discard them. The effects
 * share one set of keys, task ids or mutation ids, so that a list delivered again doesn't start
 * the same work twice.
 */
import { useEffect, useRef } from 'react';
import { createLogger } from '../../core/logger';
import {
  type Answered,
  discardRefusedMutation,
  gql,
  notebookLabelQuery,
  spaceLabelQuery,
  unsentChangesQuery,
  useSubscription,
} from '../data';
import { I18NTable, textsOf, translate } from '../i18n';
import { showAlert, useLatest, whenNobodyWrites } from '../kit';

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
  // The space is only looked up if the label is null or undefined, and a failed lookup counts as
  // having no name. The result holds one quoted name or none, so `flat` drops the nameless ones.
  const name =
    label ?? (workspace && (await spaceLabelQuery.execute({ id: workspace }).catch(() => undefined)));
  return name ? [translate(I18NTable.Utils, 'quoted', { WORDS: name })] : [];
}
async function namesOf(changes: readonly RefusedChange[]): Promise<string> {
  const names = await Promise.all(changes.map(nameOf));
  // Two unlabelled changes in the same space would give its name twice; the set leaves one.
  return [...new Set(names.flat())].join(', ');
}

/** Words that have been written since may be refused, too, and belong to the same question. */
const isSent = (task: string, unsent: Answered<typeof unsentChangesQuery> | null | undefined): boolean =>
  unsent?.every(({ nodes, isSetAside }) => isSetAside || !nodes.includes(task)) ?? false;

/**
 * The key is added before the work starts and removed when it ends, even by an error. Calls in
 * between are dropped, and after a failure the next delivery can try again.
 */
function settle(asked: Set<string>, key: string, work: () => Promise<void>): void {
  if (asked.has(key)) return;
  asked.add(key);
  work()
    .catch((error) => logger.error('A refused change is still open', error))
    .finally(() => asked.delete(key));
}

/** Asks once what to do with changes that the service has refused. Without an answer it asks again at the next start. */
export function RefusedChanges() {
  const { data: refused } = useSubscription(refusedQuery);
  // Offline, the list may get long, and comes anew with each change.
  const isNeeded = refused?.some(({ taskWords }) => taskWords) ?? false;
  // While this is skipped or has no result yet, `unsent` is undefined. `isSent` then returns
  // false, so questions about words wait.
  const { data: unsent } = useSubscription(unsentChangesQuery, {}, { skip: !isNeeded });
  const latestUnsent = useLatest(unsent);
  const asked = useRef(new Set<string>());
  const isShown = useRef(false);
  useEffect(() => {
    // Set here and not just as the initial value, so that it is true again if React runs cleanup
    // and effect once more, as in strict mode.
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  useEffect(() => {
    for (const { isKept, taskWords } of refused ?? []) {
      const task = isKept && taskWords?.task;
      if (!task || !isSent(task, unsent)) continue;
      // The key is the task, not the mutation: of two refusals for one task, the second finds the
      // key taken and starts nothing.
      settle(asked.current, task, async () => {
        const { settleRefusedWords } = await import('../tasks/editor/refusedWords');
        // The check is called later, after further waiting, so it reads the refs and not the
        // `unsent` of this render.
        await settleRefusedWords(task, () => isShown.current && isSent(task, latestUnsent.current));
      });
    }
  }, [refused, unsent, latestUnsent]);
  useEffect(() => {
    for (const { mutationID, isKept, fullNotebook } of refused ?? [])
      if (isKept && fullNotebook)
        settle(asked.current, mutationID, async () => {
          const NOTEBOOK_NAME = (await notebookLabelQuery.execute({ id: fullNotebook })) ?? '';
          await whenNobodyWrites();
          // If the component has gone while waiting, the refusal is neither shown nor discarded
          // and stays for the next mount.
          if (!isShown.current) return;
          showAlert(text('notebookNotDeletedTitle'), text('notebookNotDeletedMessage', { NOTEBOOK_NAME }));
          await discardRefusedMutation.execute({ mutationID });
        });
  }, [refused]);
  useEffect(() => {
    const open = (refused ?? []).filter(
      // Messages go back into their chats' boxes.
      ({ mutationID, chatMessage, taskWords, fullNotebook, isKept }) =>
        isKept && !chatMessage && !taskWords && !fullNotebook && !asked.current.has(mutationID),
    );
    if (!open.length) return;
    const ids = open.map(({ mutationID }) => mutationID);
    // Marked before the names are looked up, since the list may arrive again during that wait. If
    // the alert is closed without a choice, the ids stay marked until the component is mounted
    // anew.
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
