import type { KnownAccount } from '../../data';

type Named = Pick<KnownAccount, 'email' | 'username' | 'fullName' | 'businessName'>;
export const shownNameOf = ({ fullName, email, username }: Named): string =>
  fullName || email || username || '';
/** The line under the name; none when it would only repeat it. */
export const detailOf = ({ businessName, fullName, email }: Named): string | null =>
  businessName || (fullName && email) || null;
