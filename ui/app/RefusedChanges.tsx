import { useEffect, useRef } from 'react';
import { safeParse } from '../../core/json';
import { gql, spaceLabelQuery, useSubscription } from '../data';
import { I18NTable, textsOf, translate } from '../i18n';
import { showAlert } from '../kit';

const refusedQuery = gql('{ RefusedMutations { mutationID mutationName mutationJsonArgs isKept } }');
const retryMutation = gql(
  'mutation RetryRefused($mutationID: String!) { refusedMutationRetry(mutationID: $mutationID) { success } }',
);
const discardMutation = gql(
  'mutation DiscardRefused($mutationID: String!) { refusedMutationDiscard(mutationID: $mutationID) { success } }',
);
const text = textsOf('Alert');

/** Messages go back into their chats' boxes. */
const handledElsewhere: ReadonlySet<string> = new Set(['messageSendToThread']);

/** What the person called the thing that the change was about, or the space in which it was. */
async function nameIn(json: string): Promise<string[]> {
  const args = safeParse<Record<string, unknown>>(json) ?? {};
  const isName = (one: unknown) => one && typeof one === 'string';
  let name = [args.label, args.name, args.filename, args.fileName].find(isName);
  if (!name && typeof args.workspace === 'string')
    name = await spaceLabelQuery.execute({ id: args.workspace }).catch(() => undefined);
  return name ? [translate(I18NTable.Utils, 'quoted', { WORDS: name })] : [];
}
async function namesIn(changes: readonly { mutationJsonArgs: string }[]): Promise<string> {
  const names = await Promise.all(changes.map(({ mutationJsonArgs }) => nameIn(mutationJsonArgs)));
  return [...new Set(names.flat())].join(', ');
}

/** Asks once what to do with changes that the service has refused. Without an answer it asks again at the next start. */
export function RefusedChanges() {
  const { data: refused } = useSubscription(refusedQuery);
  const asked = useRef(new Set<string>());
  useEffect(() => {
    const open = (refused ?? []).filter(
      ({ mutationID, mutationName, isKept }) =>
        isKept && !handledElsewhere.has(mutationName) && !asked.current.has(mutationID),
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
    void namesIn(open).then((names) =>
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
      ),
    );
  }, [refused]);
  return null;
}
