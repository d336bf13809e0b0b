/*
 * Shows a full-screen offer to e-mail the person a link to the desktop app. The screen component
 * marks the promotion as shown on mount and closes itself on either answer, while the inner
 * component only draws and reports taps. Neither request holds up the screen: failures are logged
 * as warnings.
 */
import { useEffect } from 'react';
import { createLogger } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import {
  MarketingEmailType,
  SecondClientUpsellModal as promotion,
  sendMarketingEmail,
  updatePromotionStatus,
} from '../../data';
import { textsOf } from '../../i18n';
import { ModalFullScreen2Btn, useNavigation, useTheme } from '../../kit';

const logger = createLogger('settings');
const text = textsOf('SecondClientUpsellModal');

interface Props {
  visible: boolean;
  onCtaTap(): void;
  onCancel(): void;
}
/** Offers the app for the computer. */
export function SecondClientUpsell({ visible, onCtaTap, onCancel }: Props) {
  const { src, backgroundColor, textColor } = useTheme().onboarding.secondClientUpsell;
  return (
    <ModalFullScreen2Btn
      visible={visible}
      imageSrc={src}
      backgroundColor={backgroundColor}
      textColor={textColor}
      headerText={text('completeYourSetup')}
      bodyText={text('getQuilldexApp')}
      ctaText={text('emailMe')}
      cancelText={text('noThanks')}
      onCtaTap={onCtaTap}
      onCancel={onCancel}
    />
  );
}

export const SecondClientUpsellModal: Screen = () => {
  useBar(null);
  const { dismiss } = useNavigation<'SecondClientUpsellModal'>();
  // The empty dependency list reports the promotion once per mount, not on each render.
  useEffect(() => {
    updatePromotionStatus(promotion).catch((error) => logger.warn('The prompt counts as not shown', error));
  }, []);
  // Closes without waiting for the mail request, so a slow or failed request can't keep the person
  // here; they aren't told when it fails.
  const sendLink = () => {
    sendMarketingEmail(MarketingEmailType.DesktopUpsell).catch((error) =>
      logger.warn('The link wasn’t sent', error),
    );
    dismiss();
  };
  return <SecondClientUpsell visible onCtaTap={sendLink} onCancel={() => dismiss()} />;
};
