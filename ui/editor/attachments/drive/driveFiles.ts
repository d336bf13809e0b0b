/*
 * Links the editor page with Google Drive in two directions: it answers what the page asks about
 * linked files, and it lets people pick a file whose link then goes into the text. The answer
 * comes from `handleUseGoogleDriveData`, and the credential it may bring is kept on the editor's
 * `files` for the next request. The picker instead asks for a credential each time it is opened.
 */
import {
  CommonEditorGoogleServicesConnectivityEnum as Connectivity,
  type PageNotifications,
} from '../../../../pages/editor/protocol';
import { host } from '../../../base/host';
import { NoteEventEntryPoint } from '../../../data';
import { textsOf } from '../../../i18n';
import { authCookie, requestGoogleConnection, serviceAccess } from '../../../services/google/connection';
import type { EditorPage } from '../../page/EditorPage';
import type { Editor } from '../../screen/Editor';
import { fetchGoogleCredentials, handleUseGoogleDriveData } from './googleDrive';

const text = textsOf('NoteEditor');
const PICKER = 'quilldex://picker';

/** Tells the page what Google Drive says of the files that the note links to. */
export async function ceUseGoogleDriveData(
  editor: Editor,
  request: PageNotifications['useGoogleDriveData'],
  page: EditorPage,
): Promise<void> {
  const { files } = editor;
  // Without `makeConnection`, or if the lookup fails, no token and host are added to the request,
  // and `handleUseGoogleDriveData` then can't start a sign-in.
  const access = request.makeConnection ? await serviceAccess().catch(() => undefined) : undefined;
  const { newCredentials, platformResponse } = await handleUseGoogleDriveData({
    ...request,
    ...access,
    isOnline: host().network.isInternetReachable === true,
    currentCredentials: files.googleApiCredential,
  });
  if (newCredentials) files.googleApiCredential = newCredentials;
  // The drive was disconnected. With the old credential, people couldn't connect it again.
  if (platformResponse.connectivity === Connectivity.Disconnected) files.googleApiCredential = undefined;
  page.send('resolveUseGoogleDriveData', platformResponse);
  if (request.makeConnection) editor.goOnWriting();
}

/** Files are chosen on the service's own page, which needs a connection to the drive first. */
export async function insertGoogleDriveFileFromPicker({ page, navigation }: Editor): Promise<void> {
  const access = page && (await serviceAccess());
  if (!access) return;
  // Asked before and after the attempt to connect, since the attempt alone doesn't prove that a
  // credential can be had. If the second answer is still no, the picker isn't opened.
  const hasAccess = () =>
    fetchGoogleCredentials().then(
      () => true,
      () => false,
    );
  if (!(await hasAccess())) {
    await requestGoogleConnection(access, 'drive');
    if (!(await hasAccess())) return;
  }
  const url = `https://${access.serviceHost}/GooglePickerEndpoint.action`;
  navigation.navigate('WebBrowserStack', {
    url,
    title: text('insertPanelGoogleDrive'),
    headerAction: 'cancel',
    cookies: [{ url, value: authCookie(access) }],
    onRequest(request) {
      if (!request.url.startsWith(PICKER)) return false;
      const [address = '', query] = request.url.split('?');
      const href = new URLSearchParams(query).get('url');
      if (address.startsWith(`${PICKER}/insert`) && href)
        page.send('createLink', href, null, true, NoteEventEntryPoint.ToolBar);
      return true;
    },
  });
}
