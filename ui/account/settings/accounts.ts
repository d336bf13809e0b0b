import type { KnownAccount } from '../../data';

type Named = Pick<KnownAccount, 'email' | 'fullName' | 'businessName'>;
export const shownNameOf = ({ fullName, email }: Named): string => fullName || email || '';
/** The line under the name; none when it would only repeat it. */
export const detailOf = ({ businessName, fullName, email }: Named): string | null =>
  businessName || (fullName && email) || null;
