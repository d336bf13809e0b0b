/*
 * Draws a full page with the logo, a message and a single button, and reports the press through
 * onUseHere without taking anything over itself.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { textsOf } from '../i18n';
import { CtaButton, HalcyonText, host, space, ThemeProvider, useTheme } from '../kit';
import { LogoImage } from './shell/Splash';

const text = textsOf('LoadingScreen');

/** Shown if another window has the notes open. "Use here" takes them over. */
export const OpenElsewhere = ({ onUseHere }: { onUseHere: () => void }) => (
  <ThemeProvider themeName="System" isDark={host().theme.isDark()}>
    <Page onUseHere={onUseHere} />
  </ThemeProvider>
);

/**
 * Kept apart from OpenElsewhere because useTheme has to be called below the ThemeProvider, which
 * that component renders.
 */
function Page({ onUseHere }: { onUseHere: () => void }) {
  const { bgPrimaryColor } = useTheme();
  const [isWaiting, setIsWaiting] = useState(false);
  return (
    <View style={[styles.page, { backgroundColor: bgPrimaryColor }]}>
      <LogoImage size={72} />
      <HalcyonText look="heading" role="heading" style={{ marginVertical: space.xl, textAlign: 'center' }}>
        {text('openElsewhere')}
      </HalcyonText>
      <CtaButton
        text={text('useHere')}
        disabled={isWaiting}
        onPress={() => {
          // Nothing here sets this back, so the button stays disabled until the page is mounted
          // anew, and repeated presses do not call onUseHere again.
          setIsWaiting(true);
          onUseHere();
        }}
        style={{ width: 240 }}
      />
    </View>
  );
}
const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: space.xxl, gap: space.sm },
});
