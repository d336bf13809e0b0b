import { View } from 'react-native';
import { BarFrame } from '../app/navigation/BarFrame';
import type { NavigationOptions, Screen, ScreenPropsAndNavigation } from '../app/navigation/routes';
import { useNavigation, useTheme } from '../kit';

/** The screen under its own bar, for tests. */
export function Framed({ Content }: { Content: Screen }) {
  const options = Content.navigationOptions as (of: ScreenPropsAndNavigation) => NavigationOptions;
  const navigation = useNavigation();
  const screenProps = { halcyonTheme: useTheme() } as ScreenPropsAndNavigation['screenProps'];
  return (
    <View style={{ flex: 1, height: 700 }}>
      {options ? (
        <>
          {options({ navigation, screenProps }).headerRight?.()}
          <Content />
        </>
      ) : (
        <BarFrame>
          <Content />
        </BarFrame>
      )}
    </View>
  );
}
