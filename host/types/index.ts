/**
 * What a phone would give, a file for each facility. `host/web` serves the page, `host/worker` the data layer's worker,
 * `host/fake` the tests. Nothing outside `host/` touches the browser's own objects.
 */
export * from './appState';
export * from './audio';
export * from './back';
export * from './clipboard';
export * from './contacts';
export * from './device';
export * from './documents';
export * from './drawing';
export * from './editorHelper';
export * from './events';
export * from './files';
export * from './http';
export * from './images';
export * from './keyboard';
export * from './launchLink';
export * from './legacyUpgrade';
export * from './listeners';
export * from './lock';
export * from './network';
export * from './notifications';
export * from './openedFiles';
export * from './outside';
export * from './pageCamera';
export * from './pageHost';
export * from './pdf';
export * from './permissions';
export * from './resourceCache';
export * from './search';
export * from './sharedIn';
export * from './sharing';
export * from './signIn';
export * from './sql';
export * from './start';
export * from './storage';
export * from './theme';
export * from './webView';
export * from './workerHost';
