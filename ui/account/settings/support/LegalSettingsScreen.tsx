/*
 * Lists the legal pages and opens the pressed one in the browser screen. The attributions are a
 * local file and open without a network; the terms and the privacy policy need one, and without it
 * the press ends in an alert.
 */
import { ScrollView } from 'react-native';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { PRIVACY_POLICY_URL, TERMS_OF_SERVICE_URL } from '../../../data';
import { SettingsRow, useNavigation, useTheme } from '../../../kit';
import { text } from '../texts';
import { alertNoConnection, isOffline } from './noConnection';

/** Comes with the app. */
const ATTRIBUTIONS_URL = 'file:///android_asset/legal.html';
/**
 * The first item of each pair is the text key and also the React key. The const assertion keeps it
 * a literal type instead of a plain string.
 */
const pages = [
  ['legalAttributions', ATTRIBUTIONS_URL],
  ['legalTermsOfService', TERMS_OF_SERVICE_URL],
  ['legalPrivacyPolicy', PRIVACY_POLICY_URL],
] as const;

export const LegalSettingsScreen: Screen = () => {
  useBar({ title: text('legalTitle') });
  const { navigate } = useNavigation<'LegalSettingsScreen'>();
  const { bgPrimaryColor } = useTheme();
  return (
    <ScrollView style={{ backgroundColor: bgPrimaryColor }}>
      {pages.map(([key, url], i) => (
        <SettingsRow
          key={key}
          text={text(key)}
          showRightArrow
          showDividerBelow={i < pages.length - 1}
          onPress={() => {
            // Asked at the press and not while drawing, so the answer isn't left over from an
            // earlier render.
            if (url !== ATTRIBUTIONS_URL && isOffline()) return alertNoConnection();
            const title = text(key);
            navigate('WebBrowserScreen', { url, title, headerAction: 'done', backgroundColor: 'white' });
          }}
        />
      ))}
    </ScrollView>
  );
};
