/** Suffixes that the client adds to service tokens, and removes before it sends them. */
import { AuthError } from '../../../core/errors';

/** Service tokens never contain this character. */
const NOTE_SCOPE = '|note:';
const FORCED_EXPIRY = '|expires:';

/** Marks a token as that of one shared note, since the service may issue the same text for several. */
export const sharedNoteToken = (token: string, noteGuid: string): string =>
  `${token}${NOTE_SCOPE}${noteGuid}`;

const before = (text: string, mark: string): string => text.split(mark, 1)[0]!;
export const withoutTokenSuffix = (token: string): string => before(before(token, NOTE_SCOPE), FORCED_EXPIRY);

/** Returns the token to send, and puts it into the call's arguments, too. */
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
