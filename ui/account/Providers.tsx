import type { ComponentProps } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { ZIROAuthProvider } from '../../protocol/zir';
import { barFontScale, corners, fonts, HalcyonText, looks, space, useIconScale, useTheme } from '../kit';
import { text } from './texts';

const Logo = (props: ComponentProps<typeof Svg>) => {
  const size = 24 * useIconScale();
  return <Svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden {...props} />;
};
const GoogleLogo = () => (
  <Logo strokeWidth={4}>
    <Path d="M18.4 5.6A9 9 0 0 0 4.2 7.5" stroke="#EA4335" />
    <Path d="M4.2 7.5a9 9 0 0 0 0 9" stroke="#FBBC05" />
    <Path d="M4.2 16.5a9 9 0 0 0 13.6 2.4" stroke="#34A853" />
    <Path d="M17.8 18.9A9 9 0 0 0 21 12h-9" stroke="#4285F4" />
  </Logo>
);
const AppleLogo = ({ color }: { color: string }) => (
  <Logo stroke={color} strokeWidth={2}>
    <Path
      strokeLinecap="round"
      strokeLinejoin="round"
      d="M12 7c-1.4 0-2.8-1-4.5-1C4.4 6 2.5 8.7 2.5 12.2 2.5 17 5.6 21.5 8.5 21.5c1.3 0 2.200-.7 3.5-.7s2.2.7 3.5.7c2.900 0 6-4.5 6-9.3C21.5 8.700 19.6 6 16.5 6 14.8 6 13.4 7 12 7Zm0 0c0-2.2 1-4 3-4.5"
    />
  </Logo>
);

/** Between the two kinds of signing in. */
export function Line() {
  const { authentication, bgPrimaryColor } = useTheme();
  return (
    <View style={styles.line}>
      <View style={[styles.rule, { backgroundColor: authentication.textInputBottomLineColor }]} />
      <HalcyonText
        style={[styles.or, { color: authentication.subTitleTextColor, backgroundColor: bgPrimaryColor }]}
      >
        {text('labelAboveGoogleSignInButton')}
      </HalcyonText>
    </View>
  );
}

interface Props {
  disabled: boolean;
  onPress(provider: ZIROAuthProvider): void;
}
/** Ways into an account that need nothing typed. */
export function ProviderButtons({ disabled, onPress }: Props) {
  const { authentication, textColor } = useTheme();
  const { GOOGLE, APPLE } = ZIROAuthProvider;
  const rows = [
    [GOOGLE, 'googleSigninButton', 'googleSigninAccessibilityLabel', <GoogleLogo key="logo" />],
    [APPLE, 'appleSigninButton', 'appleSigninAccessibilityLabel', <AppleLogo key="logo" color={textColor} />],
  ] as const;
  return rows.map(([provider, label, accessibilityLabel, logo]) => (
    <Pressable
      key={provider}
      role="button"
      accessibilityLabel={text(accessibilityLabel)}
      disabled={disabled}
      onPress={() => onPress(provider)}
      style={[styles.button, { borderColor: authentication.textInputBottomLineColor }]}
    >
      <View>{logo}</View>
      <HalcyonText
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, styles.label, { color: textColor }]}
      >
        {text(label)}
      </HalcyonText>
    </Pressable>
  ));
}

const styles = StyleSheet.create({
  line: { alignItems: 'center', justifyContent: 'center', marginVertical: space.xl },
  rule: { position: 'absolute', start: 0, end: 0, height: 1 },
  or: { ...looks.detail, paddingHorizontal: space.md },
  button: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.md,
    paddingHorizontal: space.md,
    paddingVertical: space.sm,
    borderWidth: 1,
    borderRadius: corners.button,
    marginBottom: space.md,
  },
  label: { ...looks.body, flexShrink: 1, textAlign: 'center' },
});
