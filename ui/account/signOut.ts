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
 * The way out of accounts for all screens. What isn't sent yet goes first, which may take its time; the data layer keeps
 * what can't, and the user learns whose that is. Returns whether it is done.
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
