/** How much an account may hold. */
import { isEqual } from '../../core/immutable';
import type { TAccountLimits } from '../../protocol/service';
import * as limits from '../../protocol/service/limits';
import { isDiskFull } from '../failures';
import type { Journal } from '../journal';

export type Limits = Record<keyof TAccountLimits, number>;
const LIMITS: Limits = {
  userMailLimitDaily: limits.QDRS_USER_MAIL_LIMIT_DAILY_FREE,
  noteSizeMax: limits.QDRS_NOTE_SIZE_MAX_FREE,
  resourceSizeMax: limits.QDRS_RESOURCE_SIZE_MAX_FREE,
  userLinkedNotebookMax: limits.QDRS_USER_LINKED_NOTEBOOK_MAX,
  uploadLimit: limits.QDRS_USER_UPLOAD_LIMIT_FREE,
  userNoteCountMax: limits.QDRS_USER_NOTES_MAX,
  userNotebookCountMax: limits.QDRS_USER_NOTEBOOKS_MAX,
  userTagCountMax: limits.QDRS_USER_TAGS_MAX,
  noteTagCountMax: limits.QDRS_NOTE_TAGS_MAX,
  userSavedSearchesMax: limits.QDRS_USER_SAVED_SEARCHES_MAX,
  noteResourceCountMax: limits.QDRS_NOTE_RESOURCES_MAX,
  userDeviceLimit: 10,
  userAdvertisedDeviceLimit: 10,
  userWorkspaceCountMax: limits.QDRS_USER_WORKSPACES_MAX,
};
/** What all members of a business may have there together. */
const OF_BUSINESS: Limits = {
  ...LIMITS,
  userNoteCountMax: limits.QDRS_BUSINESS_NOTES_MAX,
  userNotebookCountMax: limits.QDRS_BUSINESS_NOTEBOOKS_MAX,
  userTagCountMax: limits.QDRS_BUSINESS_TAGS_MAX,
  userWorkspaceCountMax: limits.QDRS_BUSINESS_WORKSPACES_MAX,
};
/** Older versions stored a copy of everybody's limits with each account. Only such a copy names the devices. */
const isCopy = (limits: Partial<Limits>): boolean => 'userDeviceLimit' in limits;
export const limitsOf = (
  user: { limits: Partial<Limits>; vaultOf?: number } | undefined,
  isBusiness = user?.vaultOf !== undefined,
): Limits => ({
  ...(isBusiness ? OF_BUSINESS : LIMITS),
  ...(user && !isCopy(user.limits) && user.limits),
});
/** Since when everybody's limits are as they are. Devices that have older ones fetch them again. */
export function limitsSince(journal: Journal, now: number): number {
  const limits = [LIMITS, OF_BUSINESS];
  const known = journal.table<{ limits: typeof limits; since: number }>('limits').get('all');
  if (known && isEqual(known.limits, limits)) return known.since;
  try {
    journal.commit(() => journal.set('limits', 'all', { limits, since: now }));
  } catch (error) {
    // The next start tries again.
    if (!isDiskFull(error)) throw error;
  }
  return now;
}
