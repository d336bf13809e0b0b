import { createContext, useContext, useEffect, useSyncExternalStore } from 'react';
import type { BackHandler } from '../../../host/types';
import type { OpenRoute } from '../../base/navigation';
import * as steps from '../../base/tree';
import { createStore, type Navigation, type RouteParams, useLatest } from '../../kit';

/** Where the app is, and the steps from there. Screens get a `Navigation` of it. */
export class Navigator {
  readonly names: steps.Names;
  private tree: steps.Level;
  private readonly listeners = new Set<() => void>();
  /** Whether the drawer is open. It is no place in the app, so it isn't part of the tree. */
  readonly drawer = createStore(false);
  /** Set by the component that draws the tree; until then a change only changes the value. */
  show: ((tree: steps.Level) => void) | undefined;

  constructor(names: steps.Names, start?: steps.Level | null) {
    this.names = names;
    this.tree = start ?? { routes: [steps.makeRoute(names, Object.keys(names)[0]!)] };
  }
  get state(): steps.Level {
    return this.tree;
  }
  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };
  /** Takes over the tree from the library, which adds keys to it. */
  take(tree: steps.Level): void {
    if (tree === this.tree) return;
    this.tree = tree;
    for (const listener of [...this.listeners]) listener();
  }
  private change(next: steps.Level): void {
    if (next === this.tree) return;
    this.remember(next);
    this.put(next);
  }
  private put(next: steps.Level): void {
    if (this.show) this.show(next);
    else this.take(next);
  }

  /** Screens that the user has left, the latest at the end. Each has the key of the screen below it. */
  private left: { route: steps.Route; under: string }[] = [];
  private remember(next: steps.Level): void {
    const before = steps.focusedPath(this.tree);
    const after = steps.focusedPath(next);
    const depth = before.findIndex((route, i) => route.key !== after[i]?.key);
    const route = before[depth];
    const under = after[depth];
    if (!route || !under) return;
    // Screens over the main ones return their result when they close. So they can't be opened again.
    if (depth > 0 && steps.pathTo(this.tree, under.key) && !steps.pathTo(next, route.key))
      this.left.push({ route, under: under.key });
    else if (!steps.pathTo(this.tree, under.key)) this.left = [];
  }
  /** Opens the last screen that was left again, if the user is still on the screen below it. */
  forward(): boolean {
    const last = this.left.pop();
    const isThere = last && steps.focusedPath(this.tree).some((route) => route.key === last.under);
    if (!isThere) return false;
    this.put(steps.reopen(this.tree, steps.pathTo(this.tree, last.under)!, last.route));
    return true;
  }
  /** For the device's steps through the app. */
  readonly backHandler: BackHandler = Object.assign(() => this.back(), {
    steps: () => steps.stepsBack(this.tree),
    onStepsChange: this.subscribe,
    forward: () => this.forward(),
    forget: () => {
      this.left = [];
    },
  });

  private opening: Promise<void> | undefined;
  /**
   * Opens something that has to be prepared first. Further taps before it appears do nothing, since they were meant for the
   * same.
   */
  open(prepare: () => Promise<void>): Promise<void> {
    this.opening ??= prepare().finally(() => {
      this.opening = undefined;
    });
    return this.opening;
  }

  /** True when there was somewhere to go back to. */
  back(): boolean {
    const next = steps.stepBack(this.tree);
    if (next === this.tree) return false;
    this.change(next);
    return true;
  }
  replace(route: steps.Route, name: string, params?: RouteParams): void {
    const path = steps.pathTo(this.tree, route.key);
    if (path) this.change(steps.replace(this.tree, this.names, path, name, params));
  }
  /** The navigation of the whole app. It opens each route at the level to which it belongs. */
  readonly root: Navigation = this.at(null);

  /**
   * The navigation of one route. Its steps change the tree as it is at that moment, and do nothing once the route is gone.
   */
  at(route: steps.Route | null, fixed?: RouteParams): Navigation {
    const path = (): steps.Path | null => (route ? steps.pathTo(this.tree, route.key) : []);
    const act = (step: (path: steps.Path) => steps.Level) => {
      const at = path();
      if (at) this.change(step(at));
    };
    const open = (isPush: boolean) =>
      ((name: string, params?: RouteParams) =>
        act((at) => steps.openFrom(this.tree, this.names, at, { name, params, isPush }))) as OpenRoute;
    const level = (at: steps.Path | null) =>
      at?.length ? steps.routeAt(this.tree, at)?.state : at ? this.tree : undefined;
    const params = fixed ? { ...fixed, ...route?.params } : route?.params;
    return {
      state: {
        routeName: route?.name ?? '',
        ...(params && { params }),
        get index() {
          const below = level(path());
          return below && steps.indexOf(below);
        },
      },
      getParam: ((name: string, fallback?: unknown) => {
        const at = path();
        const now = route && at?.length ? steps.routeAt(this.tree, at)?.params : undefined;
        // Parameters that a screen sets while it appears are drawn before they are in the tree.
        const known = now && name in now ? now : route?.params;
        return known?.[name] ?? fixed?.[name] ?? fallback;
      }) as Navigation['getParam'],
      setParams: (next) => {
        act((at) => {
          const focused = at.length ? at : [steps.indexOf(this.tree)];
          return steps.setParams(this.tree, focused, next);
        });
        // A screen may set parameters after it was left, such as the id of its new note. Keep them in case it is opened
        // again.
        if (route && !path())
          this.left = this.left.map((last) =>
            last.route.key === route.key
              ? { ...last, route: { ...last.route, params: { ...last.route.params, ...next } } }
              : last,
          );
      },
      push: open(true),
      navigate: open(false),
      pop: () => act((at) => (level(at) ? steps.popBelow(this.tree, at) : steps.remove(this.tree, at))),
      popToTop: () => act((at) => (at.length ? steps.popToTop(this.tree, at) : this.tree)),
      dismiss: () => act((at) => steps.remove(this.tree, at.length > 1 ? at.slice(0, -1) : at)),
      getParent: () => {
        const at = path();
        if (!at?.length) return undefined;
        const holder = at.slice(0, -1);
        const parent = this.at(holder.length ? (steps.routeAt(this.tree, holder) ?? null) : null);
        // For a screen, the index of its stack is its own place, even if others are on top of it.
        return { ...parent, state: { ...parent.state, index: at.at(-1)! } };
      },
    };
  }
}

export const NavigatorContext = createContext<Navigator | null>(null);
export function useNavigator(): Navigator {
  const navigator = useContext(NavigatorContext);
  if (!navigator) throw new Error('Only screens of the signed-in app have a navigator');
  return navigator;
}

/** Reads something from the navigation tree. The component is only drawn again when that changes. */
export function useNavigationState<T>(select: (tree: steps.Level) => T): T {
  const navigator = useNavigator();
  return useSyncExternalStore(navigator.subscribe, () => select(navigator.state));
}

/** The route that a component is drawn in. */
export const RouteKeyContext = createContext('');
/** Whether the user sees the screen that contains this component, with nothing over it. */
export function useIsFocused(): boolean {
  const key = useContext(RouteKeyContext);
  return useNavigationState((tree) => steps.focusedPath(tree).some((route) => route.key === key));
}
const SCREENS_STILL_DRAWN = 5;
/** Whether more than a few screens lie over the one that contains this component. */
export function useIsFarBelow(): boolean {
  const key = useContext(RouteKeyContext);
  return useNavigationState((tree) => {
    const above = (level: steps.Level, [at, ...rest]: steps.Path): number =>
      at === undefined ? 0 : level.routes.length - 1 - at + above(level.routes[at]!.state!, rest);
    return above(tree, steps.pathTo(tree, key) ?? []) > SCREENS_STILL_DRAWN;
  });
}
/** Runs each time the screen comes to the front, at first and when what covered it has gone. */
export function useDidFocusEffect(onFocus: () => void): void {
  const isFocused = useIsFocused();
  const latest = useLatest(onFocus);
  useEffect(() => {
    if (isFocused) latest.current();
  }, [isFocused, latest]);
}
