/** How much people have added this month. What a guest adds counts as the guest's own. */
import { QDRSErrorCode } from '../../protocol/service';
import { refuse } from '../failures';
import type { Journal } from '../journal';
import { limitsOf } from './accountLimits';
import type { Accounts } from './accounts';

interface Amount {
  /** The first moment of the month. */
  since: number;
  bytes: number;
}
const monthOf = (time: number, later = 0): number => {
  const day = new Date(time);
  return Date.UTC(day.getUTCFullYear(), day.getUTCMonth() + later);
};
export const thisMonth = (time: number): number => monthOf(time);
export const nextMonth = (time: number): number => monthOf(time, 1);

export class Uploads {
  private readonly journal: Journal;
  private readonly accounts: Accounts;
  private readonly now: () => number;
  constructor(journal: Journal, accounts: Accounts, now: () => number) {
    this.journal = journal;
    this.accounts = accounts;
    this.now = now;
  }
  of(userID: number): number {
    const amount = this.journal.table<Amount>('uploads').get(String(userID));
    return amount?.since === monthOf(this.now()) ? amount.bytes : 0;
  }
  /** Throws if it is more than the user may add. */
  count(userID: number, size: number): void {
    if (!size) return;
    const bytes = this.of(userID) + size;
    if (bytes > limitsOf(this.accounts.byID(userID)).uploadLimit)
      throw refuse(QDRSErrorCode.QUOTA_REACHED, 'Accounting.uploadLimit');
    this.add(userID, size);
  }
  /** Counts without refusing anything. */
  add(userID: number, size: number): void {
    const amount: Amount = { since: monthOf(this.now()), bytes: this.of(userID) + size };
    this.journal.set('uploads', String(userID), amount);
  }
}
