/** Tells users that their sign-in has ended: it has expired or was revoked. */
import { useEffect } from 'react';
import {
  AuthStateEnum,
  authStateQuery,
  getCurrentUserQuery,
  getUsersQuery,
  type KnownAccount,
  useSubscription,
} from '../data';
import { I18NTable, textsOf, translate } from '../i18n';
import { showAlert } from '../kit';
import { logger } from './logger';
import { signOut } from './signOut';
import { text } from './texts';

/** Signs the current account out. */
async function leave(nextUserID?: string): Promise<void> {
  try {
    const isDone = await signOut({ nextUserID, reason: 'account is expired or revoked!' });
    if (!isDone) logger.warn('Failed to logout');
  } catch (error) {
    logger.warn('Failed to logout:', error);
  }
}

function showExpiredAlertForSingleAccount(): void {
  logger.info('Show expired alert for single account');
  showAlert(text('signInRequiredTitle'), text('accountSignOut'));
}

type Account = Pick<KnownAccount, 'userID' | 'email' | 'username'>;
/** Offers to go on with another account on this device, if there is one. */
async function showExpiredAlertForMultiAccount(accounts: readonly Account[]): Promise<void> {
  const userID = await getCurrentUserQuery.execute();
  const current = accounts.find((one) => one.userID === userID);
  const name = current?.email || current?.username || '';
  logger.info('Show expired alert for multi account');
  showAlert(text('signInRequiredTitle'), text('accountSignOut'), [
    { text: text('signBackIntoButton', { name }), onPress: () => void leave() },
    {
      text: translate(I18NTable.Alert, 'alertCancelButtonTitle'),
      onPress: () => {
        const next = accounts.find((one) => one.userID !== userID)?.userID;
        logger.info('Canceled signin required alert, signout:', next);
        void leave(next);
      },
    },
  ]);
}

const ended: ReadonlySet<unknown> = new Set<AuthStateEnum>([
  AuthStateEnum.Expired,
  AuthStateEnum.BadAuthToken,
  AuthStateEnum.UserChanged,
  AuthStateEnum.PasswordResetRequired,
  AuthStateEnum.ClientNotSupported,
]);
/** Shows the alert once for each account. Only the app's root uses this, since a second one would show it again. */
export function useExpiryAlert(authState: AuthStateEnum | null | undefined): void {
  const hasEnded = ended.has(authState);
  const { data: userID } = useSubscription(getCurrentUserQuery, {}, { skip: !hasEnded });
  useEffect(() => {
    if (!hasEnded || !userID) return;
    let isCurrent = true;
    const tell = async () => {
      // When another account takes over, its id may arrive before its state.
      const state = await authStateQuery.execute();
      if (!isCurrent || !ended.has(state)) return;
      if (state === AuthStateEnum.ClientNotSupported) {
        const update = textsOf('Alert');
        return showAlert(update('updateAvailableTitle'), update('updateAvailableMessage'));
      }
      const accounts = await getUsersQuery.execute();
      if (accounts.length > 1) await showExpiredAlertForMultiAccount(accounts);
      else showExpiredAlertForSingleAccount();
    };
    tell().catch((error) => {
      logger.error('The accounts of this device are not known', error);
      showExpiredAlertForSingleAccount();
    });
    return () => {
      isCurrent = false;
    };
  }, [hasEnded, userID]);
}
