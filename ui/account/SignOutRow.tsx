import { SideNavigationRow } from '../app/shell/SideNavigationRow';
import { I18NTable, textsOf, translate } from '../i18n';
import { ActivityIndicatorOverlayBox, SignOutIcon, showAlert } from '../kit';
import { useSignOut } from './useSignOut';

const settings = textsOf('Settings');
function askToSignOut(signOut: () => Promise<void>): void {
  const buttons = [
    { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
    { text: settings('signOut'), style: 'destructive', onPress: () => void signOut() },
  ] as const;
  const [title, message] = [settings('signOutDialogTitle'), settings('signOutDialogDescription')];
  showAlert(title, message, buttons, { cancelable: true });
}

/** The way out, as long as there is no screen for the account. */
export function SignOutRow() {
  const { isSigningOut, signOut } = useSignOut();
  return (
    <>
      <SideNavigationRow
        role="button"
        icon={SignOutIcon}
        text={settings('signOut')}
        onPress={() => askToSignOut(signOut)}
      />
      <ActivityIndicatorOverlayBox visible={isSigningOut} text={settings('signingOut')} />
    </>
  );
}
