import { causeOf, NoAccessError } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import { sleep } from '../../../../core/promises';
import { acceptInvitationMutation, forceDownSyncMutation } from '../../../data';
import { type TextKey, textsOf } from '../../../i18n';
import { host, showAlert, showNoConnection } from '../../../kit';
import { tellOf } from '../../options';
import { kindOf, type SharedItem } from './sections';

const logger = createLogger('ui');
const text = textsOf('SharedWithMe');
/** An alert right after the box with the spinner would close with it. */
const BOX_CLOSES_MS = 40;
/** The data layer and the service each have words of their own for it. */
function isLostAccess(error: unknown): boolean {
  const cause = causeOf(error);
  return cause instanceof NoAccessError || (cause as Error).message === 'lost access';
}

function showAcceptFailedAlert(kind: string, error: unknown): void {
  const [title, message]: TextKey<'SharedWithMe'>[] = isLostAccess(error)
    ? kind === 'notebook'
      ? ['noAccessAlertTitleNotebook', 'noAccessAlertMessageNotebook']
      : ['noAccessAlertTitleNote', 'noAccessAlertMessageNote']
    : kind === 'notebook'
      ? ['failedToAddAlertTitleNotebook', 'failedToAddAlertMessageNotebook']
      : ['failedToAddAlertTitleNote', 'failedToAddAlertMessageNote'];
  showAlert(text(title!), text(message!));
}

function tellAdded(kind: string, title: string): void {
  if (kind === 'notebook')
    tellOf(title, (NOTEBOOK_TITLE) => text('acceptInvitationToastMessage', { NOTEBOOK_TITLE }));
  else if (kind === 'note')
    tellOf(title, (NOTE_TITLE) => text('acceptNoteInvitationToastMessage', { NOTE_TITLE }));
}

/**
 * Accepts an invitation; `setIsAccepting` is called with true and, when it has ended, false. Returns the id of what was
 * added.
 */
export async function acceptInvitation(
  item: SharedItem,
  setIsAccepting: (isAccepting: boolean) => void,
): Promise<string | null> {
  const kind = kindOf(item);
  if (host().network.isInternetReachable === false) {
    showNoConnection(text(kind === 'notebook' ? 'needInternet' : 'needInternetNote'));
    return null;
  }
  setIsAccepting(true);
  try {
    const id = await acceptInvitationMutation.execute({ invitation: item.id });
    logger.info('Invitation accepted:', item.id);
    setIsAccepting(false);
    tellAdded(kind, item.label);
    // Until the next download it would still be listed as an offer, so ask for one now.
    forceDownSyncMutation
      .execute()
      .catch((error) => logger.warn('What was added comes with the next download only:', error));
    return id;
  } catch (error) {
    logger.error('Error accepting invitation:', item.id, '->', error);
    setIsAccepting(false);
    await sleep(BOX_CLOSES_MS);
    showAcceptFailedAlert(kind, error);
    return null;
  }
}
