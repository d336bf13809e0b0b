/*
 * Turns the failures of a service call into JavaScript errors. Each kind has a Thrift definition
 * for its fields and an error class whose constructor copies those fields onto itself, so a
 * catcher reads them straight from the error. The table at the end joins the two under the field
 * number that the failure has in a call's result. A new kind needs its definition, its class and
 * an entry there.
 */
import { define, list, type Struct, struct } from '../thrift/types';
import { Contact } from './people';

/**
 * The numbers go over the wire, so they must stay as they are; they jump from 28 to 32.
 */
export const QDRSErrorCode = {
  UNKNOWN: 1,
  BAD_DATA_FORMAT: 2,
  PERMISSION_DENIED: 3,
  INTERNAL_ERROR: 4,
  DATA_REQUIRED: 5,
  LIMIT_REACHED: 6,
  QUOTA_REACHED: 7,
  INVALID_AUTH: 8,
  AUTH_EXPIRED: 9,
  DATA_CONFLICT: 10,
  QDML_VALIDATION: 11,
  SHARD_UNAVAILABLE: 12,
  LEN_TOO_SHORT: 13,
  LEN_TOO_LONG: 14,
  TOO_FEW: 15,
  TOO_MANY: 16,
  UNSUPPORTED_OPERATION: 17,
  TAKEN_DOWN: 18,
  RATE_LIMIT_REACHED: 19,
  BUSINESS_SECURITY_LOGIN_REQUIRED: 20,
  DEVICE_LIMIT_REACHED: 21,
  OPENID_ALREADY_TAKEN: 22,
  INVALID_OPENID_TOKEN: 23,
  USER_NOT_ASSOCIATED: 24,
  USER_NOT_REGISTERED: 25,
  USER_ALREADY_ASSOCIATED: 26,
  ACCOUNT_CLEAR: 27,
  SSO_AUTHENTICATION_REQUIRED: 28,
  EMAIL_ASSOCIATED_DIFFERENT_UID: 32,
  ZIR_UNSUPPORTED_ACCOUNT: 33,
} as const;
/**
 * The union of the numbers above, 1 to 28, 32 and 33. The `errorCode` fields are wider, plain
 * `number`, because an i32 may bring a code that isn't listed.
 */
export type QDRSErrorCode = (typeof QDRSErrorCode)[keyof typeof QDRSErrorCode];
export const QDRSInvalidContactReason = { BAD_ADDRESS: 0, DUPLICATE_CONTACT: 1, NO_CONNECTION: 2 } as const;

const UserException = define({ errorCode: [1, 'i32'], parameter: [2, 'string'] });
const SystemException = define({
  errorCode: [1, 'i32'],
  message: [2, 'string'],
  rateLimitDuration: [3, 'i32'],
});
const NotFoundException = define({ identifier: [1, 'string'], key: [2, 'string'] });
const InvalidContactsException = define({
  contacts: [1, list(struct(Contact))],
  parameter: [2, 'string'],
  reasons: [3, list('i32')],
});

/** A call fails by raising one of these with its fields filled; an unset field is absent. */
export class QDRSUserException extends Error implements Struct<typeof UserException> {
  /**
   * `declare` emits no code. An ordinary class field could create the property with the value
   * `undefined`, and an unset field would then no longer be absent.
   */
  declare errorCode?: number;
  declare parameter?: string;
  constructor(fields: Struct<typeof UserException>) {
    // With code 5 and parameter `title` the message reads `QDRSUserException 5 title`; an absent
    // part leaves an empty string instead of the word "undefined".
    super(`QDRSUserException ${fields.errorCode ?? ''} ${fields.parameter ?? ''}`);
    this.name = 'QDRSUserException';
    // Runs after `super`, as `this` doesn't exist earlier. The copy is shallow.
    Object.assign(this, fields);
  }
}
export class QDRSSystemException extends Error {
  declare errorCode?: number;
  declare rateLimitDuration?: number;
  constructor(fields: Struct<typeof SystemException>) {
    // The service's own message becomes the error's message, without the class name in front as in
    // the other three.
    super(fields.message ?? '');
    this.name = 'QDRSSystemException';
    Object.assign(this, fields);
  }
}
export class QDRSNotFoundException extends Error implements Struct<typeof NotFoundException> {
  declare identifier?: string;
  declare key?: string;
  constructor(fields: Struct<typeof NotFoundException>) {
    super(`QDRSNotFoundException ${fields.identifier ?? ''}`);
    this.name = 'QDRSNotFoundException';
    Object.assign(this, fields);
  }
}
export class QDRSInvalidContactsException extends Error {
  declare contacts?: Struct<typeof Contact>[];
  declare parameter?: string;
  /**
   * Goes with `contacts` as a list of its own; the definition doesn't make the two equally long.
   */
  declare reasons?: number[];
  constructor(fields: Struct<typeof InvalidContactsException>) {
    super(`QDRSInvalidContactsException ${fields.parameter ?? ''}`);
    this.name = 'QDRSInvalidContactsException';
    Object.assign(this, fields);
  }
}

/** The fields of a result structure that carry a failure, and what is raised for each. */
export const exceptions = {
  userException: { id: 1, def: UserException, type: QDRSUserException },
  systemException: { id: 2, def: SystemException, type: QDRSSystemException },
  notFoundException: { id: 3, def: NotFoundException, type: QDRSNotFoundException },
  invalidContactsException: { id: 4, def: InvalidContactsException, type: QDRSInvalidContactsException },
} as const;
