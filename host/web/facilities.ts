/*
 * Builds the full set of facilities for pages on top of a host that already exists. Some parts are
 * made here from the host's files, network, secure store or back handling, while others are passed
 * on as they were imported. Notification calls also arrive through the host's events, and are led
 * to the same object that the result exposes.
 */
import { type NotificationCall, NotificationCallEvent, type PageHost, type StartHost } from '../types';
import { audioManager } from './audio';
import { browserSession } from './browserSession';
import { contacts } from './contacts';
import { cookies } from './cookies';
import { drawing } from './drawing';
import { editorHelper } from './editorHelper';
import { googleSignIn } from './googleSignIn';
import { imageEditor, imagePicker } from './images';
import { keyboardHelper } from './keyboard';
import { launchLink } from './launchLink';
import { biometrics, secretsManager } from './lock';
import { logHelper } from './logHelper';
import { localNotifications } from './notifications';
import { openedFiles } from './openedFiles';
import { onHeldOrientation } from './orientation';
import { onShake, remoteConfig } from './outside';
import { pageCamera } from './pageCamera';
import { cameraView } from './pageCamera/CameraView';
import { pdfs } from './pdf';
import { geolocation, permissions } from './permissions';
import { sharedIn } from './sharedIn';
import { externalIntents, shareSheet } from './sharing';
import { WebView } from './WebView';

/** Adds what only screens need. Its code is loaded together with theirs. */
export function addFacilities(host: StartHost): PageHost {
  const { back, events, files, network, secureStore } = host;
  // Shared on purpose: Google sign-in gets the very session that pages get as browserSession, not
  // a second one.
  const session = browserSession(back);
  const notifications = localNotifications();
  // The event names the method and carries its arguments. What the method returns is dropped, so a
  // sender gets no answer this way. Call addFacilities once per host, since each call registers a
  // listener with a notifications object of its own.
  events.on(NotificationCallEvent, ({ method, args }: NotificationCall) =>
    (notifications[method] as (...args: unknown[]) => void)(...args),
  );
  // The host is spread first, so an entry below replaces one of the same name, and the host itself
  // stays unchanged. Null stands for what can't be offered here: CameraView is null where the
  // browser has no mediaDevices, as on pages without a secure context.
  return {
    ...host,
    WebView,
    pdfs: pdfs(files),
    cookies,
    browserSession: session,
    googleSignIn: googleSignIn(session),
    editorHelper: editorHelper(files),
    logHelper: logHelper(network),
    shareSheet: shareSheet(files),
    externalIntents: externalIntents(files),
    audio: audioManager(files),
    localNotifications: notifications,
    keyboardHelper: keyboardHelper(),
    secretsManager: secretsManager(secureStore),
    biometrics: biometrics(back),
    permissions,
    geolocation,
    imagePicker: imagePicker(files),
    imageEditor: imageEditor(files),
    drawing,
    CameraView: 'mediaDevices' in navigator ? cameraView(files) : null,
    pageCamera: pageCamera(files),
    onHeldOrientation,
    onShake,
    remoteConfig: remoteConfig(host),
    // Web pages reach neither the maker's messages nor the home screen.
    remoteNotifications: null,
    widgetHelper: null,
    contacts,
    launchLink: launchLink(),
    openedFiles: openedFiles(),
    sharedIn: sharedIn(files),
  };
}
