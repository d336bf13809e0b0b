/** Small things that the utility store answers: other apps in use, support tickets, tokens for neighbouring services. */
import { define, list, type Struct, struct } from '../thrift/types';

/** Which apps of the family a person has used; the fields' names are those of the answer to the UI as well. */
export const CrossPromotionInfo = define({
  usesQuilldexAndroid: [1, 'bool'],
  usesQuilldexIos: [2, 'bool'],
  usesQuilldexMac: [3, 'bool'],
  usesQuilldexWindows: [4, 'bool'],
  usesQuilldexWeb: [5, 'bool'],
  usesClipperChrome: [6, 'bool'],
  usesClipperFirefox: [7, 'bool'],
  usesClipperSafari: [8, 'bool'],
  usesClipperEdge: [9, 'bool'],
  usesClipperIos: [10, 'bool'],
  usesScannerAndroid: [11, 'bool'],
  usesScannerIos: [12, 'bool'],
  usesWidgetAndroid: [13, 'bool'],
  usesWidgetIos: [14, 'bool'],
});
export type TCrossPromotionInfo = Struct<typeof CrossPromotionInfo>;

const SupportLogFile = define({ body: [1, 'string'] });
export const SupportTicket = define({
  logFile: [1, struct(SupportLogFile)],
  subject: [2, 'string'],
  issueDescription: [3, 'string'],
  applicationVersion: [4, 'string'],
  carrierInfo: [5, 'string'],
  connectionInfo: [6, 'string'],
  contactEmail: [7, 'string'],
  deviceInfo: [8, 'string'],
  osInfo: [9, 'string'],
  tags: [10, list('string')],
});

/** The services beside this one that take its word for who a user is. */
export const TKsvcTokenType = { NOTIFICATIONS: 1 } as const;
export const KsvcAuthorizationToken = define({ token: [1, 'string'], expiresAt: [2, 'i64'] });
