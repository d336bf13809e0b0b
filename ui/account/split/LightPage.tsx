/*
 * Frames the pages about separated accounts: scrolling content above, a main button and a help
 * link fixed below. It replaces the theme for everything inside it by a light one through
 * `ThemeContext`. Children that call `useTheme` in their own components get that theme, but the
 * component that renders `LightPage` doesn't.
 */
import { type ReactNode, useContext, useMemo } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { logger } from '../../../core/logger';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import {
  balanced,
  barFontScale,
  Colors,
  corners,
  fonts,
  HalcyonText,
  heldOpacity,
  host,
  LightTheme,
  space,
  ThemeContext,
  useLockToPortrait,
  useSafeAreaInsets,
} from '../../kit';

const text = textsOf('JexMigration');

interface Props {
  children: ReactNode;
  buttonText: string;
  onPress(): void;
  helpLink: string;
}
/** About accounts that were separated: light in every theme, and upright. */
export function LightPage({ children, buttonText, onPress, helpLink }: Props) {
  // No bar is given, so the page itself keeps clear of the screen's edges with the insets below.
  useBar(null);
  useLockToPortrait(true);
  const { top, bottom } = useSafeAreaInsets();
  const themes = useContext(ThemeContext);
  // The other values of the context are kept and just the theme is replaced. The memo keeps one
  // object across renders; a new one each time would make all users of the context render again.
  const light = useMemo(() => ({ ...themes, theme: new LightTheme() }), [themes]);
  // Read from the object directly, since `useTheme` in this component would still give the outer
  // theme.
  const { modal, noteEditor } = light.theme;
  // The link opens outside this page; if that fails, the log is told and the page stays as it is.
  const openHelp = () =>
    void host()
      .openURL(helpLink)
      .catch((error) => logger.error('The help page could not be opened', error));
  return (
    <ThemeContext.Provider value={light}>
      <View style={[styles.page, { paddingTop: top, backgroundColor: modal.backgroundColor }]}>
        <ScrollView bounces={false} contentContainerStyle={styles.content}>
          {children}
        </ScrollView>
        <View style={[styles.foot, { paddingBottom: bottom + space.lg }]}>
          <Pressable
            role="button"
            onPress={onPress}
            style={({ pressed }) => [styles.button, pressed && { opacity: heldOpacity }]}
          >
            <HalcyonText
              look="name"
              maxFontSizeMultiplier={barFontScale}
              style={[fonts.main.semiBold, balanced, { color: Colors.White }]}
            >
              {buttonText}
            </HalcyonText>
          </Pressable>
          <Pressable role="link" onPress={openHelp} style={styles.help}>
            <HalcyonText
              look="body"
              maxFontSizeMultiplier={barFontScale}
              style={[fonts.main.semiBold, { color: noteEditor.linkColor }]}
            >
              {text('haveQuestions')}
            </HalcyonText>
          </Pressable>
        </View>
      </View>
    </ThemeContext.Provider>
  );
}

/**
 * `flexGrow` stretches short content to the height of the scroll view, so a child with `flex: 1`
 * can fill it, while longer content scrolls. Content and foot have the same maximum width of 500
 * and are both centred, which keeps them aligned on wide windows.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  content: {
    flexGrow: 1,
    alignSelf: 'center',
    width: '100%',
    maxWidth: 500,
    alignItems: 'center',
    paddingHorizontal: space.lg,
    paddingBottom: space.lg,
  },
  foot: {
    width: '100%',
    maxWidth: 500,
    alignSelf: 'center',
    paddingHorizontal: space.lg,
    paddingTop: space.sm,
  },
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 48,
    paddingHorizontal: space.lg,
    borderRadius: corners.button,
    backgroundColor: Colors.QuilldexGreen,
  },
  help: { alignItems: 'center', justifyContent: 'center', minHeight: 44 },
});
