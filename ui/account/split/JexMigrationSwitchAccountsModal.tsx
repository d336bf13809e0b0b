/*
 * Explains, in two pictures under tabs, how to switch to the business account on a desktop and on
 * a phone. The button records an event and then calls `onFinish`, which moves the onboarding flow
 * on unless the caller gives another function. `LightPage` supplies the frame and the light theme.
 */
import { StyleSheet, View } from 'react-native';
import { next } from '../../base/onboardingFlow';
import { HELP_LINK, recordClientEvent } from '../../data';
import { textsOf } from '../../i18n';
import { balanced, Colors, fonts, HalcyonText, space, useResponsiveStylesheet, useTheme } from '../../kit';
import { HalcyonTabView } from './HalcyonTabView';
import { LightPage } from './LightPage';
import { SwitchAccountsPicture } from './SwitchAccountsPicture';

const text = textsOf('JexMigration');

/**
 * The heading's distance from the top shrinks along with its size, from 50 to 24, which leaves
 * more height for the pictures on small windows.
 */
const sheet = {
  heading: {
    fontSize: { regularXRegularY: 28, compactAny: 20 },
    lineHeight: { regularXRegularY: 36, compactAny: 24 },
    marginTop: { regularXRegularY: 50, compactAny: 24 },
  },
  body: { fontSize: { compactX: 16, regularX: 18 }, lineHeight: { compactX: 18, regularX: 24 } },
} as const;

/** Shows how to reach the business account, whose company signs its people in. */
export function JexMigrationSwitchAccountsModal({ onFinish = next }: { onFinish?: () => void }) {
  const finish = () => {
    recordClientEvent({ category: 'account', action: 'jex-separation-sso-tutorial', label: 'sso-business' });
    onFinish();
  };
  // The tab at index 1, the phone, is open at first. The tab colours are fixed ones and don't come
  // from a theme.
  return (
    <LightPage
      buttonText={text('continueToQuilldex')}
      onPress={finish}
      helpLink={HELP_LINK.JEX_MIGRATION_SWITCH}
    >
      <Words />
      <View style={styles.ways}>
        <HalcyonTabView
          tabHeadings={[text('accountSwitcherDesktop'), text('accountSwitcherMobile')]}
          tabContent={[
            <SwitchAccountsPicture key="desktop" />,
            <SwitchAccountsPicture key="mobile" isPhone />,
          ]}
          defaultTabIndex={1}
          selectedTabColor={Colors.QuilldexGreen}
          inactiveTitleColor={Colors.Gray65}
          inactiveBorderColor={Colors.Gray90}
          contentPanelStyle={styles.panel}
        />
      </View>
    </LightPage>
  );
}

/**
 * Separate from the page so that `useTheme` is called below the provider in `LightPage` and gives
 * the light colours.
 */
function Words() {
  const { modal } = useTheme();
  const sized = useResponsiveStylesheet(sheet);
  return (
    <View style={styles.words}>
      <HalcyonText
        role="heading"
        style={[fonts.main.semiBold, balanced, sized.heading, { color: modal.titleColor }]}
      >
        {text('accountSwitcherHeading')}
      </HalcyonText>
      <HalcyonText style={[balanced, sized.body, { color: modal.titleColor }]}>
        {text('accountSwitcherBody')}
      </HalcyonText>
    </View>
  );
}

/**
 * `HalcyonTabView` returns its row and panel without a wrapper, so both are direct children of
 * `ways`. The panel's `flex` therefore takes the height that the tab row leaves, and the picture
 * is centred in it.
 */
const styles = StyleSheet.create({
  words: { gap: space.lg, marginBottom: space.lg },
  ways: { flex: 1, alignSelf: 'stretch' },
  panel: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingTop: space.lg,
  },
});
