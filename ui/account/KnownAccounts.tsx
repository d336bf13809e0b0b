import { View } from 'react-native';
import {
  getCurrentUserQuery,
  getUsersQuery,
  type KnownAccount,
  setCurrentUserMutation,
  useSubscription,
} from '../data';
import { HalcyonText, showAlert, space, useTheme, useWork } from '../kit';
import { logger } from './logger';
import { WayInButton } from './Providers';
import { text } from './texts';

/** The accounts that are still signed in here while none is in use. They open without a password and a network. */
export function KnownAccounts({ disabled }: { disabled: boolean }) {
  const { authentication } = useTheme();
  const { data: accounts } = useSubscription(getUsersQuery);
  const { data: currentUserID } = useSubscription(getCurrentUserQuery);
  const [open, isOpening] = useWork(async ({ userID }: KnownAccount) => {
    try {
      await setCurrentUserMutation.execute({ userID });
    } catch (error) {
      logger.error('The account can’t be opened', error);
      showAlert(text('genericLoginErrorTitle'), text('genericLoginErrorMessage'));
    }
  });
  const others = accounts?.filter(({ userID }) => userID !== currentUserID) ?? [];
  if (!others.length) return null;
  return (
    <View style={{ marginBottom: space.lg }}>
      <HalcyonText look="detail" style={{ color: authentication.subTitleTextColor, marginBottom: space.md }}>
        {text('stillSignedIn')}
      </HalcyonText>
      {others.map((account) => (
        <WayInButton
          key={account.userID}
          label={account.email || account.username || account.fullName || ''}
          disabled={disabled || isOpening}
          onPress={() => void open(account)}
        />
      ))}
    </View>
  );
}
