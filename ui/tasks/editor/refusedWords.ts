import { discardRefusedMutation, gql, observe } from '../../data';
import { whenNobodyWrites } from '../../kit';
import { taskLabelQuery } from '../operations/documents';
import { askForWords } from './askForWords';

const refusedQuery = gql(
  '{ RefusedMutations { mutationID isKept taskWords { task label formerLabel others } } }',
);
const rewordMutation = gql(`
  mutation ($id: String!, $label: String!, $formerLabel: String!, $mayBeLate: Boolean!) {
    taskUpdate(task: $id, label: $label, formerLabel: $formerLabel, mayBeLate: $mayBeLate) { success }
  }
`);

/**
 * Asks which words stay when a task was reworded here and elsewhere at the same time. All that was refused of the task makes
 * one question. Resolves when it is answered.
 */
export async function settleRefusedWords(id: string, isWanted: () => boolean): Promise<void> {
  await whenNobodyWrites();
  const changes = (await refusedQuery.execute()).flatMap(({ mutationID, isKept, taskWords }) =>
    isKept && taskWords?.task === id ? { mutationID, ...taskWords } : [],
  );
  const last = changes.at(-1);
  if (!last) return;
  const { label: own, others } = last;
  let stop = () => {};
  let close = () => {};
  let shown = others;
  const chosen = await new Promise<string | null | undefined>((choose, fail) => {
    // Whoever renames the task now does so in the question, too.
    stop = observe(taskLabelQuery, { id })((label) => {
      close();
      // Somebody else may have signed in.
      if (!isWanted()) return choose(undefined);
      // The refusal is often here before the words for which the service gave it.
      const present = changes.some(({ formerLabel }) => formerLabel === label) ? others : label;
      // Like all other changes, words for a task that was deleted elsewhere go with it.
      if (present === null || present === own) return choose(null);
      shown = present;
      // After a step back, the task can be written in without a question each time. The next start asks again.
      close = askForWords({ own, present, onDismiss: () => stop() }, choose);
    }, fail);
  }).finally(() => stop());
  if (chosen === undefined) return;
  // If others have reworded it in this moment, the question comes again. If they have closed the note meanwhile, the words go
  // into one of the user's own.
  if (chosen === own) await rewordMutation.execute({ id, label: own, formerLabel: shown, mayBeLate: true });
  for (const { mutationID } of changes) await discardRefusedMutation.execute({ mutationID });
}
