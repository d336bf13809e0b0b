import { View } from 'react-native';
import type { RouteName } from '../../base/navigation';
import { EmptyStateContent, useTheme } from '../../kit';
import type { Screen } from '../navigation/routes';

/** Stands for a screen that is still to come. Nothing leads here, so only developers read its words. */
export const NotHereYet: Screen = () => {
  const { rootBackgroundColor } = useTheme();
  return (
    <View style={{ flex: 1, justifyContent: 'center', backgroundColor: rootBackgroundColor }}>
      <EmptyStateContent mainText="Not here yet" secondaryText="This screen is still to come." />
    </View>
  );
};

let here: ReadonlySet<string> = new Set();
/** The app tells which routes have a screen, inner ones too. */
export function setRoutesHere(routeNames: Iterable<string>): void {
  here = new Set(routeNames);
}
/** Rows and buttons that lead to a screen which is still to come stay hidden. */
export const isHere = (routeName: RouteName): boolean => here.has(routeName);
