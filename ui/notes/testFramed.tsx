import { View } from 'react-native';
import type { NavigationOptions, Screen, ScreenPropsAndNavigation } from '../app/navigation/routes';
import { useNavigation, useTheme } from '../kit';

/** The screen under the buttons of its own bar, for tests. */
export function Framed({ Content }: { Content: Screen }) {
  const options = Content.navigationOptions as (of: ScreenPropsAndNavigation) => NavigationOptions;
  const navigation = useNavigation();
  const screenProps = { halcyonTheme: useTheme() } as ScreenPropsAndNavigation['screenProps'];
  return (
    <View style={{ flex: 1, height: 700 }}>
      {options({ navigation, screenProps }).headerRight?.()}
      <Content />
    </View>
  );
}
