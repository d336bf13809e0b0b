import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CtaButton, fonts, HalcyonText, ThemeProvider, useTheme } from '../kit';
import { LogoImage } from './Splash';

const texts = {
  title: 'Quilldex is open elsewhere',
  body: 'Your notes can be open in one window at a time.',
  useHere: 'Use here',
};

/** Another window has the notes open. It lets go of them when the user wants to go on in this one. */
export const OpenElsewhere = ({ onUseHere }: { onUseHere: () => void }) => (
  <ThemeProvider themeName="System">
    <Page onUseHere={onUseHere} />
  </ThemeProvider>
);

function Page({ onUseHere }: { onUseHere: () => void }) {
  const { bgPrimaryColor, list } = useTheme();
  const [isWaiting, setIsWaiting] = useState(false);
  return (
    <View style={[styles.page, { backgroundColor: bgPrimaryColor }]}>
      <LogoImage size={72} />
      <HalcyonText role="heading" style={[fonts.main.semiBold, { fontSize: 20, marginTop: 24 }]}>
        {texts.title}
      </HalcyonText>
      <HalcyonText style={{ color: list.subtitleColor, textAlign: 'center', marginBottom: 16 }}>
        {texts.body}
      </HalcyonText>
      <CtaButton
        text={texts.useHere}
        disabled={isWaiting}
        onPress={() => {
          setIsWaiting(true);
          onUseHere();
        }}
        style={{ width: 240 }}
      />
    </View>
  );
}
const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 32, gap: 8 },
});
