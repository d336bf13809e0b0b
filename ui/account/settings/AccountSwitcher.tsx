import { memo, useCallback } from 'react';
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
  HalcyonText,
  ListSectionHeader,
  ProfileImage,
  showAlert,
  space,
  testID,
  testIDs,
  useAnyNavigation,
  useLatest,
  useTheme,
} from '../../kit';
import { AddAccountRow, PORTRAIT } from './AddAccountRow';
import { detailOf, shownNameOf } from './accounts';
import { text } from './texts';

const ACCOUNT_LIMIT = 5;

interface RowProps {
  profileName: string;
  profilePhotoUrl?: string | null;
  /** The line under the name. */
  corporation?: string | null;
  isSelected: boolean;
  accountTestID: string;
  /** Which account the row stands for; given to `onPressAccount`. */
  userID: string;
  onPressAccount(userID: string): void;
}
const AccountListRow = memo(function AccountListRow({
  profileName,
  profilePhotoUrl,
  corporation,
  isSelected,
  accountTestID,
  userID,
  onPressAccount,
}: RowProps) {
  const { accountSettings, list, selectionColor } = useTheme();
  return (
    <TouchableHighlight
      role="radio"
      aria-checked={isSelected}
      underlayColor={list.highlightColor}
      onPress={() => onPressAccount(userID)}
      {...testID(accountTestID)}
    >
      <View style={[styles.row, { borderBottomColor: accountSettings.dividerColor }]}>
        <View aria-hidden>
          <ProfileImage source={profilePhotoUrl} circleSize={PORTRAIT} style={styles.photo} />
        </View>
        <View style={styles.names}>
          <HalcyonText
            look="name"
            numberOfLines={2}
            accessibilityLabel={profileName}
            style={{ color: accountSettings.titleColor }}
          >
            {profileName}
          </HalcyonText>
          {corporation ? (
            <HalcyonText
              look="detail"
              numberOfLines={2}
              accessibilityLabel={corporation}
              style={{ color: accountSettings.detailColor }}
            >
              {corporation}
            </HalcyonText>
          ) : null}
        </View>
        {isSelected && <CheckIcon color={selectionColor} />}
      </View>
    </TouchableHighlight>
  );
});

/** What is still being written belongs to the account that is left. The mark moves once the data layer has changed over. */
async function switchTo({ userID, email }: KnownAccount): Promise<void> {
  try {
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
  const accounts = useSubscription(getUsersQuery).data ?? [];
  const { data: currentUserID } = useSubscription(getCurrentUserQuery);
  const record = (action: string) => recordClientEvent({ category: 'account', action, label: eventLabel });
  const press = useLatest((userID: string) => {
    record('switch');
    const account = accounts.find((known) => known.userID === userID);
    if (account) void switchTo(account);
  });
  const pressAccount = useCallback((userID: string) => press.current(userID), [press]);
  const add = () => {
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
            userID={account.userID}
            profileName={shownNameOf(account)}
            profilePhotoUrl={account.photoUrl}
            corporation={detailOf(account)}
            isSelected={account.userID === currentUserID}
            accountTestID={`${testIDs.accountSwitcherRowPrefix}${i}`}
            onPressAccount={pressAccount}
          />
        ))}
      </View>
      <AddAccountRow title={text('addAccount')} onPress={add} />
    </View>
  );
}

const styles = StyleSheet.create({
  names: { flex: 1, marginEnd: space.md },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 70,
    marginStart: space.lg,
    paddingEnd: space.lg,
    paddingVertical: space.sm,
    borderBottomWidth: 1,
  },
  photo: { marginStart: 0, marginEnd: space.lg },
});
