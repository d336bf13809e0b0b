/** What users have agreed to on Google's own page, and the tokens that they get for it. */
import { MILLIS_IN_ONE_HOUR as HOUR } from '../../../core/time';
import { deployment } from '../../../protocol/deployment';
import type { TOAuthCredential } from '../../../protocol/service';
import type { Service } from '../../service';

type Access = 'calendar' | 'drive';
/** Tokens are signed and not stored. What the user has agreed to is stored, by the kind of access. */
const TOKEN = 'google';
const grantsOf = (service: Service, user: number) => service.journal.table<string>(`google:${user}`);
/** Whose token it is, as long as the access is still granted. */
export function userOf(service: Service, wanted: Access, token = ''): number | null {
  const claims = service.signer.read<{ user: number; access: string }>(TOKEN, token);
  // The user may have taken the access back since.
  return claims?.access === wanted && grantsOf(service, claims.user).has(wanted) ? claims.user : null;
}
/** Records what a user has agreed to on Google's own page. */
export function connectGoogle(service: Service, user: number, access: Access): void {
  const scope = `${deployment.google.apiUrl}/auth/${access}`;
  service.journal.commit(() => service.journal.set(`google:${user}`, access, scope));
}
/**
 * Takes back what the user has agreed to: one scope, or everything if none is given. Tokens that are still valid end with
 * it. Returns whether there was anything to take back.
 */
export function disconnectGoogle(service: Service, user: number, scope = ''): boolean {
  const ended = [...grantsOf(service, user)].filter(([, granted]) => granted.includes(scope));
  service.journal.commit(() => {
    for (const [access] of ended) service.journal.set(`google:${user}`, access, null);
  });
  return ended.length > 0;
}
/** A token for the calendar or the drive, if the user has connected it. */
export function googleCredential(service: Service, user: number, wanted: string): TOAuthCredential | null {
  const [access, scope] = [...grantsOf(service, user)].find(([, one]) => one.includes(wanted)) ?? [];
  if (!scope) return null;
  const accessToken = service.signer.sign(TOKEN, { user, access }, HOUR);
  return { accessToken, oAuthVersion: 2, scope, expires: service.now() + HOUR };
}
