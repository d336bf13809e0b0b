/** Signs people in with an account at another provider. */
import { QDRSErrorCode, type TOpenIdCredential, TServiceProvider } from '../protocol/service';
import type { UserRecord } from './accounts';
import { refuse } from './failures';
import type { Service } from './service';

export function identityOf(service: Service, payload: string): { name: string; email: string } | null {
  const claims = service.signer.read<{ provider: string; email: string }>('identity', payload);
  return claims && { name: `${claims.provider}:${claims.email.toLowerCase()}`, email: claims.email };
}
const provenIdentity = (service: Service, { tokenPayload, serviceProvider }: TOpenIdCredential) => {
  const identity = identityOf(service, tokenPayload ?? '');
  const provider = Object.entries(TServiceProvider).find(([, value]) => value === serviceProvider)?.[0];
  if (!identity?.name.startsWith(`${provider}:`))
    throw refuse(QDRSErrorCode.INVALID_OPENID_TOKEN, 'tokenPayload');
  return identity;
};

export function userOfCredential(service: Service, credential: TOpenIdCredential): UserRecord {
  const { name, email } = provenIdentity(service, credential);
  const user = service.accounts.byIdentity(name);
  if (user) return user;
  const isKnown = service.accounts.find(email) !== undefined;
  throw refuse(
    isKnown ? QDRSErrorCode.USER_NOT_ASSOCIATED : QDRSErrorCode.USER_NOT_REGISTERED,
    'tokenPayload',
  );
}
export function associate(service: Service, user: UserRecord, credential: TOpenIdCredential): void {
  const { name } = provenIdentity(service, credential);
  const other = service.accounts.byIdentity(name);
  if (other && other.id !== user.id) throw refuse(QDRSErrorCode.OPENID_ALREADY_TAKEN, 'tokenPayload');
  if (!other) service.accounts.update(user.id, { identities: [...(user.identities ?? []), name] });
}
