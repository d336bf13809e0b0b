/** Where and how an account has been reached. */
import { define, struct } from '../thrift/types';

/**
 * `userId` is field 9 here and field 3 in `ServiceAccessEntry`, so the two records need their own
 * definitions in spite of their common names.
 */
export const ClientAccessEntry = define({
  accessTime: [1, 'i64'],
  appName: [2, 'string'],
  deviceName: [3, 'string'],
  ipAddress: [4, 'string'],
  location: [5, 'string'],
  browserType: [6, 'i32'],
  apiKeyId: [7, 'i32'],
  longSessionCreated: [8, 'i64'],
  userId: [9, 'i32'],
  authenticatedClientUserId: [10, 'i32'],
  businessAdmin: [11, 'bool'],
});
export const ServiceAccessEntry = define({
  accessTime: [1, 'i64'],
  serviceName: [2, 'string'],
  userId: [3, 'i32'],
  authenticatedClientUserId: [4, 'i32'],
  apiKeyId: [5, 'i32'],
  businessAdmin: [6, 'bool'],
});
/**
 * Both times are i32, which can't hold a present time in milliseconds; they aren't directly
 * comparable with an i64 time in that unit.
 */
export const SdmsDevice = define({
  id: [1, 'i32'],
  userId: [2, 'i32'],
  deviceDescription: [3, 'string'],
  deviceIdentifier: [4, 'string'],
  createdAt: [5, 'i32'],
  updatedAt: [6, 'i32'],
});
/**
 * `isRevoked` and `revokedAt` are separate fields, and setting one doesn't set the other.
 */
export const SdmsSession = define({
  id: [1, 'i32'],
  clientId: [2, 'string'],
  consumerKey: [3, 'string'],
  refreshToken: [4, 'string'],
  applicationName: [5, 'string'],
  applicationMetadata: [6, 'string'],
  keyId: [7, 'string'],
  keyRingId: [8, 'string'],
  isRevoked: [9, 'bool'],
  createdAt: [10, 'i32'],
  updatedAt: [11, 'i32'],
  revokedAt: [12, 'i32'],
  device: [13, struct(SdmsDevice)],
});
