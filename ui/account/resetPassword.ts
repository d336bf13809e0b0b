import { host, showAlert } from '../kit';
import { alertNoConnection } from './alerts';
import { extractEmailAndServiceHostFromInput } from './hostSuffix';
import { logger } from './logger';
import { text } from './texts';

const ANSWER_LIMIT_MS = 10_000;
async function send(target: string, form: FormData): Promise<Response | null> {
  try {
    const signal = AbortSignal.timeout(ANSWER_LIMIT_MS);
    return await fetch(host().resolveAddress(target), { method: 'POST', body: form, signal });
  } catch (error) {
    logger.error('Reset password email error:', error);
    return null;
  }
}

/** Has a link for choosing a new password mailed to the address or user name that was typed. */
export async function requestResetPassword(serviceHost: string, input: string): Promise<void> {
  const { email } = extractEmailAndServiceHostFromInput(input);
  const form = new FormData();
  form.append(email.includes('@') ? 'email' : 'username', encodeURI(email));
  const response = await send(`https://${serviceHost}/ForgotPasswordJSON.action?sendEmail`, form);
  if (!response) return alertNoConnection();
  try {
    const answer = (await response.json()) as { success?: boolean; errors?: unknown };
    if (!answer.success) throw new Error(JSON.stringify(answer.errors));
    showAlert(text('resetPasswordSent'), text('checkInboxPassword'));
  } catch (error) {
    logger.error('Reset password email error:', error);
    // Otherwise the user would wait for a mail that doesn't come.
    showAlert(text('genericLoginErrorTitle'), text('genericLoginErrorContactSupport'));
  }
}
