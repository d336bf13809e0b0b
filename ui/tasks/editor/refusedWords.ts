import { discardRefusedMutation, gql } from '../../data';
import { whenNobodyWrites } from '../../kit';
import { taskLabelQuery, taskUpdateMutation } from '../operations/documents';
import { askForWords } from './askForWords';
import { isGone } from './saveTask';

const refusedQuery = gql('{ RefusedMutations { mutationID isKept taskWords { task label } } }');

/**
 * Asks which words stay when a task was reworded here without a network, and elsewhere meanwhile. All that was refused of the
 * task makes one question. Resolves when it is answered.
 */
export async function settleRefusedWords(id: string, isWanted: () => boolean): Promise<void> {
  await whenNobodyWrites();
  const changes = (await refusedQuery.execute()).filter(
    ({ isKept, taskWords }) => isKept && taskWords?.task === id,
  );
  const own = changes.at(-1)?.taskWords?.label;
  // Like all other changes, words for a task that was deleted elsewhere go with it.
  const present = await taskLabelQuery.execute({ id }).catch((error) => {
    if (!isGone(error)) throw error;
  });
  // Somebody else may have signed in.
  if (!own || !isWanted()) return;
  const isOpen = present !== undefined && present !== own;
  const chosen = isOpen
    ? await new Promise<string>((choose) => void askForWords({ own, present, isSaved: true }, choose))
    : present;
  if (chosen !== present) await taskUpdateMutation.execute({ id, label: own });
  for (const { mutationID } of changes) await discardRefusedMutation.execute({ mutationID });
}
