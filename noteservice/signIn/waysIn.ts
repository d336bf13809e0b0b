/**
 * Ends everything that opens an account: sessions on devices and in browsers, tokens and access tokens of apps,
 * tickets, keys to shares, and identities at other providers. Each new way in must be ended here, too.
 */
import type { Service } from '../service';
import { endGuests } from '../sharing/shares';

/**
 * Ends all sessions of an account. People can come back only with credentials that are chosen from now on. The device that
 * has the token `spared` stays signed in, and its user can still confirm the address by the letter that they have.
 */
export function endWaysIn(
  { accounts, platform, journal, letters }: Service,
  userID: number,
  spared?: string,
): void {
  journal.commit(() => {
    for (const user of accounts.all()) {
      if (user.id !== userID && user.vaultOf !== userID) continue;
      accounts.tickets.endAll(user.id, spared && 'address');
      platform.revokeAll(user.id, spared);
      endGuests(journal, user.id);
      accounts.update(user.id, {
        identities: [],
        // Those of other devices also end with their sign-ins.
        ...(!spared && { accessTokensSince: (user.accessTokensSince ?? 0) + 1 }),
      });
    }
  });
  for (const [key, { userID: reader, kind }] of letters)
    if (reader === userID && !(spared && kind === 'address')) letters.delete(key);
}
