import { View } from 'react-native';
import { useSafeAreaInsets } from '../../kit';

/** Holds the keyboard's place with nothing in it. */
export function EmptyPanel() {
  const { top, right, bottom, left } = useSafeAreaInsets();
  return (
    <View style={{ flex: 1, marginTop: top, marginEnd: right, marginBottom: bottom, marginStart: left }}>
      <View style={{ width: 0, height: 0 }} />
    </View>
  );
}
