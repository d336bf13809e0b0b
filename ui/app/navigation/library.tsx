/** The one module that knows the navigation library: it draws the tree of `controller` with the library's stacks. */
import {
  createNavigatorFactory,
  DefaultTheme,
  NavigationContainer,
  type NavigationState,
  StackRouter,
  useNavigationBuilder,
  useNavigationContainerRef,
} from '@react-navigation/native';
import { createStackNavigator, type StackNavigationOptions } from '@react-navigation/stack';
import { Fragment, memo, type ReactNode, useContext, useEffect, useMemo, useRef } from 'react';
import { View } from 'react-native';
import { InFrontContext } from '../../base/back';
import { type Level, pathTo, type Route, routeAt, sameParams } from '../../base/tree';
import { type Navigation, NavigationContext, useTheme, useTraitCollection } from '../../kit';
import { SplitViewNavigationScreen } from '../split/SplitView';
import {
  type Navigator,
  NavigatorContext,
  RouteKeyContext,
  useIsFocused,
  useNavigationState,
  useNavigator,
} from './controller';
import type { NavigatorConfig, RouteConfig, Transition } from './routes';
import { ScreenFrame } from './ScreenFrame';

/** Holds the app's tree. Everything that draws a level of it, or follows it, lies inside. */
export function NavigationRoot({ navigator, children }: { navigator: Navigator; children: ReactNode }) {
  const container = useNavigationContainerRef();
  const { rootBackgroundColor, textColor, primaryColor, name } = useTheme();
  const theme = useMemo(
    () => ({
      ...DefaultTheme,
      dark: name === 'Dark',
      colors: {
        ...DefaultTheme.colors,
        background: rootBackgroundColor,
        card: rootBackgroundColor,
        text: textColor,
        primary: primaryColor,
      },
    }),
    [rootBackgroundColor, textColor, primaryColor, name],
  );
  const begun = useRef(navigator.state).current;
  const ready = () => {
    // Apply steps that were made before the first drawing, for example by a screen that sets its parameters.
    if (navigator.state !== begun) container.resetRoot(navigator.state as NavigationState);
    navigator.take(container.getRootState() as Level);
  };
  useEffect(() => {
    navigator.show = (tree) => {
      // While the account loads, nothing is drawn. Steps must not get lost in that time.
      if (!container.isReady()) return navigator.take(tree);
      container.resetRoot(tree as NavigationState);
      // The library draws new routes a moment later, but their screens must find themselves in the tree at once.
      navigator.take(tree);
    };
    return () => {
      navigator.show = undefined;
    };
  }, [navigator, container]);
  return (
    <NavigationContainer
      ref={container}
      initialState={begun as NavigationState}
      onReady={ready}
      onStateChange={(state) => state && navigator.take(state as Level)}
      documentTitle={{ enabled: false }}
      theme={theme}
    >
      <NavigatorContext.Provider value={navigator}>
        <NavigationContext.Provider value={navigator.root}>{children}</NavigationContext.Provider>
      </NavigatorContext.Provider>
    </NavigationContainer>
  );
}

function Single({ children }: { children: ReactNode }) {
  const { state, descriptors, NavigationContent } = useNavigationBuilder(StackRouter, { children } as never);
  const key = state.routes[state.index]!.key;
  return (
    <NavigationContent>
      <Fragment key={key}>{descriptors[key]?.render()}</Fragment>
    </NavigationContent>
  );
}
const single = createNavigatorFactory(Single)();
const stack = createStackNavigator();

/**
 * Clips the content without making it scrollable. Otherwise, if a field takes the focus while its card is still below the
 * window, the browser would scroll there.
 */
const card = { flex: 1, overflow: 'clip' as 'hidden' } as const;
const usual = { headerShown: false, cardStyle: card };
const looks: Record<Transition, StackNavigationOptions> = {
  default: { animation: 'slide_from_right' },
  modal: { animation: 'slide_from_bottom', presentation: 'modal' },
  transparent: {
    animation: 'none',
    presentation: 'transparentModal',
    cardStyle: { ...card, backgroundColor: 'transparent' },
  },
  none: { animation: 'none' },
};

/** Draws one level of the tree. */
export const NavigatorLevel = memo(function NavigatorLevel({ config }: { config: NavigatorConfig }) {
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  const isCompact = isHorizontalSizeCompact || isVerticalSizeCompact;
  const { Navigator: Drawn, Screen } = config.kind === 'single' ? (single as unknown as typeof stack) : stack;
  const screens = useMemo(
    () =>
      Object.entries(config.routes).map(([name, route]) => {
        const transition = route.transition ?? config.transitionOf?.(name, isCompact) ?? 'default';
        return (
          <Screen key={name} name={name} options={looks[transition]}>
            {({ route: drawn }) => (
              <RouteView
                level={config}
                config={route}
                route={drawn as Route}
                isTransparent={transition === 'transparent'}
              />
            )}
          </Screen>
        );
      }),
    [config, isCompact, Screen],
  );
  return <Drawn screenOptions={usual}>{screens}</Drawn>;
});

interface RouteViewProps {
  /** The level to which the route belongs. */
  level: NavigatorConfig;
  config: RouteConfig;
  route: Route;
  isTransparent: boolean;
}
/** When the app starts, the library creates all routes anew and draws them again, although nothing in them has changed. */
const isSameView = (before: RouteViewProps, now: RouteViewProps): boolean =>
  before.config === now.config &&
  before.isTransparent === now.isTransparent &&
  before.route.key === now.route.key &&
  sameParams(before.route.params, now.route.params);
/** One route: a screen under its bar, or a further level with what is drawn around it. */
const RouteView = memo(function RouteView({ level, config, route, isTransparent }: RouteViewProps) {
  const navigator = useNavigator();
  const { key, params } = route;
  // Create a new one when the parameters change, so that the components that use it are drawn again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the route's other members are the library's own
  const navigation = useMemo(() => navigator.at(route, config.params), [navigator, config, key, params]);
  return (
    <RouteKeyContext.Provider value={key}>
      <InFront level={level}>{contentOf(config, navigation, isTransparent)}</InFront>
    </RouteKeyContext.Provider>
  );
}, isSameView);

/** On a narrow window, only sheets are transparent. */
const isSheet = ({ routes, transitionOf }: NavigatorConfig, name: string): boolean =>
  (routes[name]?.transition ?? transitionOf?.(name, true)) === 'transparent';
/** Whether a screen or a card lies over the route. Sheets don't count, since they keep keys to themselves while they are open. */
function useIsCovered(level: NavigatorConfig): boolean {
  const key = useContext(RouteKeyContext);
  return useNavigationState((tree) => {
    const path = pathTo(tree, key);
    if (!path) return false;
    const { routes } = routeAt(tree, path.slice(0, -1))?.state ?? tree;
    return routes.slice(path.at(-1)! + 1).some(({ name }) => !isSheet(level, name));
  });
}
function InFront({ level, children }: { level: NavigatorConfig; children: ReactNode }) {
  const isFocused = useIsFocused();
  const isInFront = useContext(InFrontContext) && isFocused;
  const isCovered = useIsCovered(level);
  return (
    <InFrontContext.Provider value={isInFront}>
      {/* The library leaves what lies around a card drawn, and the sheet below a screen, too. Tab would lead there. */}
      <View {...({ inert: isCovered } as object)} style={{ display: 'contents' }}>
        {children}
      </View>
    </InFrontContext.Provider>
  );
}

function contentOf(
  { navigator: below, panes, getScreen }: RouteConfig,
  navigation: Navigation,
  isTransparent: boolean,
): ReactNode {
  if (panes)
    return (
      <SplitViewNavigationScreen
        navigation={navigation}
        onSplitVisibilityChanged={(isSplitMounted) => navigation.getParent()?.setParams({ isSplitMounted })}
        master={<ScreenFrame getScreen={panes.master} navigation={navigation} />}
        detail={<ScreenFrame getScreen={panes.detail} navigation={navigation} isBeside />}
      />
    );
  if (!below)
    return <ScreenFrame getScreen={getScreen!} navigation={navigation} isTransparent={isTransparent} />;
  const level = <NavigatorLevel config={below} />;
  const { View } = below;
  return (
    <NavigationContext.Provider value={navigation}>
      {View ? (
        <View navigation={navigation} config={below}>
          {level}
        </View>
      ) : (
        level
      )}
    </NavigationContext.Provider>
  );
}
