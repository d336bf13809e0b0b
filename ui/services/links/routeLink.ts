/*
 * Sorts an address by the first kind that recognises it, in a fixed order: note, space, shared
 * note, shortened link, the app's own scheme, and last anything else, which goes to the device. A
 * note or a space is looked up through the data layer before its screen opens. A shortened link is
 * resolved over the network, and its target goes out through emitIncomingLink instead of straight
 * back into routeLink.
 */
import { createLogger } from '../../../core/logger';
import type { AppNavigation } from '../../app/shell/AppNavigation';
import { emitIncomingLink } from '../../app/shell/incomingLink';
import { movedNoteQuery, notePermissionQuery, spacePermissionsQuery } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { host, showAlert, showNoConnection } from '../../kit';
import { followActionLink, type LinkActions } from './actionLinks';
import { isOwnScheme, isShortenedLink, noteLinkOf, sharedNoteLinkOf, spaceLinkOf } from './appLinks';
import { lookForNews, offerInvited } from './invited';

const logger = createLogger('links');

const ok = () => [{ text: translate(I18NTable.Alert, 'alertOKButtonTitle') }];
const showAccessDeniedError = (): void =>
  showAlert(
    translate(I18NTable.Errors, 'errorTitle_NoteAccessDenied'),
    translate(I18NTable.Errors, 'errorMessage_NoteAccessDenied'),
    ok(),
  );
const showShortenedLinkError = (): void =>
  showAlert(
    translate(I18NTable.Alert, 'error'),
    translate(I18NTable.Errors, 'errorDescription_UnableToResolveShortenedLink'),
    ok(),
  );

/** Anybody may read a public note on its page, which opens beside the app: the browser allows that after a press. */
async function openPublicPage(url: string): Promise<void> {
  try {
    await host().openURL(host().resolveAddress(url));
  } catch (error) {
    logger.warn('Could not open the page of a public note:', url, error);
    showAccessDeniedError();
  }
}

/** Opens what the address leads to. Never fails; the user hears of a note that can't be opened. */
export async function routeLink(
  url: string,
  actions: Pick<AppNavigation, 'showNoteEditor' | 'showSpace'> & LinkActions,
  isPressed = true,
): Promise<void> {
  const { showNoteEditor, showSpace } = actions;
  const noteLink = noteLinkOf(url);
  if (noteLink) {
    const { guid } = noteLink;
    const open = () => showNoteEditor(guid);
    // A failed lookup counts as not moved, and the note is then tried under its own guid. A new id
    // is opened at once, without the permission check below.
    const moved = await movedNoteQuery.execute({ id: guid, isLink: true }).catch(() => null);
    if (moved) return showNoteEditor(moved);
    if (await isThere('note', guid)) return open();
    if (await offerInvited(guid, open)) return;
    // Nothing but an explicit false counts as offline. While the state is still unknown, the
    // second try goes ahead.
    if (host().network.isInternetReachable === false)
      return showNoConnection(translate(I18NTable.SharedWithMe, 'needInternetNote'));
    // Permission and invitation are both asked for again after this, since either may have come in
    // with the news. Access is denied only when the second round finds nothing as well.
    await lookForNews();
    if (await isThere('note', guid)) return open();
    if (!(await offerInvited(guid, open))) showAccessDeniedError();
    return;
  }
  const spaceID = spaceLinkOf(url);
  if (spaceID) {
    if (await isThere('workspace', spaceID)) showSpace(spaceID);
    return;
  }
  const shared = sharedNoteLinkOf(url);
  if (shared) {
    const { guid, shareKey, isTemplate, isRequestToSave } = shared;
    if (isRequestToSave) return;
    // Without access, a press leads to the public page, but an address that came from outside
    // (isPressed is false) gets the alert, because the page lies outside the app.
    if (await isThere('shared note', guid))
      await showNoteEditor(guid, { shareKey, isSharedTemplate: isTemplate });
    else if (isPressed) await openPublicPage(url);
    else showAccessDeniedError();
    return;
  }
  if (isShortenedLink(url)) return resolveShortened(url);
  if (isOwnScheme(url)) return followActionLink(url, { ...actions, openPublicPage });
  try {
    await host().openURL(url);
  } catch (error) {
    logger.error('Could not open a link:', url, error);
  }
}

async function isThere(kind: 'note' | 'shared note' | 'workspace', id: string): Promise<boolean> {
  // A missing answer and a failed query both end as false, so callers can't tell "no access" from
  // "could not ask".
  const query = kind === 'workspace' ? spacePermissionsQuery : notePermissionQuery;
  try {
    return (await query.execute({ id })) != null;
  } catch (error) {
    logger.debug(`Could not get ${kind} link permissions: `, error);
    return false;
  }
}

async function resolveShortened(url: string): Promise<void> {
  try {
    // HEAD is enough, because only the final address matters: fetch follows the redirects and
    // response.url is where they ended.
    const response = await fetch(host().resolveAddress(url), { method: 'HEAD' });
    const target = host().fromOutside(response.url);
    // A target that is still shortened counts as unresolved, so links can't be resolved in
    // circles. Apart from the successful return, each way ends at the alert below.
    if (!response.ok) logger.error('Error resolving shortened link status: ', response.status);
    else if (!isShortenedLink(target)) return emitIncomingLink(target);
  } catch (error) {
    logger.error('Error resolving shortened link: ', error);
  }
  showShortenedLinkError();
}
