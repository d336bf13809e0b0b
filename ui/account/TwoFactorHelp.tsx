import { useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { targetUrlCreateMutation } from '../data';
import { HeaderTextButton, KitModal, useSafeAreaInsets, useTheme, WebView } from '../kit';
import { alertNoConnection } from './alerts';
import { LoginHeaderBar } from './fields';
import { logger } from './logger';
import { text } from './texts';

const PAGE = 'TwoStepHelp.action';

interface Props {
  visible: boolean;
  serviceHost: string;
  secondFactorTempToken: string;
  onClose(): void;
}

/** The service's own page on how to get a code; it knows the person by the half of the sign-in that is done. */
export function TwoFactorHelp({ visible, serviceHost, secondFactorTempToken, onClose }: Props) {
  const { bgPrimaryColor } = useTheme();
  const insets = useSafeAreaInsets();
  const [address, setAddress] = useState<string>();

  useEffect(() => {
    let isCurrent = true;
    targetUrlCreateMutation
      .execute({
        url: PAGE,
        utm_medium: 'login',
        host: serviceHost,
        ...(secondFactorTempToken && { two_factor_token: secondFactorTempToken }),
      })
      .then((url) => isCurrent && setAddress(url))
      .catch((error) => logger.warn('TwoFactorHelp ', error));
    return () => {
      isCurrent = false;
    };
  }, [serviceHost, secondFactorTempToken]);

  return (
    <KitModal
      visible={visible}
      animationType="slide"
      accessibilityLabel={text('helpTitle')}
      onRequestClose={onClose}
    >
      <View style={{ flex: 1, backgroundColor: bgPrimaryColor, paddingTop: insets.top }}>
        <LoginHeaderBar
          title={text('helpTitle')}
          right={<HeaderTextButton onPress={onClose}>{text('helpDone')}</HeaderTextButton>}
        />
        {address && <HelpPage address={address} onClose={onClose} />}
      </View>
    </KitModal>
  );
}

/** Whatever leads elsewhere closes the help. */
function HelpPage({ address, onClose }: { address: string; onClose(): void }) {
  const wasReached = useRef(false);
  return (
    <WebView
      title={text('helpTitle')}
      uri={address}
      onNavigation={(current) => {
        if (current.includes(PAGE)) wasReached.current = true;
        else onClose();
      }}
      onError={() => {
        onClose();
        if (!wasReached.current) alertNoConnection();
      }}
    />
  );
}
