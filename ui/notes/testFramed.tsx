import { View } from 'react-native';
import { BarFrame } from '../app/navigation/BarFrame';
import type { Screen } from '../app/navigation/routes';

/** The screen under its own bar, for tests. */
export const Framed = ({ Content }: { Content: Screen }) => (
  <View style={{ flex: 1, height: 700 }}>
    <BarFrame>
      <Content />
    </BarFrame>
  </View>
);
