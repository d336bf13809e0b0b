/**
 * Businesses and their members. Each member has a second identity, with a separate store for what belongs to the
 * business.
 */
import {
  QDRSErrorCode,
  TBusinessUserRole,
  TBusinessUserStatus,
  TServiceLevel,
  type TUserProfile,
} from '../../protocol/service';
import { refuse } from '../failures';
import type { Service } from '../service';
import type { Accounts, UserRecord } from './accounts';
import { handOver } from './handOver';

export interface Membership {
  id: number;
  name: string;
  role: number;
  /** The id of the business identity. */
  vaultUserID: number;
  isDeactivated?: boolean;
}

export function joinBusiness(
  accounts: Accounts,
  userID: number,
  { id, name, role = TBusinessUserRole.NORMAL }: { id: number; name: string; role?: number },
): Membership {
  const person = accounts.byID(userID)!;
  const identity = accounts.create({
    email: person.email,
    password: null,
    name: person.name,
    username: `${person.username}.${id}`,
    limits: person.limits,
  });
  const business = { id, name, role, vaultUserID: identity.id };
  accounts.update(identity.id, { vaultOf: userID, business, serviceLevel: TServiceLevel.BUSINESS });
  accounts.update(userID, { business, serviceLevel: TServiceLevel.BUSINESS });
  return business;
}

/** The business that the user is a member of. Former members keep their record, but it gives them no access. */
export const businessOf = ({ business }: UserRecord): Membership | undefined =>
  business?.isDeactivated ? undefined : business;

/** Whether the user has left the business that has this library. */
export const hasLeft = (user: UserRecord, owner: number): boolean =>
  user.business?.id === -owner && !businessOf(user);

/** The member's business identity. */
export function businessIdentity(accounts: Accounts, { business }: UserRecord): UserRecord {
  const identity = business && accounts.byID(business.vaultUserID);
  if (!identity) throw refuse(QDRSErrorCode.PERMISSION_DENIED, 'authenticationToken');
  if (business.isDeactivated) throw refuse(QDRSErrorCode.PERMISSION_DENIED, 'businessUserStatus');
  return identity;
}

export const colleagues = (
  accounts: Accounts,
  user: UserRecord,
  { roles, statuses }: { roles?: number[] | null; statuses?: number[] | null },
): TUserProfile[] =>
  accounts
    .all()
    .filter((other) => !other.vaultOf && other.business && other.business.id === businessOf(user)?.id)
    .map((person) => ({
      id: person.id,
      name: person.name,
      email: person.email,
      username: person.username,
      joined: person.created,
      ...accounts.photoOf(person),
      role: person.business!.role,
      status: person.business!.isDeactivated ? TBusinessUserStatus.DEACTIVATED : TBusinessUserStatus.ACTIVE,
    }))
    .filter(
      ({ role, status }) =>
        (!roles?.length || roles.includes(role)) && (!statuses?.length || statuses.includes(status)),
    );

/**
 * Divides an old account that was both personal and business into two. The user signs in to each with the token that is
 * returned for it.
 */
export function separate(service: Service, user: UserRecord, personalEmail: string) {
  const { accounts, letters } = service;
  const { business, vaultOf: _, ...rest } = user;
  if (!business) throw refuse(QDRSErrorCode.PERMISSION_DENIED, 'businessUserStatus');
  // All or nothing: half of it would leave things of the business without an owner.
  return service.journal.commit(() => {
    // Letters to the present address would prove the new one.
    accounts.tickets.endAll(user.id);
    for (const [key, { userID }] of letters) if (userID === user.id) letters.delete(key);
    const member = accounts.create({
      email: user.email,
      password: null,
      name: user.name,
      username: `${user.username}.${business.id}`,
    });
    const identity = accounts.byID(business.vaultUserID);
    accounts.replace({
      ...rest,
      email: personalEmail,
      isUnconfirmed: true,
      movedAt: service.now(),
      serviceLevel: TServiceLevel.BASIC,
    });
    accounts.update(member.id, {
      business,
      serviceLevel: TServiceLevel.BUSINESS,
      salt: user.salt,
      password: user.password,
      // The second factor protects both accounts.
      ...(user.secondFactor && { secondFactor: user.secondFactor }),
      ...(user.isSSO && { isSSO: true }),
      // An identity at another provider stays with its address.
      identities: user.identities?.filter((name) => name.endsWith(`:${user.email.toLowerCase()}`)) ?? [],
    });
    if (identity) {
      accounts.update(identity.id, { vaultOf: member.id });
      handOver(service.library(identity.id), user.id, member.id);
    }
    return {
      personalEmail,
      personalToken: accounts.exchangeToken(user.id),
      businessEmail: user.email,
      businessToken: accounts.exchangeToken(member.id),
      isSSO: user.isSSO ?? false,
    };
  });
}
