/*
 * Shows a modal with the reason why notifications don't arrive and, where the host can open the
 * settings, a button that goes there. The number of the showing comes in as `attempts`; `close`
 * stores the next one through `promptState`, which gives it back for a later showing. Failures to
 * save or to open something are logged and don't keep the modal open.
 */
import { logAndDiscardError } from '../../../core/logger';
import { HELP_LINK } from '../../data';
import { textsOf } from '../../i18n';
import { CtaButtonSecondary, host, ModalPartialScreen2Btn, useTheme } from '../../kit';
import { doNotShowAnymore, setAttempts } from './promptState';

const text = textsOf('Notification');
/** From this showing on, people can be rid of it. */
const FIRST_REFUSABLE_ATTEMPT = 3;

interface Props {
  dismissModal(): void;
  /** Which showing this is. */
  attempts: number;
}
/** Tells why no reminder will be seen, and leads to where that can be changed. */
export function NotificationsPermissionModal({ dismissModal, attempts }: Props) {
  const { permissionsImage } = useTheme().personalizedOnboarding;
  const { openSettings } = host().permissions;
  // Counts this showing and saves whatever else is in `kept`: closing the third one stores 4. The
  // modal goes away without waiting for the storage.
  const close = (...kept: Promise<void>[]) => {
    const saving = Promise.all([setAttempts(attempts + 1), ...kept]);
    void logAndDiscardError(saving, 'NotificationsPermissionsModal: Error saving attempts to async storage');
    dismissModal();
  };
  // Leaves the modal open, so that people can still choose after reading the help.
  const openHelp = () => void logAndDiscardError(host().openURL(HELP_LINK.NOTIFICATIONS), 'No help opened');
  const buttons = openSettings
    ? {
        ctaText: text('permissionsPromptCta'),
        // Doesn't go through `close`, so the stored number stays as it is.
        onCtaTap() {
          void logAndDiscardError(openSettings(), 'Could not open the settings');
          dismissModal();
        },
        cancelText: text('permissionsPromptHelp'),
        onCancel: openHelp,
      }
    : // Browsers keep their settings to themselves.
      { ctaText: text('permissionsPromptHelp'), onCtaTap: openHelp, onCancel: () => close() };
  return (
    <ModalPartialScreen2Btn
      {...buttons}
      hasCloseButton
      onClose={() => close()}
      imageSrc={permissionsImage}
      headerText={text('permissionsPromptTitle')}
      bodyText={text('permissionsPromptBody')}
      extraElement={
        attempts >= FIRST_REFUSABLE_ATTEMPT && (
          <CtaButtonSecondary
            text={text('permissionsPromptDontAskAgain')}
            onPress={() => close(doNotShowAnymore())}
            style={{ minHeight: 40 }}
          />
        )
      }
    />
  );
}
