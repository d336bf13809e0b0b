/** What the client hangs on a service token, and cuts off before the token leaves the device. */
import { AuthError } from '../../../core/errors';

/** No service token has this character. */
const NOTE_SCOPE = '|note:';
const FORCED_EXPIRY = '|expires:';

/** Tells a note's token apart from others that the service issued with the same text. */
export const sharedNoteToken = (token: string, noteGuid: string): string =>
  `${token}${NOTE_SCOPE}${noteGuid}`;

const before = (text: string, mark: string): string => text.split(mark, 1)[0]!;
export const withoutTokenSuffix = (token: string): string => before(before(token, NOTE_SCOPE), FORCED_EXPIRY);

/** The token to send. It takes the place of the given one in the call's arguments. */
export function toServiceToken(token: string, args: unknown[]): string {
  const scoped = before(token, NOTE_SCOPE);
  const mark = scoped.indexOf(FORCED_EXPIRY);
  if (mark >= 0) {
    const time = /^-?\d+/.exec(scoped.slice(mark + FORCED_EXPIRY.length));
    if (time && Number(time[0]) < Date.now()) throw new AuthError('AUTH_EXPIRED', token, 'forceExpireAfter');
  }
  const sent = withoutTokenSuffix(token);
  if (sent !== token) for (const [i, arg] of args.entries()) if (arg === token) args[i] = sent;
  return sent;
}
