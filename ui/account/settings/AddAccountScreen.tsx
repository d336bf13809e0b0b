/*
 * Wraps the sign-in form for a further account and shares the cancelStep ref with it, so that the
 * form can take over what the cancel button does.
 */
import { useRef } from 'react';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { I18NTable, translate } from '../../i18n';
import { showAlert, useNavigation } from '../../kit';
import { SignIn } from '../SignIn';

/** Signs in one more account, beside those that are there. */
export const AddAccountScreen: Screen = () => {
  const navigation = useNavigation<'AddAccountStack'>();
  const cancelStep = useRef<() => void>(undefined);
  // The ref is read on leaving, not while rendering, since changing a ref causes no new render.
  // Without a step the screen is popped.
  useBar({ leading: 'cancel', onLeave: () => (cancelStep.current ?? navigation.pop)() });
  return (
    <SignIn
      addingNewAccount
      cancelStep={cancelStep}
      debug={false}
      onLoginSuccessful={navigation.pop}
      onError={(error) => showAlert(translate(I18NTable.Alert, 'error'), error.message)}
    />
  );
};
