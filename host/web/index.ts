/** What the browser gives the page at once; `addFacilities` has the rest. */

import { uuid } from '../../core/ids';
import { safeParse } from '../../core/json';
import { createLogger } from '../../core/logger';
import { isSafeAddress } from '../../core/urls';
import { privateFiles } from '../browser/files';
import { browserNetwork } from '../browser/network';
import { encryptedStore } from '../browser/secureStore';
import { Emitter, Signal } from '../events';
import type { AppStateStatus, CrashReports, Device, StartHost, StartProperties } from '../types';
import { insideText, isOwnScheme, resolveAddress } from './addresses';
import { BackStack } from './backStack';
import { hasNewerBuild, keepApp } from './build';
import { clipboard } from './clipboard';
import { contentCover } from './contentCover';
import { keyboard } from './keyboard';
import { keyValue } from './keyValue';
import { listenToMouse } from './mouse';
import { lockToPortrait } from './orientation';
import { pickDocuments } from './pickDocuments';
import { cachedResources } from './resources';
import { type PlatformPort, startWorker } from './worker';

const logger = createLogger('host');

const CONFIG = 'StartConfiguration';
async function fetchConfiguration(): Promise<Partial<StartProperties> | null> {
  try {
    const response = await fetch('/config.json', { cache: 'no-store', signal: AbortSignal.timeout(10_000) });
    if (!response.ok) return null;
    // Fails if a public network answers with its own sign-in page, so that this isn't stored.
    const given = (await response.json()) as Partial<StartProperties>;
    void keyValue.setItem(CONFIG, JSON.stringify(given)).catch(() => {});
    return given;
  } catch {
    return null;
  }
}
/** After this time without an answer from the server, the last known configuration is used. */
const CONFIGURATION_TIMEOUT_MS = 500;
async function configuration(): Promise<Partial<StartProperties>> {
  const fetched = fetchConfiguration();
  const kept = safeParse<Partial<StartProperties>>(await keyValue.getItem(CONFIG).catch(() => null));
  const limit = kept && new Promise<null>((done) => setTimeout(done, CONFIGURATION_TIMEOUT_MS, null));
  return (await Promise.race([fetched, ...(limit ? [limit] : [])])) ?? kept ?? {};
}

const DEVICE = 'DeviceId';
async function deviceId(): Promise<string> {
  try {
    const known = await keyValue.getItem(DEVICE);
    if (known) return known;
    const made = uuid();
    await keyValue.setItem(DEVICE, made);
    return made;
  } catch (error) {
    logger.warn('The service will take this device for another one until the next start', error);
    return uuid();
  }
}

const CRASH = 'LastCrash';
function watchCrashes(): CrashReports {
  const keep = (message: string, stack?: string) =>
    void keyValue
      .setItem(CRASH, JSON.stringify({ message, stack, time: Date.now() }))
      .catch((error) => logger.warn('A crash will not be reported', error));
  addEventListener('error', (event) => keep(event.message, (event.error as Error | undefined)?.stack));
  addEventListener('unhandledrejection', (event) => keep(String(event.reason)));
  return {
    keep: ({ message, stack }) => keep(message, stack),
    async take() {
      const last = await keyValue.getItem(CRASH);
      if (last !== null) await keyValue.removeItem(CRASH);
      return safeParse<Record<string, unknown>>(last);
    },
  };
}

export function browserStartHost(): StartHost {
  const appState = new Signal<AppStateStatus>(document.hidden ? 'background' : 'active');
  const follow = () =>
    appState.set(document.hidden ? 'background' : document.hasFocus() ? 'active' : 'inactive');
  document.addEventListener('visibilitychange', follow);
  addEventListener('focus', follow);
  addEventListener('blur', follow);

  const scheme = matchMedia('(prefers-color-scheme: dark)');
  const isDark = new Signal(scheme.matches);
  scheme.addEventListener('change', () => isDark.set(scheme.matches));

  const locales = new Signal<string[]>([...navigator.languages]);
  addEventListener('languagechange', () => locales.set([...navigator.languages]));

  const files = privateFiles();
  const network = browserNetwork();
  const back = new BackStack();
  const events = new Emitter();
  let platform: PlatformPort | undefined;
  const device: Device = {
    isTablet: Math.min(screen.width, screen.height) >= 600,
    brand: 'Browser',
    model: /Chrome|Firefox|Safari/.exec(navigator.userAgent)?.[0] ?? 'Browser',
    uniqueId: '',
    name: 'Browser',
    version: '0.1.0',
    buildNumber: '1',
    hasMouse: matchMedia('(pointer: fine)').matches,
    hasTouch: navigator.maxTouchPoints > 0,
    isHighPerforming: (navigator.hardwareConcurrency ?? 4) >= 4,
  };

  if (device.hasMouse) listenToMouse();

  return {
    os: 'android',
    async startProperties() {
      const [given, id] = await Promise.all([configuration(), deviceId()]);
      device.uniqueId = id;
      return {
        nativeAppStartTime: Math.round(performance.timeOrigin),
        testEnvironment: false,
        consumerKey: '',
        consumerSecret: '',
        debug: false,
        buildType: 'AppStore',
        ipcRendererID: uuid(),
        ...given,
      };
    },
    worker: {
      async start(program, payload) {
        const started = await startWorker(program, payload, {
          onReachable: network.report,
          onEvent: ({ name, payload }) => events.emit(name, payload),
        });
        platform = started.platform;
        return started.handle;
      },
    },
    appState: { current: () => appState.current, onChange: appState.onChange },
    keyValue,
    secureStore: encryptedStore(),
    files,
    network,
    resolveAddress,
    resourceCache: cachedResources({ files, events, platform: () => platform ?? null }),
    events,
    locale: {
      list: () => locales.current,
      onChange: locales.onChange,
      show(language) {
        const { documentElement } = document;
        // Texts and styles that were made once would stay in the old language, so start again, as phones do.
        if (documentElement.dir && documentElement.lang !== language) return location.reload();
        documentElement.lang = language;
        documentElement.dir = language === 'ar' ? 'rtl' : 'ltr';
      },
    },
    theme: {
      hasSystemTheme: matchMedia('(prefers-color-scheme)').matches,
      isDark: () => isDark.current,
      onChange: isDark.onChange,
      setUIMode(mode) {
        document.documentElement.style.colorScheme = mode === 'system' ? 'light dark' : mode;
      },
      setRootViewBackgroundColor(colour) {
        document.body.style.backgroundColor = colour;
        let meta = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]');
        if (!meta) {
          meta = document.createElement('meta');
          meta.name = 'theme-color';
          document.head.append(meta);
        }
        meta.content = colour;
      },
    },
    keyboard: keyboard(events),
    back,
    pickDocuments,
    async openURL(url) {
      if (!isSafeAddress(url) || isOwnScheme(url)) throw new Error('An address of this kind is not opened');
      const { origin, pathname } = new URL(url);
      // The service's pages do what an address says, such as signing the user in. Published notes are harmless.
      if (origin === location.origin && !/\/sh\/[\w-]+\/\w+$/.test(pathname))
        throw new Error('An address of the app itself is not opened');
      if (/^https?:/i.test(url.trim())) window.open(url, '_blank', 'noopener,noreferrer');
      else openInProgram(url);
    },
    clipboard,
    fromOutside: insideText,
    keepScreenOn: wakeLock(),
    // The browser may refuse, and is asked again at the next start.
    keepData: () => void navigator.storage.persist?.().catch(() => {}),
    lockToPortrait,
    fontScale: () => Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16,
    device,
    crash: watchCrashes(),
    writeLog: (line) => void platform?.call('writeLog', line).catch(() => {}),
    lifecycle: contentCover(),
    attribution: {
      // A web page isn't installed from a shop.
      start: (isProduction) => logger.info('Install attribution started', { isProduction }),
      trackAccountCreation: () => logger.info('An account was created'),
    },
    getAdvertisingDeviceId: async () => null,
    legacyUpgrade: {
      qdexLegacyMigrationFolder: `${files.documentsDir}/legacy-notes`,
      // In a browser no earlier app was ever signed in.
      isMigrationNeeded: async () => false,
      migrateAccountsIfNeeded: async () => ({ status: 'no-upgrade-needed' }),
      migrationAuthSuccess() {},
    },
    splash: { hide: () => void hideSplash() },
    restart: () => location.reload(),
    hasNewerBuild,
    endApp(text) {
      document.body.textContent = text;
    },
  };
}

const longestWaitForLettersMs = 1000;
/** Waits for the typefaces of the first screen, but not too long. */
async function hideSplash(): Promise<void> {
  await Promise.race([
    document.fonts.ready,
    new Promise((resolve) => setTimeout(resolve, longestWaitForLettersMs)),
  ]);
  document.getElementById('splash')?.remove();
  // It fetches the whole app, which would hold up what is shown first.
  keepApp();
}

const BACK_CHECK_MS = 1000;
/**
 * The browser may ask first, in a page of its own. That stays behind, empty, so it is closed once the user is back here. In
 * this page, the question would block the app.
 */
function openInProgram(url: string): void {
  const page = window.open(url, '_blank');
  if (!page) return;
  // A web page may have taken over such addresses.
  page.opener = null;
  const timer = setInterval(() => {
    if (!document.hasFocus()) return;
    clearInterval(timer);
    try {
      if (page.location.href === 'about:blank') page.close();
    } catch {
      // It is a web page now, and can't be read from here.
    }
  }, BACK_CHECK_MS);
}

function wakeLock(): (on: boolean) => void {
  let lock: Promise<WakeLockSentinel | null> | null = null;
  return (on) => {
    if (on && !lock) lock = navigator.wakeLock?.request('screen').catch(() => null) ?? Promise.resolve(null);
    if (!on && lock) {
      void lock.then((held) => held?.release());
      lock = null;
    }
  };
}
