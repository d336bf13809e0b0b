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
  /** Logic asks this and never the framework's own platform value. */
  readonly os: 'android' | 'ios';
  startProperties(): Promise<StartProperties>;
  worker: WorkerStarter;
  appState: AppState;
  keyValue: KeyValueStore;
  secureStore: SecureStore;
  files: Files;
  network: Network;
  resolveAddress(url: string): string;
  /** An address of the service as the app knows it, though it has been outside: what leaves is written for any browser. */
  fromOutside(url: string): string;
  resourceCache: CachedResources;
  events: Events;
  locale: {
    list(): string[];
    onChange: Listeners<string[]>;
    /**
     * The language that the texts are in: for voices, capitals and the direction in which screens are laid out. The app
     * begins anew with another one.
     */
    show(language: string): void;
  };
  theme: Theme;
  keyboard: Keyboard;
  back: Back;
  /** The device's own choice of files. Call it while a press is handled; none when the user thinks better of it. */
  pickDocuments(): Promise<PickedDocument[]>;
  /** Opens an address that others may have written, in a note for instance: it never leads to the service of this app. */
  openURL(url: string): Promise<void>;
  clipboard: Clipboard;
  keepScreenOn(on: boolean): void;
  /** The screen stays upright, where the device lets an app decide it. */
  lockToPortrait(on: boolean): void;
  fontScale(): number;
  device: Device;
  crash: CrashReports;
  /** Adds to the log that people can send in when they need help. No text of a note may get there. */
  writeLog(line: string): void;
  lifecycle: Lifecycle;
  /** Tells the shop that the app came from. */
  attribution: { start(isProduction: boolean): void; trackAccountCreation(): void };
  /** Null where the device has none to give. */
  getAdvertisingDeviceId(): Promise<string | null>;
  legacyUpgrade: LegacyUpgrade;
  splash: { hide(): void };
  /** Begins anew, as if the user had closed the app and opened it again. */
  restart(): void;
  /** A restart begins with another build than this one, whose remaining files may be nowhere any more. */
  hasNewerBuild(): Promise<boolean>;
  endApp(text: string): void;
}

/** All that the page gets; see `host/web` for the browser's and `ui/base/testHost` for the one that tests steer. */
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
  /** Null where there is no camera to see through; buttons for it stay hidden. */
  readonly CameraView: CameraViewComponent | null;
  pageCamera: PageCamera;
  onHeldOrientation: Listeners<HeldOrientation>;
  /** Of the whole device, by hand. */
  onShake: Listeners<void>;
  remoteConfig: RemoteConfig;
  /** Null where none can be sent. */
  remoteNotifications: RemoteNotifications | null;
  /** Null where the home screen takes none; what leads to them stays hidden. */
  widgetHelper: WidgetHelper | null;
  /** Null where none can be picked; what leads there stays hidden. */
  readonly contacts: Contacts | null;
  launchLink: LaunchLink;
  openedFiles: OpenedFiles;
  sharedIn: SharedIn;
}
