/*
 * Turns profile names into text for display, and answers questions about the account from
 * subscriptions. `formatProfileNames` drops blank names before it calls `formatProfileName`, so
 * the text for an unknown user doesn't get into a list. The account hooks give false while their
 * data is missing, and a failed mailing ends in the log, not at the caller.
 */
import { createLogger } from '../../core/logger';
import { I18NTable, translate } from '../i18n';
import { useSubscription } from './client';
import { sendMarketingEmailMutation } from './documents/account';
import { userCreatedTimeQuery, userServiceLevelQuery } from './documents/user';
import { type MarketingEmailType, UserServiceLevel } from './schemaEnums.generated';

export const NameType = { Full: 0, First: 1, Last: 2, FirstandInitial: 3 } as const;
export type NameType = (typeof NameType)[keyof typeof NameType];
type Name = string | null | undefined;

export function formatProfileName(name: Name, nameType: NameType = NameType.Full): string {
  if (!name?.trim()) return translate(I18NTable.ShareScreen, 'unknownUser');
  const [first = name, second] = name.trim().split(/\s+/);
  switch (nameType) {
    case NameType.First:
      return first;
    case NameType.Last:
      // All after the first space: "Ada King Lovelace" gives "King Lovelace". Without a space,
      // `indexOf` gives -1, the sum is 0, and the slice from the end is empty.
      return name.slice(name.indexOf(' ') + 1 || name.length);
    case NameType.FirstandInitial:
      return second ? `${first} ${second[0]}.` : first;
    default:
      return name;
  }
}

/**
 * The index is the number of names shown, from 0 to 4, so the order matters.
 */
const joined = [
  'unknownProfiles',
  'oneKnownAndRest',
  'twoKnownAndRest',
  'threeKnownAndRest',
  'manyKnownAndRest',
] as const;
/** A list of people as one text; those without a name are counted. */
export function formatProfileNames(names?: readonly Name[] | null): string {
  if (!names?.length) return '';
  // Blank names count towards the length too: one known name among three is cut to its first word.
  const known = names
    .filter((name) => name?.trim())
    .map((name) => formatProfileName(name, names.length > 2 ? NameType.First : NameType.Full));
  const shown = Math.min(4, known.length);
  // Six names with five known show four and leave N = 2; three with two known show two and leave N
  // = 1.
  const N = shown === 4 ? names.length - 4 : names.length - known.length;
  const people = known.slice(0, shown).map((name, i) => [`PERSON${i + 1}`, name]);
  return translate(I18NTable.Utils, joined[shown]!, { ...Object.fromEntries(people), N });
}

export const useIsBusinessUser = (): boolean =>
  useSubscription(userServiceLevelQuery).data === UserServiceLevel.Business;
/** False until it is known. */
export const useWasUserCreatedBeforeDate = (date: Date | number): boolean =>
  (useSubscription(userCreatedTimeQuery).data ?? Infinity) < Number(date);

const logger = createLogger('ui');
/** Never fails. */
export async function sendMarketingEmail(type: MarketingEmailType): Promise<void> {
  try {
    const isSent = await sendMarketingEmailMutation.execute({ marketingEmailType: type });
    // A refusal is a warning, while a rejected call lands in the catch below.
    if (!isSent) logger.warn(`Sending marketing email: ${type} was unsuccessful.`);
  } catch (error) {
    logger.error('Error sending marketing email:', error);
  }
}
