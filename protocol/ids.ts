import { toHex } from '../core/hex';
import { md5 } from '../core/md5';
import { sha256Bytes } from '../core/sha256';

/**
 * The id that an object gets from the seed which its creation carries. Client and service work it out alike, so a creation
 * that is repeated after a lost answer names the same object.
 */
export function serviceGuid(seed: string, ownerUserID: number, serviceType: string): string {
  const bytes = sha256Bytes(`${serviceType}:${ownerUserID}:${seed}`).slice(0, 16);
  bytes[6] = (bytes[6]! & 15) | 0x50;
  bytes[8] = (bytes[8]! & 63) | 0x80;
  const hex = toHex(bytes);
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-${hex.slice(12, 16)}-${hex.slice(16, 20)}-${hex.slice(20)}`;
}

/** The id of the note that is created from `noteSeed` in an account. */
export const seededNoteID = (noteSeed: string, userID: number): string =>
  serviceGuid(md5(noteSeed), userID, 'Note');
/** The seed of what takes the place of a note, notebook or tag: in a user's own account, or in the one to which it was moved. */
export const heirSeed = (noteID: string): string => `after ${noteID}`;
export const isHeirSeed = (noteSeed: string | null | undefined): boolean =>
  noteSeed?.startsWith(heirSeed('')) ?? false;
export const heirID = (noteID: string, userID: number): string => seededNoteID(heirSeed(noteID), userID);

/** The context in which a device keeps what belongs to the user's business. */
export const VAULT_USER_CONTEXT = 'VaultUser';
