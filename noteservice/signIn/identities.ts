/** Signs people in with an account at another provider. */
import { QDRSErrorCode, type TOpenIdCredential, TServiceProvider } from '../../protocol/service';
import type { UserRecord } from '../accounts/accounts';
import { refuse } from '../failures';
import type { Service } from '../service';

export function identityOf(service: Service, payload: string): { name: string; email: string } | null {
  const claims = service.signer.read<{ provider: string; email: string }>('identity', payload);
  return claims && { name: `${claims.provider}:${claims.email.toLowerCase()}`, email: claims.email };
}
const provenIdentity = (service: Service, { tokenPayload, serviceProvider }: TOpenIdCredential) => {
  const identity = identityOf(service, tokenPayload ?? '');
  // The credential holds the enum's value but the signed name starts with its key, so the key is
  // looked up from the value.
  const provider = Object.entries(TServiceProvider).find(([, value]) => value === serviceProvider)?.[0];
  if (!identity?.name.startsWith(`${provider}:`))
    throw refuse(QDRSErrorCode.INVALID_OPENID_TOKEN, 'tokenPayload');
  return identity;
};

/**
 * The only account that an identity may open. Whoever has confirmed its address comes before others who have connected it:
 * they may have done so before its owner had an account.
 */
const rightfulUser = (
  { accounts, people }: Service,
  { name, email }: ReturnType<typeof provenIdentity>,
): UserRecord | undefined => people.userOf({ email }) ?? accounts.byIdentity(name);

export function userOfCredential(service: Service, credential: TOpenIdCredential): UserRecord {
  const identity = provenIdentity(service, credential);
  const user = rightfulUser(service, identity);
  // A matching address isn't enough: the account found by it opens only if this identity was
  // connected to it before.
  if (user?.identities?.includes(identity.name)) return user;
  const isKnown = service.accounts.find(identity.email) !== undefined;
  throw refuse(
    isKnown ? QDRSErrorCode.USER_NOT_ASSOCIATED : QDRSErrorCode.USER_NOT_REGISTERED,
    'tokenPayload',
  );
}
export function associate(service: Service, user: UserRecord, credential: TOpenIdCredential): void {
  const identity = provenIdentity(service, credential);
  const rightful = rightfulUser(service, identity);
  // An identity without a rightful user passes, and so does one that is already this user's. The
  // set then keeps a repeated connection from adding a second entry.
  if (rightful && rightful.id !== user.id) throw refuse(QDRSErrorCode.OPENID_ALREADY_TAKEN, 'tokenPayload');
  const identities = new Set(user.identities).add(identity.name);
  service.accounts.update(user.id, { identities: [...identities] });
}
