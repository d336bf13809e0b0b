/*
 * Builds a page host from in-memory fakes, together with the handles that steer it. Most of what
 * can be steered lives in one mutable `state` object, which the host's getters and functions read
 * when they are asked, so a test may assign a field at any time. Assigning tells no listener.
 * `setDark` and `setReachable` therefore write the field first and emit after it, so that a
 * listener which reads the host again finds the new value. The fakes that come with a handle are
 * split as they are created: the handle goes to the caller, the rest into the host.
 */
import { Emitter } from '../../host/events';
import { fakeArrivals } from '../../host/fake/arrivals';
import { fakeAttention } from '../../host/fake/attention';
import { fakeAudio } from '../../host/fake/audio';
import { fakeExchange } from '../../host/fake/exchange';
import { memoryFiles } from '../../host/fake/files';
import { fakeImages } from '../../host/fake/images';
import { fakeLock } from '../../host/fake/lock';
import { fakeSignIn } from '../../host/fake/signIn';
import { FakeWebView, fakeCookies, shownPage } from '../../host/fake/webView';
import type { BackHandler, HeldOrientation, PageHost, PickedDocument, SoftKeyboard } from '../../host/types';
import { drawing } from '../../host/web/drawing';
import { pdfs } from '../../host/web/pdf';

/** A host for tests and for the gallery: a phone whose keyboard, back button, appearance and font size are steered. */
export function testHost(os: PageHost['os'] = 'android') {
  const handlers: BackHandler[] = [];
  const steps = new Emitter();
  // The step is announced before any handler runs, so `onStep` listeners hear of it even if no
  // handler takes it.
  const goBack = () => {
    steps.emit('step');
    // The handler added last is asked first, and `some` stops at the first that returns true, so
    // those beneath it aren't called. The reversed copy also keeps the loop steady if a handler
    // adds or removes one while it runs.
    return handlers.toReversed().some((handler) => handler());
  };
  // Each call makes a channel with listeners of its own, so a keyboard event can't reach a theme
  // listener. The Set keeps a function once, even if it is added twice, and one removal then ends
  // both.
  const signal = <T>() => {
    const listeners = new Set<(value: T) => void>();
    return {
      onChange: (listener: (value: T) => void) => {
        listeners.add(listener);
        return () => void listeners.delete(listener);
      },
      emit: (value: T) => {
        // Runs over a copy, since a listener may add or remove others. Such changes count from the
        // next `emit`: a listener removed midway is still called in this round.
        for (const listener of [...listeners]) listener(value);
      },
    };
  };
  const keyboard = signal<SoftKeyboard>();
  const theme = signal<boolean>();
  const network = signal<boolean | null>();
  const orientation = signal<HeldOrientation>();
  const events = new Emitter();
  // Shared by the host and the caller, and changed in place. Pass on the object itself: a spread
  // copy would cut the host off from what a test assigns.
  const state = {
    os,
    hasSystemTheme: true,
    dark: false,
    fontScale: 1,
    reachable: true as boolean | null,
    background: '',
    isUpright: false,
    isExternalKeyboard: false,
    hasNewerBuild: false,
    remoteConfig: {} as Record<string, string>,
    /** What the user chooses when asked for files. */
    documents: [] as PickedDocument[],
  };
  const { person, ...signIn } = fakeSignIn();
  const cookies = fakeCookies();
  const { exchange, ...exchanging } = fakeExchange(events);
  const { audio, sound } = fakeAudio();
  const { attention, ...calling } = fakeAttention();
  const { arrivals, ...arriving } = fakeArrivals();
  const { pictures, ...picturing } = fakeImages();
  // Belongs to this one call of `testHost`, so two hosts don't see each other's stored values.
  const kept = new Map<string, string>();
  // The literal is cast by way of `unknown`, so the compiler won't report a member of `PageHost`
  // that is absent here; add new ones by hand. `pdfs` reaches the files through a closure because
  // `host` isn't assigned yet while the literal is evaluated.
  const host: PageHost = {
    get os() {
      return state.os;
    },
    appState: { current: () => 'active', onChange: () => () => {} },
    keyValue: {
      // Only an absent key gives null; a stored empty string comes back as it is.
      getItem: async (key: string) => kept.get(key) ?? null,
      setItem: async (key: string, value: string) => void kept.set(key, value),
      removeItem: async (key: string) => void kept.delete(key),
    },
    keyboard: {
      onChange: keyboard.onChange,
      isExternal: () => state.isExternalKeyboard,
      // Never calls its listener. A test that changes `isExternalKeyboard` is noticed only by code
      // that asks `isExternal` again.
      onExternalChange: () => () => {},
    },
    keyboardHelper: {
      showKeyboard() {},
      hideKeyboard() {},
      clearViewFocus() {},
      getKeyboardProvider: async () => null,
    },
    ...fakeLock(),
    ...picturing,
    drawing,
    pdfs: pdfs({ getFile: (path) => host.files.getFile(path) }),
    onShake: () => () => {},
    onHeldOrientation: orientation.onChange,
    remoteConfig: {
      getText: (name: string) => state.remoteConfig[name] ?? null,
      fetchConfigFromRemote: async () => {},
      onChange: () => () => {},
    },
    remoteNotifications: null,
    widgetHelper: null,
    theme: {
      get hasSystemTheme() {
        return state.hasSystemTheme;
      },
      isDark: () => state.dark,
      onChange: theme.onChange,
      setUIMode() {},
      // Nothing is painted; the colour is kept so that a test can read it from `state.background`.
      setRootViewBackgroundColor: (colour: string) => {
        state.background = colour;
      },
    },
    network: {
      get isInternetReachable() {
        return state.reachable;
      },
      onChange: network.onChange,
      // Derived from the same field as `isInternetReachable`, so the two can't disagree: null
      // gives 'unknown', true 'wifi' and false 'none'.
      get type() {
        return state.reachable === null ? 'unknown' : state.reachable ? 'wifi' : 'none';
      },
      report() {},
    },
    events,
    resolveAddress: (url: string) => url,
    fromOutside: (url: string) => url,
    back: {
      addHandler: (handler: BackHandler) => {
        handlers.push(handler);
        return () => void handlers.splice(handlers.indexOf(handler), 1);
      },
      onStep: (listener: () => void) => steps.on('step', listener),
      step: goBack,
    },
    WebView: FakeWebView,
    cookies,
    ...signIn,
    ...exchanging,
    ...arriving,
    audio,
    ...calling,
    files: memoryFiles(),
    pickDocuments: async () => state.documents,
    locale: { list: () => ['en-US'], onChange: () => () => {}, show: () => {} },
    fontScale: () => state.fontScale,
    // Records the last request in `state.isUpright`; no orientation event follows from it.
    lockToPortrait: (on: boolean) => {
      state.isUpright = on;
    },
    hasNewerBuild: async () => state.hasNewerBuild,
    writeLog() {},
    logHelper: { nativeLogInfo: async (_: boolean, remoteHost: string) => `Host: ${remoteHost}\n` },
    device: {
      isTablet: false,
      isHighPerforming: true,
      hasMouse: false,
      hasTouch: true,
      brand: 'Test',
      model: 'Phone',
      name: 'Phone',
      uniqueId: 'a-1',
    },
  } as unknown as PageHost;
  return {
    host,
    state,
    shownPage,
    cookies: cookies.all,
    /** Who signs in on pages outside the app. */
    person,
    exchange,
    arrivals,
    sound,
    attention,
    pictures,
    // Without a second argument the keyboard covers its full height: `showKeyboard(300)` emits `{
    // height: 300, covers: 300 }`. Nothing is stored, so a listener added later doesn't learn of
    // it.
    showKeyboard: (height: number, covers = height) => keyboard.emit({ height, covers }),
    setDark: (dark: boolean) => {
      state.dark = dark;
      theme.emit(dark);
    },
    hold: orientation.emit,
    setReachable: (reachable: boolean | null) => {
      state.reachable = reachable;
      network.emit(reachable);
    },
    /** What the device's back button does: true when a handler took the step. */
    goBack,
  };
}
