import { useContext, useMemo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { logger } from '../../../core/logger';
import { HELP_LINK, recordClientEvent } from '../../data';
import { textsOf } from '../../i18n';
import {
  Colors,
  corners,
  fonts,
  HalcyonText,
  host,
  KitModal,
  LightTheme,
  space,
  ThemeContext,
  useLockToPortrait,
  useResponsiveStylesheet,
  useSafeAreaInsets,
} from '../../kit';
import { HalcyonTabView } from './HalcyonTabView';
import { SwitchAccountsPicture } from './SwitchAccountsPicture';

const text = textsOf('JexMigration');

const sheet = {
  heading: {
    fontSize: { regularXRegularY: 28, compactAny: 20 },
    lineHeight: { regularXRegularY: 36, compactAny: 24 },
    marginTop: { regularXRegularY: 50 },
  },
  body: { fontSize: { compactX: 16, regularX: 18 }, lineHeight: { compactX: 18, regularX: 24 } },
  button: { alignSelf: { regularX: 'center' }, minWidth: { regularX: 300 } },
} as const;

/** Shows how to reach the business account, whose company signs its people in. It is light in every theme. */
export function JexMigrationSwitchAccountsModal({ next }: { next(): void }) {
  useLockToPortrait(true);
  const insets = useSafeAreaInsets();
  const sized = useResponsiveStylesheet(sheet);
  const themes = useContext(ThemeContext);
  const light = useMemo(() => ({ ...themes, theme: new LightTheme() }), [themes]);
  const { modal, noteEditor } = light.theme;
  const finish = () => {
    recordClientEvent({ category: 'account', action: 'jex-separation-sso-tutorial', label: 'sso-business' });
    next();
  };
  const openHelp = () =>
    void host()
      .openURL(HELP_LINK.JEX_MIGRATION_SWITCH)
      .catch((error) => logger.error('The help page could not be opened', error));
  return (
    <ThemeContext.Provider value={light}>
      <KitModal
        animationType="slide"
        accessibilityLabel={text('accountSwitcherHeading')}
        onRequestClose={next}
      >
        <View
          style={[
            styles.page,
            { backgroundColor: modal.backgroundColor },
            { paddingTop: insets.top + space.xl, paddingBottom: insets.bottom + space.lg },
          ]}
        >
          <View style={styles.column}>
            <HalcyonText
              role="heading"
              style={[fonts.main.semiBold, styles.centred, sized.heading, { color: modal.titleColor }]}
            >
              {text('accountSwitcherHeading')}
            </HalcyonText>
            <HalcyonText style={[styles.centred, sized.body, { color: modal.titleColor }]}>
              {text('accountSwitcherBody')}
            </HalcyonText>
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
            <Pressable role="button" onPress={finish} style={[styles.button, sized.button]}>
              <HalcyonText look="body" style={[fonts.main.semiBold, styles.buttonText]}>
                {text('continueToQuilldex')}
              </HalcyonText>
            </Pressable>
            <Pressable role="link" onPress={openHelp} style={styles.help}>
              <HalcyonText look="detail" style={{ color: noteEditor.linkColor }}>
                {text('haveQuestions')}
              </HalcyonText>
            </Pressable>
          </View>
        </View>
      </KitModal>
    </ThemeContext.Provider>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', paddingHorizontal: space.lg },
  column: { flex: 1, width: '100%', maxWidth: 500, gap: space.lg },
  centred: { textAlign: 'center' },
  panel: { flex: 1, minHeight: 0, alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 48,
    paddingHorizontal: space.lg,
    borderRadius: corners.button,
    backgroundColor: Colors.QuilldexGreen,
  },
  buttonText: { color: 'white' },
  help: { alignItems: 'center', justifyContent: 'center', minHeight: 44 },
});
