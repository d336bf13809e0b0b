/*
 * Shows the signed-in accounts as a group of radio rows and lets the user move to another one or
 * add one more. The accounts and the current user's ID come from two subscriptions, and the
 * component keeps no selection of its own. A press records an event and starts switchTo, and the
 * check mark follows only when the subscription reports the new ID. The row below the group opens
 * the stack for adding an account, unless the limit has been reached.
 */
import { StyleSheet, TouchableHighlight, View } from 'react-native';
import { logger } from '../../../core/logger';
import {
  getCurrentUserQuery,
  getUsersQuery,
  type KnownAccount,
  recordClientEvent,
  setCurrentUserMutation,
  useSubscription,
} from '../../data';
import { lastCall } from '../../data/lastCall';
import { I18NTable, translate } from '../../i18n';
import {
  arrowKeys,
  CheckIcon,
  ListSectionHeader,
  showAlert,
  space,
  testID,
  testIDs,
  useAnyNavigation,
  useTheme,
} from '../../kit';
import { AccountIdentity } from '../AccountIdentity';
import { AddAccountRow } from './AddAccountRow';
import { text } from './texts';

/**
 * Compared with >=, so with 4 accounts one more can be added, and with 5 the alert comes instead.
 */
const ACCOUNT_LIMIT = 5;

interface RowProps {
  account: KnownAccount;
  isSelected: boolean;
  accountTestID: string;
  onPress(): void;
}
function AccountListRow({ account, isSelected, accountTestID, onPress }: RowProps) {
  const { accountSettings, list, selectionColor } = useTheme();
  return (
    <TouchableHighlight
      role="radio"
      aria-checked={isSelected}
      underlayColor={list.highlightColor}
      onPress={onPress}
      {...testID(accountTestID)}
    >
      <View style={[styles.row, { borderBottomColor: accountSettings.dividerColor }]}>
        <AccountIdentity account={account} />
        {isSelected && <CheckIcon color={selectionColor} />}
      </View>
    </TouchableHighlight>
  );
}

/**
 * First saves what is still being written, since it belongs to the old account. The mark moves once the data layer uses the
 * new one.
 */
async function switchTo({ userID, email }: KnownAccount): Promise<void> {
  // Failures end in the log and never leave this function, which is why the caller can drop the
  // promise with void.
  try {
    // Must be awaited before the mutation. If it rejects, the mutation is skipped and the old
    // account stays current.
    await lastCall();
    if (await setCurrentUserMutation.execute({ userID }))
      logger.info(`Switched to another account: ${email}`);
  } catch (error) {
    logger.info('Failed to switch to another account', error);
  }
}

/** The accounts that are signed in on this device. */
export function AccountSwitcher({ eventLabel = 'main-nav>settings>account' }: { eventLabel?: string }) {
  const { navigate } = useAnyNavigation();
  // Until the query has delivered, the list is empty and only the title and the row for adding are
  // drawn.
  const accounts = useSubscription(getUsersQuery).data ?? [];
  const { data: currentUserID } = useSubscription(getCurrentUserQuery);
  const record = (action: string) => recordClientEvent({ category: 'account', action, label: eventLabel });
  // The event is recorded before the switch starts, so it counts presses and not successful
  // switches.
  const press = (account: KnownAccount) => {
    record('switch');
    void switchTo(account);
  };
  const add = () => {
    // At the limit the function ends here, with neither an event nor a change of screen.
    if (accounts.length >= ACCOUNT_LIMIT)
      return showAlert(text('accountLimitTitle'), text('accountLimitMessage'), [
        { text: translate(I18NTable.Alert, 'alertOKButtonTitle') },
      ]);
    record('add-account');
    navigate('AddAccountStack');
  };
  return (
    <View>
      <View style={{ paddingTop: space.sm }}>
        <ListSectionHeader title={text('accountSwitch')} />
      </View>
      <View {...arrowKeys} role="radiogroup" accessibilityLabel={text('accountSwitch')}>
        {accounts.map((account, i) => (
          <AccountListRow
            key={account.userID}
            account={account}
            isSelected={account.userID === currentUserID}
            accountTestID={`${testIDs.accountSwitcherRowPrefix}${i}`}
            onPress={() => press(account)}
          />
        ))}
      </View>
      <AddAccountRow title={text('addAccount')} onPress={add} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 70,
    marginStart: space.lg,
    paddingEnd: space.lg,
    paddingVertical: space.sm,
    borderBottomWidth: 1,
  },
});
