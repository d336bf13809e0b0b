import { ActivityIndicator, StyleSheet, useColorScheme, View } from 'react-native';
import Svg, { Path, Rect } from 'react-native-svg';
import { useLogLifecycleEffect } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { BasicButton, Colors, HalcyonText, host, useTheme } from '../../kit';

/** The app's own mark, in the size that the page shows before anything runs. */
export const LogoImage = ({ size = 96 }: { size?: number }) => (
  <Svg width={size} height={size} viewBox="0 0 512 512" aria-hidden>
    <Rect width={512} height={512} rx={112} fill={Colors.QuilldexGreen} />
    <Path
      d="M356 112c-98 12-176 74-204 166-10 34-14 70-14 106l-10 28h34l8-30c78 4 136-18 168-62l-44-4 60-28c14-32 20-70 20-112l-42 12 38-36c-2-14-6-28-14-40z"
      fill={Colors.White}
    />
    <Path
      d="M172 372c22-84 72-150 146-202"
      fill="none"
      stroke={Colors.QuilldexGreen}
      strokeWidth={12}
      strokeLinecap="round"
    />
  </Svg>
);

/** While nothing is known of the user, not even the theme: the device's own stands in for it. */
export function SplashScreen() {
  useLogLifecycleEffect('SplashScreen');
  const backgroundColor = useColorScheme() === 'dark' ? Colors.Gray10 : Colors.White;
  return (
    <View style={[styles.centre, { backgroundColor }]}>
      <LogoImage />
    </View>
  );
}

export function ThemedSplashScreen({ showSpinner = false }: { showSpinner?: boolean }) {
  const { bgPrimaryColor, spinnerColor } = useTheme();
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      <View style={{ flex: 1 }} />
      <View style={styles.centre}>
        <LogoImage />
      </View>
      <View style={styles.centre}>
        {showSpinner && (
          <ActivityIndicator
            accessibilityLabel={translate(I18NTable.Alert, 'Loading')}
            size="large"
            color={spinnerColor}
          />
        )}
      </View>
    </View>
  );
}

const oops = 'Oops! Something went wrong.';
/** The app could not start. */
export function FatalError({ error }: { error: unknown }) {
  useLogLifecycleEffect('FatalError');
  return (
    <View style={[styles.centre, { backgroundColor: Colors.TomatoDark, padding: 24, gap: 12 }]}>
      <HalcyonText role="alert" style={styles.failure}>
        {oops}
      </HalcyonText>
      <HalcyonText style={styles.failure}>{String(error)}</HalcyonText>
      <BasicButton onPress={() => host().restart()}>
        {translate(I18NTable.LoadingScreen, 'tryAgain')}
      </BasicButton>
    </View>
  );
}

const styles = StyleSheet.create({
  centre: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  failure: { color: Colors.White, textAlign: 'center' },
});
