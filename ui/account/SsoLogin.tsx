import { useRef, useState } from 'react';
import { View } from 'react-native';
import { deployment } from '../../protocol/deployment';
import { AuthStateEnum, authStateQuery } from '../data';
import { I18NTable, translate } from '../i18n';
import {
  ActivityIndicatorOverlayBox,
  HeaderTextButton,
  host,
  isAndroid,
  KitModal,
  showAlert,
  useSafeAreaInsets,
  useTheme,
  WebView,
} from '../kit';
import { alertNoConnection } from './alerts';
import { loginSSOMutation } from './documents';
import { LoginHeaderBar } from './fields';
import { logger, useLogLifecycleEffect } from './logger';
import { text } from './texts';

const SUCCESS = 'quilldex://business/auth/success/';
/** Only the service itself may hand a token on within an address of its own; any other page could make one up. */
export function ssoTokenOf(address: string, serviceHost: string): string {
  const at = address.indexOf(SUCCESS);
  const isTrusted = at === 0 || (at > 0 && isOfHost(address, serviceHost));
  return isTrusted ? address.slice(at + SUCCESS.length) : '';
}
function isOfHost(address: string, serviceHost: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, host: name } = new URL(address);
  return protocol === 'https:' && (name === serviceHost || name === deployment.serviceHost);
}

interface Props {
  /** Where the organisation's page begins. */
  uri?: string;
  /** A host's name. */
  serviceHost: string;
  email: string;
  onClose(): void;
  onLoginSuccessful(): void;
}

/** The page on which an organisation signs its members in. */
export function SsoLogin({ uri, serviceHost, email, onClose, onLoginSuccessful }: Props) {
  useLogLifecycleEffect('SsoLogin');
  const { bgPrimaryColor } = useTheme();
  const insets = useSafeAreaInsets();
  const [isBusy, setIsBusy] = useState(false);
  const isRunning = useRef(false);

  const signIn = async (ssoLoginToken: string) => {
    isRunning.current = true;
    setIsBusy(true);
    let isDone = false;
    try {
      if (isAndroid()) await host().cookies.clearAll();
      await loginSSOMutation.execute({ serviceHost: `https://${serviceHost}`, email, ssoLoginToken });
      isDone = (await authStateQuery.execute()) === AuthStateEnum.Authorized;
    } catch (error) {
      logger.error('failed sso login', error);
    }
    isRunning.current = false;
    setIsBusy(false);
    if (!isDone) return showAlert(translate(I18NTable.Alert, 'error'), text('ssoError'));
    onClose();
    onLoginSuccessful();
  };
  const onNavigation = (address: string) => {
    const token = isRunning.current ? '' : ssoTokenOf(address, serviceHost);
    if (token) void signIn(token);
  };

  return (
    <KitModal animationType="slide" accessibilityLabel={text('signin')} onRequestClose={onClose}>
      <View style={{ flex: 1, backgroundColor: bgPrimaryColor, paddingTop: insets.top }}>
        {isBusy ? null : (
          <>
            <LoginHeaderBar
              title=""
              left={<HeaderTextButton onPress={onClose}>{text('ssoCancel')}</HeaderTextButton>}
            />
            {uri && (
              <WebView
                title={text('signin')}
                uri={uri}
                onNavigation={onNavigation}
                onError={() => {
                  onClose();
                  alertNoConnection();
                }}
              />
            )}
          </>
        )}
        <ActivityIndicatorOverlayBox visible={isBusy} text={text('loggingIn')} modalBehavior={false} />
      </View>
    </KitModal>
  );
}
