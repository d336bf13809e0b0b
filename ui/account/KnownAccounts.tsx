/*
 * Finds the accounts that are signed in but not in use, and lists them as rows to press. A press
 * runs the mutation that makes that account the current one. The component itself reports nothing
 * back on success: the hook's subscriptions to the users and to the current user are what bring
 * the change to the screen.
 */
import { StyleSheet, TouchableHighlight, View } from 'react-native';
import {
  getCurrentUserQuery,
  getUsersQuery,
  type KnownAccount,
  setCurrentUserMutation,
  useSubscription,
} from '../data';
import { corners, HalcyonText, showAlert, space, useTheme, useWork } from '../kit';
import { AccountIdentity } from './AccountIdentity';
import { logger } from './logger';
import { text } from './texts';

/** The accounts that are signed in here without being in use; undefined until that is known. */
export function useKnownAccounts(): KnownAccount[] | undefined {
  const { data: accounts } = useSubscription(getUsersQuery);
  const { data: currentUserID } = useSubscription(getCurrentUserQuery);
  // With accounts 1 and 2 and the current user 2, only 1 is left. A current user of null equals no
  // id, so the whole list stays. While the accounts themselves aren't loaded, the result is
  // undefined, which callers can tell from an empty list.
  return accounts?.filter(({ userID }) => userID !== currentUserID);
}

interface Props {
  accounts: readonly KnownAccount[];
  /**
   * Lets the parent lock the rows during work of its own; it is combined with `isOpening`.
   */
  disabled: boolean;
}
/** Offers these accounts while none is in use. They open without a password and a network. */
export function KnownAccounts({ accounts, disabled }: Props) {
  const { authentication, list } = useTheme();
  // One `useWork` serves all the rows, so while one account is opening, the others can't be
  // pressed either. A failed mutation is caught inside, which is why the press handler can drop
  // the promise.
  const [open, isOpening] = useWork(async ({ userID }: KnownAccount) => {
    try {
      await setCurrentUserMutation.execute({ userID });
    } catch (error) {
      // The cause goes to the log alone; the user gets a general message and can press again.
      logger.error('The account can’t be opened', error);
      showAlert(text('genericLoginErrorTitle'), text('genericLoginErrorMessage'));
    }
  });
  return (
    <View style={styles.accounts}>
      <HalcyonText look="detail" style={{ color: authentication.subTitleTextColor }}>
        {text('stillSignedIn')}
      </HalcyonText>
      {accounts.map((account) => (
        <TouchableHighlight
          key={account.userID}
          role="button"
          disabled={disabled || isOpening}
          underlayColor={list.highlightColor}
          onPress={() => void open(account)}
          style={[styles.frame, { borderColor: authentication.textInputBottomLineColor }]}
        >
          <View style={styles.account}>
            <AccountIdentity account={account} />
          </View>
        </TouchableHighlight>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  accounts: { gap: space.sm, marginBottom: space.xl },
  frame: { borderWidth: 1, borderRadius: corners.button },
  account: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 56,
    paddingVertical: space.xs,
    paddingStart: space.md,
  },
});
