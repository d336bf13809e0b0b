import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { deployment } from '../../protocol/deployment';
import { I18NTable, translate } from '../i18n';
import {
  ActivityIndicatorOverlayBox,
  HalcyonText,
  HeaderTextButton,
  KitModal,
  showAlert,
  space,
  useSafeAreaInsets,
  useTheme,
  useWork,
  WebView,
} from '../kit';
import { alertNoConnection } from './alerts';
import { forgetPages, hasSignedIn } from './attempt';
import { loginSSOMutation } from './documents';
import { columnWidth, LoginHeaderBar, MainButton } from './fields';
import { logger, useLogLifecycleEffect } from './logger';
import { text } from './texts';

const SUCCESS = 'quilldex://business/auth/success/';
/** Only reads tokens from addresses of the service itself. Any other page could invent one. */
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
  const { bgPrimaryColor, authentication } = useTheme();
  const insets = useSafeAreaInsets();
  /** Set if the organisation's page can't be shown in a frame. It then opens a window. */
  const [openWindow, setOpenWindow] = useState<() => void>();

  const [signIn, isBusy] = useWork(async (ssoLoginToken: string) => {
    setOpenWindow(undefined);
    let isDone = false;
    try {
      await forgetPages();
      const { state } = await loginSSOMutation.execute({
        serviceHost: `https://${serviceHost}`,
        email,
        ssoLoginToken,
      });
      isDone = await hasSignedIn(state);
    } catch (error) {
      logger.error('failed sso login', error);
    }
    if (!isDone) return showAlert(translate(I18NTable.Alert, 'error'), text('ssoError'));
    onClose();
    onLoginSuccessful();
  });
  const onNavigation = (address: string) => {
    const token = ssoTokenOf(address, serviceHost);
    if (token) signIn(token);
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
            {openWindow && (
              <View style={styles.page}>
                <HalcyonText look="body" style={{ color: authentication.headerTextColor }}>
                  {text('ssoOwnWindow')}
                </HalcyonText>
                <MainButton label={text('continueButton')} disabled={false} onPress={openWindow} />
              </View>
            )}
            {uri && (
              // Keep this page mounted, since it listens to the window.
              <View style={openWindow ? { display: 'none' } : { flex: 1 }}>
                <WebView
                  title={text('signin')}
                  uri={uri}
                  onNavigation={onNavigation}
                  onForeignPage={(open) => setOpenWindow(() => open)}
                  onError={() => {
                    onClose();
                    alertNoConnection();
                  }}
                />
              </View>
            )}
          </>
        )}
        <ActivityIndicatorOverlayBox visible={isBusy} text={text('loggingIn')} modalBehavior={false} />
      </View>
    </KitModal>
  );
}

const styles = StyleSheet.create({
  page: { width: '100%', maxWidth: columnWidth, alignSelf: 'center', marginTop: space.xl },
});
