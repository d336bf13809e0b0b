/** In-app messages travel by a service of their own. */
import { define, list, type Struct, struct } from '../thrift/types';

const CommEngineEvent = define({
  type: [1, 'i32'],
  timeOccurred: [2, 'i64'],
  messageKey: [3, 'string'],
  label: [4, 'string'],
});
/**
 * The variables travel as JSON inside a string, so Thrift doesn't check their shape and the reader
 * has to parse them.
 */
const CommEngineMessageContent = define({
  templateUri: [1, 'string'],
  contentVariablesJson: [2, 'string'],
});
const CommEngineInAppMessage = define({
  key: [1, 'string'],
  priority: [2, 'i32'],
  content: [3, struct(CommEngineMessageContent)],
  placement: [4, 'i32'],
  offline: [5, 'bool'],
  expires: [6, 'i64'],
});
/**
 * A request names the messages it knows by key alone, without repeating their content.
 */
const CommEngineInAppMessageIdentifier = define({
  key: [1, 'string'],
});
const CommEngineConfig = define({
  cooldownPeriodMillis: [1, 'i64'],
});
export const CommEngineMessageResponse = define({
  messages: [1, list(struct(CommEngineInAppMessage))],
  messageRequestGuid: [2, 'string'],
  config: [3, struct(CommEngineConfig)],
});
/**
 * `supportedPlacements`, the `type` of an event and `clientType` are bare i32 here; their values
 * are in the tables below.
 */
export const CommEngineMessageRequest = define({
  guid: [1, 'string'],
  knownMessages: [2, list(struct(CommEngineInAppMessageIdentifier))],
  supportedPlacements: [3, list('i32')],
  events: [4, list(struct(CommEngineEvent))],
  locale: [5, 'string'],
  commEngineJsVersion: [6, 'i32'],
  nativeClientVersion: [7, 'i32'],
  clientType: [8, 'i32'],
  uiLanguage: [9, 'string'],
});
export type TCommEngineMessageRequest = Struct<typeof CommEngineMessageRequest>;

export const TCommEnginePlacement = { FULLSCREEN: 0, BANNER: 1, CARD: 2 } as const;
export const TCommEnginePriority = { IMMEDIATE: 0, SUITABLE: 1 } as const;
export const TCommEngineEventType = { SHOW: 0, DISMISS: 1, TRACK: 2, ERROREVENT: 3 } as const;
/**
 * Not interchangeable with `TClientType` of the experiments: the two agree from 0 to 6, but 7 is
 * `DRAVON` here and `COMM_ENGINE` there, where `DRAVON` is 9.
 */
export const TCommEngineClientType = {
  MAC: 0,
  WINDOWS: 1,
  IOS: 2,
  ANDROID: 3,
  WEB: 4,
  CLIPPER: 5,
  KIB: 6,
  DRAVON: 7,
} as const;
