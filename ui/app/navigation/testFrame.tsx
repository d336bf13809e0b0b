/*
 * Draws a screen beneath a bar built from its own navigationOptions, so that a test sees the
 * content and the bar's buttons together.
 */
import { View } from 'react-native';
import { type HeaderLeftElementProps, useNavigation, useTheme } from '../../kit';
import type { Screen } from './routes';

/** A screen under its own bar, for tests that show it without the app. */
export function Framed({ Content }: { Content: Screen }) {
  const navigation = useNavigation();
  const halcyonTheme = useTheme();
  // Without options the default {} leaves header undefined, not null, so an empty bar is still
  // drawn.
  const { navigationOptions: options = {} } = Content;
  const bar =
    typeof options === 'function' ? options({ navigation, screenProps: { halcyonTheme } }) : options;
  const left: HeaderLeftElementProps = { onPress: () => navigation.pop() };
  return (
    <View style={{ flex: 1, height: 700 }}>
      {bar.header !== null && (
        <View style={{ flexDirection: 'row' }}>
          {bar.headerLeft?.(left)}
          {bar.headerTitle}
          {bar.headerRight?.()}
        </View>
      )}
      <Content />
    </View>
  );
}
