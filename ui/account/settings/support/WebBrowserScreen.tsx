/*
 * Shows a web address or a piece of HTML inside the app, for the two routes that share this
 * screen. What it shows and which buttons close it come from the route's parameters. Given cookies
 * are set before the `WebView` is mounted, so the first request can already carry them. Each
 * address the page reports goes to `onRequest`, and a true answer pops the screen.
 */
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { I18NTable, translate } from '../../../i18n';
import { DoneButton, host, showAlert, useNavigation, useTheme, WebView } from '../../../kit';
import { endBrowserSignIn } from '../../attempt';

const logger = createLogger('settings');

/** A page of the service, or one that comes with the app. */
export const WebBrowserScreen: Screen = () => {
  const navigation = useNavigation<'WebBrowserScreen'>();
  const { bgPrimaryColor } = useTheme();
  const action = navigation.getParam('headerAction');
  // `done` and `dismiss` add the same button but differ in reach: `pop` leaves this screen,
  // `dismiss` is called on the navigation as a whole.
  useBar({
    title: navigation.getParam('title', ''),
    leading: action === 'cancel' ? 'cancel' : 'back',
    buttons: (action === 'done' || action === 'dismiss') && (
      <DoneButton onPress={() => (action === 'dismiss' ? navigation.dismiss() : navigation.pop())} />
    ),
  });
  const url = navigation.getParam('url');
  const html = navigation.getParam('html');
  const cookies = navigation.getParam('cookies');
  // Without cookies the page is drawn in the first render; an empty list counts as none.
  const [isReady, setIsReady] = useState(!cookies?.length);
  useEffect(() => {
    if (!cookies?.length) return;
    const set = ({ url, value }: { url: string; value: string }) =>
      host().cookies.setFromResponse(url, value);
    // `allSettled` doesn't reject, so a cookie that fails to be set can't keep the page from
    // loading.
    void Promise.allSettled(cookies.map(set)).then(() => setIsReady(true));
    // Registered just for pages with cookies; the opener of any other page ends the sign-in
    // itself, as `useMoreSettings` does.
    return () => void endBrowserSignIn();
  }, [cookies]);
  const onError = (error: Error) => {
    logger.error('Unable to load browser: ', error);
    navigation.pop();
    showAlert(
      translate(I18NTable.Errors, 'webviewLoadFailedTitle'),
      translate(I18NTable.Errors, 'webviewLoadFailedSubtitle'),
      undefined,
      { cancelable: true },
    );
  };
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      {isReady && (url || html) && (
        <WebView
          title={navigation.getParam('title', url ?? 'Quilldex')}
          {...(url ? { uri: url } : { html: html! })}
          backgroundColor={navigation.getParam('backgroundColor', 'transparent')}
          onNavigation={(address) => navigation.getParam('onRequest')?.({ url: address }) && navigation.pop()}
          onError={onError}
        />
      )}
    </View>
  );
};
