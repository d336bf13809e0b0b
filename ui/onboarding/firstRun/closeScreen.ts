import type { Navigator } from '../../app/navigation/controller';
import type { RouteName } from '../../base/navigation';

/** Takes away a screen that covers the main ones, if it is still there. */
export function closeScreen(navigator: Navigator, name: RouteName): void {
  const route = navigator.state.routes.find((open) => open.name === name);
  if (route) navigator.at(route).pop();
}
