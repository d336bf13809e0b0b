import { lastCall, signOutMutation } from '../data';
import { textsOf } from '../i18n';
import { showAlert } from '../kit';

const text = textsOf('Settings');

export interface SignOut {
  /** For the log, in English. */
  reason: string;
  /** Every account of this device. */
  all?: boolean;
  /** The account that is shown instead. */
  nextUserID?: string | undefined;
  /** The device may be in somebody else’s hands. */
  isSilent?: boolean;
}

/**
 * Every screen signs accounts out by this function. It first sends unsent changes, which may take a while. The data layer
 * keeps those that can't be sent, and the user is told whose they are. Returns whether the account was signed out.
 */
export async function signOut({
  reason,
  all = false,
  nextUserID,
  isSilent = false,
}: SignOut): Promise<boolean> {
  await lastCall();
  const answer = await signOutMutation.execute({
    all,
    reason,
    ...(nextUserID !== undefined && { nextUserID }),
  });
  if (answer?.hasUnsentChanges && !isSilent) {
    const ACCOUNTS = (answer.unsentAccounts ?? []).join(', ');
    showAlert(text('unsentChangesTitle'), text('unsentChangesDescription', { ACCOUNTS }));
  }
  return answer?.success === true;
}
