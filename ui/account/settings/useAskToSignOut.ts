/*
 * Gives a function that asks before signing out and passes the answer to `signOut`. The accounts
 * come from live subscriptions, while unsent changes are looked up at the moment of asking.
 * Cancelling calls nothing.
 */
import { getCurrentUserQuery, getUsersQuery, gql, useSubscription } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { type AlertButton, showAlert } from '../../kit';
import type { useSignOut } from '../useSignOut';
import { shownNameOf } from './accounts';
import { text } from './texts';

/** Also includes photos that aren't in a note yet, and unfinished texts. */
const isAnythingUnsentQuery = gql('{ IsAnythingUnsent }');

/** With several accounts on the device the person says whether all of them are meant. */
export function useAskToSignOut(signOut: ReturnType<typeof useSignOut>['signOut']): () => void {
  const { data: accounts } = useSubscription(getUsersQuery);
  const { data: currentUserID } = useSubscription(getCurrentUserQuery);
  const ask = async () => {
    // If the check fails, the question is still asked, just without the warning about unsent
    // changes.
    const isUnsent = await isAnythingUnsentQuery.execute().catch(() => false);
    const current = accounts?.find(({ userID }) => userID === currentUserID);
    // The first other account in the list takes over when just the current one is signed out.
    const next = accounts?.find(({ userID }) => userID !== currentUserID);
    const cancel: AlertButton = {
      text: translate(I18NTable.Alert, 'alertCancelButtonTitle'),
      style: 'cancel',
    };
    // The choice between one and all needs both accounts. With a single account, or before the
    // subscriptions have delivered, there is one plain sign-out button.
    const answers: readonly AlertButton[] =
      current && next
        ? [
            {
              text: text('signOutCurrentAccount', { DISPLAY_NAME: shownNameOf(current) }),
              onPress: () => signOut({ nextUserID: next.userID }),
            },
            { text: text('signOutAllAccounts'), onPress: () => signOut({ all: true }) },
            cancel,
          ]
        : [cancel, { text: text('signOut'), onPress: () => signOut() }];
    const question = text(next ? 'signOutAllDialogDescription' : 'signOutDialogDescription');
    showAlert(
      text('signOutDialogTitle'),
      isUnsent ? `${text('unsentChangesTitle')}\n\n${question}` : question,
      answers,
      { cancelable: true },
    );
  };
  // Drops the promise, so the result fits a press handler.
  return () => void ask();
}
