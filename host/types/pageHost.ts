import type { AppState, Lifecycle } from './appState';
import type { AudioManager } from './audio';
import type { Back } from './back';
import type { Clipboard } from './clipboard';
import type { Contacts } from './contacts';
import type { CrashReports, Device, LogHelper } from './device';
import type { PickedDocument } from './documents';
import type { Drawing } from './drawing';
import type { EditorHelper } from './editorHelper';
import type { Events } from './events';
import type { Files } from './files';
import type { ImageEditor, ImagePicker } from './images';
import type { Keyboard, KeyboardHelper } from './keyboard';
import type { LaunchLink } from './launchLink';
import type { LegacyUpgrade } from './legacyUpgrade';
import type { Listeners } from './listeners';
import type { Biometrics, SecretsManager } from './lock';
import type { Network } from './network';
import type { LocalNotifications } from './notifications';
import type { OpenedFiles } from './openedFiles';
import type { RemoteConfig, RemoteNotifications, WidgetHelper } from './outside';
import type { CameraViewComponent, HeldOrientation, PageCamera } from './pageCamera';
import type { PDFs } from './pdf';
import type { Geolocation, Permissions } from './permissions';
import type { CachedResources } from './resourceCache';
import type { SharedIn } from './sharedIn';
import type { ExternalIntents, ShareSheet } from './sharing';
import type { BrowserSession, GoogleSignIn } from './signIn';
import type { StartProperties, WorkerStarter } from './start';
import type { KeyValueStore, SecureStore } from './storage';
import type { Theme } from './theme';
import type { Cookies, WebViewComponent } from './webView';

/** What the page gets at once, so that it can start. */
export interface StartHost {
  /** Use this instead of react-native's own platform value. */
  readonly os: 'android' | 'ios';
  startProperties(): Promise<StartProperties>;
  worker: WorkerStarter;
  appState: AppState;
  keyValue: KeyValueStore;
  secureStore: SecureStore;
  files: Files;
  network: Network;
  resolveAddress(url: string): string;
  /** Converts an address that comes from outside the app to the form that the app uses. */
  fromOutside(url: string): string;
  resourceCache: CachedResources;
  events: Events;
  locale: {
    list(): string[];
    onChange: Listeners<string[]>;
    /**
     * Tells which language the texts are in. It decides about voices, capital letters and the direction of screens. With
     * another language than before, the app starts again.
     */
    show(language: string): void;
  };
  theme: Theme;
  keyboard: Keyboard;
  back: Back;
  /**
   * Opens the device's window for choosing files. Call it while a press is handled. Resolves with an empty list if the user
   * cancels.
   */
  pickDocuments(): Promise<PickedDocument[]>;
  /** Opens an address that strangers may have written, for example in a note. It never leads to this app's own service. */
  openURL(url: string): Promise<void>;
  clipboard: Clipboard;
  keepScreenOn(on: boolean): void;
  /** Asks the system to leave the app's data alone when it needs room: some of it may not be with the service yet. */
  keepData(): void;
  /** Keeps the screen upright, if the device allows it. */
  lockToPortrait(on: boolean): void;
  fontScale(): number;
  device: Device;
  crash: CrashReports;
  /** Adds a line to the log, which people can send when they need help. Never write texts of notes there. */
  writeLog(line: string): void;
  lifecycle: Lifecycle;
  /** Reports to the shop from which the app was installed. */
  attribution: { start(isProduction: boolean): void; trackAccountCreation(): void };
  /** Null where the device has none to give. */
  getAdvertisingDeviceId(): Promise<string | null>;
  legacyUpgrade: LegacyUpgrade;
  splash: { hide(): void };
  /** Starts again, as if the user had closed the app and opened it. */
  restart(): void;
  /** Whether a restart would load a newer build. Some files of this one may not be available any more then. */
  hasNewerBuild(): Promise<boolean>;
  endApp(text: string): void;
}

/** Everything that the page gets: from `host/web` in a browser, from `ui/base/testHost` in tests. */
export interface PageHost extends StartHost {
  readonly WebView: WebViewComponent;
  pdfs: PDFs;
  cookies: Cookies;
  browserSession: BrowserSession;
  googleSignIn: GoogleSignIn;
  editorHelper: EditorHelper;
  logHelper: LogHelper;
  shareSheet: ShareSheet;
  externalIntents: ExternalIntents;
  audio: AudioManager;
  localNotifications: LocalNotifications;
  keyboardHelper: KeyboardHelper;
  secretsManager: SecretsManager;
  biometrics: Biometrics;
  permissions: Permissions;
  geolocation: Geolocation;
  imagePicker: ImagePicker;
  imageEditor: ImageEditor;
  drawing: Drawing;
  /** Null if there is no camera. Hide buttons for it then. */
  readonly CameraView: CameraViewComponent | null;
  pageCamera: PageCamera;
  onHeldOrientation: Listeners<HeldOrientation>;
  /** Called when the person shakes the device. */
  onShake: Listeners<void>;
  remoteConfig: RemoteConfig;
  /** Null where none can be sent. */
  remoteNotifications: RemoteNotifications | null;
  /** Null if there are no widgets on the home screen. Hide what leads to them then. */
  widgetHelper: WidgetHelper | null;
  /** Null if contacts can't be chosen. Hide what leads there then. */
  readonly contacts: Contacts | null;
  launchLink: LaunchLink;
  openedFiles: OpenedFiles;
  sharedIn: SharedIn;
}
