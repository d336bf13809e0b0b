import { View } from 'react-native';
import { EmptyStateContent, useTheme } from '../../kit';
import type { RouteConfig, Screen } from '../navigation/routes';

/** Stands for a screen that is still to come. Nothing leads here, so its words are for whoever builds the app. */
const NotHereYet: Screen = () => {
  const { rootBackgroundColor } = useTheme();
  return (
    <View style={{ flex: 1, justifyContent: 'center', backgroundColor: rootBackgroundColor }}>
      <EmptyStateContent mainText="Not here yet" secondaryText="This screen is still to come." />
    </View>
  );
};
const getScreen = () => NotHereYet;
export const notHereYet: RouteConfig = { getScreen };

/** A route that holds others opens the first of them. */
const isMissing = ({ getScreen: own, panes, navigator }: RouteConfig): boolean =>
  navigator ? isMissing(Object.values(navigator.routes)[0]!) : (panes?.master ?? own) === getScreen;
const missing = new Set<string>();
/** Notes the routes of a table whose screens are still to come. */
export function withMissing<T extends Record<string, RouteConfig>>(routes: T): T {
  for (const [name, route] of Object.entries(routes)) if (isMissing(route)) missing.add(name);
  return routes;
}
/** Rows and buttons that lead to a screen which is still to come stay hidden. */
export const isHere = (routeName: string): boolean => !missing.has(routeName);
