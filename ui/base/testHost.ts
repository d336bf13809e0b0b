import { fakeSignIn } from '../../host/fake/signIn';
import { FakeWebView, fakeCookies, shownPage } from '../../host/fake/webView';
import type { BackHandler, PageHost, PickedDocument, SoftKeyboard } from '../../host/types';

/** A host for tests and for the gallery: a phone whose keyboard, back button, appearance and font size are steered. */
export function testHost(os: PageHost['os'] = 'android') {
  const handlers: BackHandler[] = [];
  const signal = <T>() => {
    const listeners = new Set<(value: T) => void>();
    return {
      onChange: (listener: (value: T) => void) => {
        listeners.add(listener);
        return () => void listeners.delete(listener);
      },
      emit: (value: T) => {
        for (const listener of [...listeners]) listener(value);
      },
    };
  };
  const keyboard = signal<SoftKeyboard>();
  const theme = signal<boolean>();
  const network = signal<boolean | null>();
  const events = new Map<string, ReturnType<typeof signal<never>>>();
  const channel = (name: string) => {
    const known = events.get(name) ?? signal<never>();
    events.set(name, known);
    return known;
  };
  const state = {
    os,
    hasSystemTheme: true,
    dark: false,
    fontScale: 1,
    reachable: true as boolean | null,
    background: '',
    isUpright: false,
    /** What the user chooses when asked for files. */
    documents: [] as PickedDocument[],
  };
  const { person, ...signIn } = fakeSignIn();
  const cookies = fakeCookies();
  const host = {
    get os() {
      return state.os;
    },
    appState: { current: () => 'active', onChange: () => () => {} },
    keyboard: { onChange: keyboard.onChange },
    theme: {
      get hasSystemTheme() {
        return state.hasSystemTheme;
      },
      isDark: () => state.dark,
      onChange: theme.onChange,
      setUIMode() {},
      setRootViewBackgroundColor: (colour: string) => {
        state.background = colour;
      },
    },
    network: {
      get isInternetReachable() {
        return state.reachable;
      },
      onChange: network.onChange,
      report() {},
    },
    events: {
      emit: (name: string, payload?: unknown) => channel(name).emit(payload as never),
      on: (name: string, listener: (payload: never) => void) => channel(name).onChange(listener),
    },
    back: {
      addHandler: (handler: BackHandler) => {
        handlers.push(handler);
        return () => void handlers.splice(handlers.indexOf(handler), 1);
      },
    },
    WebView: FakeWebView,
    cookies,
    ...signIn,
    pickDocuments: async () => state.documents,
    resourceCache: { getCachedResourceForUrl: async (uri: string) => ({ uri, release() {} }) },
    locale: { list: () => ['en-US'], onChange: () => () => {} },
    fontScale: () => state.fontScale,
    lockToPortrait: (on: boolean) => {
      state.isUpright = on;
    },
    device: { isTablet: false, isHighPerforming: true },
  } as unknown as PageHost;
  return {
    host,
    state,
    shownPage,
    cookies: cookies.all,
    /** Who signs in on pages outside the app. */
    person,
    showKeyboard: (height: number, covers = height) => keyboard.emit({ height, covers }),
    setDark: (dark: boolean) => {
      state.dark = dark;
      theme.emit(dark);
    },
    setReachable: (reachable: boolean | null) => {
      state.reachable = reachable;
      network.emit(reachable);
    },
    /** What the device's back button does: true when somebody took the step. */
    goBack: () => [...handlers].reverse().some((handler) => handler()),
  };
}
