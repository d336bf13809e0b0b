/**
 * What a phone would give. Types only; `host/web` serves the page, `host/worker` the data layer's worker, `host/fake`
 * the tests. Nothing outside `host/` touches the browser's own objects.
 */

// ------------------------------------------------------------------------------------------------- both threads

export interface KeyValueStore {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}
/** Encrypted with a key that can't be exported. Auth strings, share tokens and the passcode's secret live here alone. */
export interface SecureStore {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}
/** Paths begin with `documentsDir` or `cacheDir`; both threads see the same files. Missing files reject. */
export interface Files {
  readonly documentsDir: string;
  readonly cacheDir: string;
  list(path: string): Promise<string[]>;
  exists(path: string): Promise<boolean>;
  size(path: string): Promise<number>;
  readText(path: string): Promise<string>;
  readBytes(path: string): Promise<Uint8Array>;
  write(path: string, data: string | Uint8Array): Promise<void>;
  append(path: string, text: string): Promise<void>;
  appendBytes(path: string, data: Uint8Array): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  unlink(path: string): Promise<void>;
}
/** True, false, or null while nobody knows. */
export interface Network {
  readonly isInternetReachable: boolean | null;
  onChange(listener: (reachable: boolean | null) => void): () => void;
  /** The outcome of a service call, unless the browser itself says that there is no network. */
  report(reachable: boolean): void;
}

// ------------------------------------------------------------------------------------------------- the worker

export type SqlValue = string | number | bigint | null | Uint8Array;
export type SqlRow = SqlValue[];
export interface SqlStatement {
  run(params?: readonly SqlValue[]): void;
  /** Rows as arrays, in the order of the columns. */
  all(params?: readonly SqlValue[]): SqlRow[];
  first(params?: readonly SqlValue[]): SqlRow | undefined;
  finalize(): void;
}
/** Synchronous; persistent in the browser, in memory or restored from a copy in tests. */
export interface SqlDatabase {
  exec(sql: string): void;
  prepare(sql: string): SqlStatement;
  transaction<T>(work: () => T): T;
  /** The whole committed database as a file's bytes. */
  export(): Uint8Array;
  close(): void;
}
export interface SqlProvider {
  open(name: string): Promise<SqlDatabase>;
  remove(name: string): Promise<void>;
  import(name: string, bytes: Uint8Array): Promise<void>;
  list(): Promise<string[]>;
}

export interface HttpRequest {
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  /** The browser's cookies go along. */
  withCredentials?: boolean;
  /** For how long nothing may come, in milliseconds; how long a large file takes doesn't matter. */
  timeout?: number;
}
export interface HttpResponse {
  status: number;
  statusText: string;
  headers: Record<string, string>;
  body: Uint8Array;
  text(): string;
}
/** Any status is an answer; a `NetworkFailure` is raised when there is none. Addresses pass `resolveAddress` here. */
export interface Http {
  request(request: HttpRequest): Promise<HttpResponse>;
}
export interface EventSourceClient {
  on(event: string, listener: (data: string, id: string) => void): void;
  onError(listener: (error: { status?: number; message: string }) => void): void;
  close(): void;
}

/** Attachment files, addressed by "qd-cache://" addresses. */
export interface ResourceCache {
  persistResource(cacheUrl: string, path: string): Promise<void>;
  depersistResource(cacheUrl: string, remove: boolean): Promise<void>;
  resolvedPathForURL(cacheUrl: string): Promise<string>;
  persistentPathForURL(cacheUrl: string): Promise<string>;
  copyResource(fromPath: string, toPath: string): Promise<void>;
  /** Downloads with the account's token, which it finds in the secure store. */
  fetchResource(cacheUrl: string, flag: boolean): Promise<void>;
  getInfo(path: string): Promise<{ size: number }>;
  getHash(path: string): Promise<string>;
  uploadResource(
    request: Record<string, unknown>,
  ): Promise<{ data?: unknown; err?: Record<string, unknown> }>;
  deleteForUser(userKey: string): Promise<void>;
}

export interface WorkerHost {
  readonly os: 'android' | 'ios';
  /** Another one for each build of the program. */
  readonly build: string;
  readonly sql: SqlProvider;
  readonly http: Http;
  readonly files: Files;
  readonly secureStore: SecureStore;
  readonly resourceCache: ResourceCache;
  readonly network: Network;
  newEventSource(url: string, headers: Record<string, string>): EventSourceClient;
  /** Where an address of the deployment ("https://" + its host) leads from here. */
  resolveAddress(url: string): string;
  getSystemLocale(): string;
  now(): number;
}

/** Raised by `Http` when no answer came. */
export class NetworkFailure extends Error {
  readonly url: string;
  constructor(message: string, url: string) {
    super(message);
    this.name = 'NetworkFailure';
    this.url = url;
  }
}

/** Raised by `ResourceCache` when the service refuses a file. */
export class FileRefusal extends Error {
  readonly status: number;
  constructor(status: number) {
    super(`The file can't be fetched (${status})`);
    this.name = 'FileRefusal';
    this.status = status;
  }
}

// ------------------------------------------------------------------------------------------------- the page

export type AppStateStatus = 'active' | 'inactive' | 'background';
export type Listeners<T> = (listener: (value: T) => void) => () => void;
export interface StartProperties {
  nativeAppStartTime: number;
  testEnvironment: boolean;
  consumerKey: string;
  consumerSecret: string;
  debug: boolean;
  buildType: string;
  ipcRendererID: string;
  keychainAccessGroup?: string;
  turboModulesEnabled?: boolean;
  cecConfig?: Record<string, unknown>;
  intentData?: Record<string, unknown> | null;
  command?: string | null;
}
export interface SoftKeyboard {
  /** 0 while it is down. */
  height: number;
  /** How much of the page lies behind it; nothing where the page gives way. */
  covers: number;
}
export interface WorkerHandle {
  postMessage(text: string): void;
  onMessage(listener: (text: string) => void): () => void;
}

/** Takes the device's step back, and answers whether it did. */
export interface BackHandler {
  (): boolean;
  /** How many steps it would take by now; one when it doesn't tell. */
  steps?(): number;
  onStepsChange?(listener: () => void): () => void;
  /** Shows again what the last step closed. */
  forward?(): boolean;
  /** Something else was opened since: no step forward leads to what was closed any more. */
  forget?(): void;
}

export interface PickedDocument {
  /** Lives until somebody revokes it: whoever takes the file in. */
  uri: string;
  fileCopyUri: string;
  type: string;
  name: string;
  size: number;
}

/** The page's side; see `host/web/index` for the browser's and `host/fake` for the one that tests steer. */
export interface PageHost {
  /** Logic asks this and never the framework's own platform value. */
  readonly os: 'android' | 'ios';
  startProperties(): Promise<StartProperties>;
  worker: {
    /** Resolves when the worker has reported itself initialised, rejects on a failure or after a time limit. */
    start(program: string, payload: unknown): Promise<WorkerHandle>;
  };
  appState: { current(): AppStateStatus; onChange: Listeners<AppStateStatus> };
  keyValue: KeyValueStore;
  secureStore: SecureStore;
  files: Files;
  network: Network;
  resolveAddress(url: string): string;
  /** Answers an address that an image can show; release it when it is no longer shown. */
  resourceCache: {
    getCachedResourceForUrl(url: string): Promise<{ uri: string; release(): void }>;
    getBlob(url: string): Promise<Blob>;
  };
  events: {
    emit(name: string, payload?: unknown): void;
    on(name: string, listener: (payload: never) => void): () => void;
  };
  locale: { list(): string[]; onChange: Listeners<string[]> };
  theme: {
    /** The device has a light and a dark appearance that apps can follow. */
    readonly hasSystemTheme: boolean;
    isDark(): boolean;
    onChange: Listeners<boolean>;
    setUIMode(mode: 'light' | 'dark' | 'system'): void;
    setRootViewBackgroundColor(colour: string): void;
  };
  keyboard: { onChange: Listeners<SoftKeyboard> };
  back: {
    /** The newest handler is asked first; true means that it took the step back. */
    addHandler(handler: BackHandler): () => void;
  };
  /** The device's own choice of files. Call it while a press is handled; none when the user thinks better of it. */
  pickDocuments(): Promise<PickedDocument[]>;
  /** Opens an address that others may have written, in a note for instance: it never leads to the service of this app. */
  openURL(url: string): Promise<void>;
  /** Opens a page of the service itself; the address comes from the app alone. */
  openServicePage(url: string): Promise<void>;
  clipboard: { setText(text: string): Promise<void> };
  keepScreenOn(on: boolean): void;
  /** The screen stays upright, where the device lets an app decide it. */
  lockToPortrait(on: boolean): void;
  fontScale(): number;
  device: {
    isTablet: boolean;
    brand: string;
    model: string;
    uniqueId: string;
    name: string;
    version: string;
    buildNumber: string;
    isHighPerforming: boolean;
  };
  crash: { didCrashLastRun(): boolean; report(): Promise<Record<string, unknown>> };
  lifecycle: {
    startLifecycle(): void;
    /** A secured app shows nothing of its content while it is out of sight. */
    setAppSecured(isSecured: boolean): void;
  };
  /** Tells the shop that the app came from. */
  attribution: { start(isProduction: boolean): void };
  /** Null where the device has none to give. */
  getAdvertisingDeviceId(): Promise<string | null>;
  /** What an earlier app of the service has left on the device: a folder of notes for each user. */
  legacyUpgrade: { readonly qdexLegacyMigrationFolder: string };
  splash: { hide(): void };
  /** Begins anew, as if the user had closed the app and opened it again. */
  restart(): void;
  endApp(text: string): void;
}
