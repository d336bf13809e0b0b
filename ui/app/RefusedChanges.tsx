import { useEffect, useRef } from 'react';
import { safeParse } from '../../core/json';
import { gql, useSubscription } from '../data';
import { textsOf } from '../i18n';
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

/** What the person called the thing that the change was about. */
function nameIn(json: string): string[] {
  const args = safeParse<Record<string, unknown>>(json) ?? {};
  const name = [args.label, args.name, args.filename, args.fileName].find(
    (one) => one && typeof one === 'string',
  );
  return name ? [`“${name}”`] : [];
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
    const names = [...new Set(open.flatMap(({ mutationJsonArgs }) => nameIn(mutationJsonArgs)))].join(', ');
    const decide = (mutation: typeof retryMutation | typeof discardMutation) => async () => {
      for (const mutationID of ids) {
        await mutation.execute({ mutationID });
        // If it is refused again, ask again.
        asked.current.delete(mutationID);
      }
    };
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
  }, [refused]);
  return null;
}
