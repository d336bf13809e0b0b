/** The older form of in-app messages, which isn't asked for any more. Its names are those of the newer one. */
import { define, list, map, set, struct } from '../thrift/types';

export const Events = define({
  show: [1, 'string'],
  dismiss: [2, 'string'],
});
export const Event = define({
  name: [1, 'string'],
  time: [2, 'i64'],
  messageKey: [3, 'string'],
});
export const MessageContent = define({
  html: [1, 'string'],
  version: [2, 'i64'],
});
/**
 * `criteria` maps text to text, so a number in it has to be written out and parsed again.
 */
export const Trigger = define({
  kind: [1, 'i32'],
  criteria: [2, map('string', 'string')],
});
/**
 * `content` is field 4 and `placement` field 5, against 3 and 4 in `CommEngineInAppMessage`; bytes
 * of the one form can't be read with the other.
 */
export const InAppMessage = define({
  key: [1, 'string'],
  priority: [2, 'i32'],
  events: [3, struct(Events)],
  content: [4, struct(MessageContent)],
  placement: [5, 'i32'],
  trigger: [6, struct(Trigger)],
});
/**
 * Names a version besides the key, so an older version of a message can be told from a newer one.
 */
export const InAppMessageIdentifier = define({
  key: [1, 'string'],
  version: [2, 'i64'],
});
export const MessageResponse = define({
  messages: [1, list(struct(InAppMessage))],
});
/**
 * The first three fields are sets, which Thrift marks with another wire type than lists; changing
 * one to `list` would change the format.
 */
export const MessageRequest = define({
  knownMessages: [1, set(struct(InAppMessageIdentifier))],
  supportedTriggers: [2, set('i32')],
  supportedPlacements: [3, set('i32')],
  events: [4, list(struct(Event))],
  locale: [5, 'string'],
  clientVersion: [6, 'string'],
});
export const Priority = { IMMEDIATE: 0, SUITABLE: 1 } as const;
export const Placement = { FULLSCREEN: 0, BANNER: 1, CARD: 2 } as const;
export const TriggerType = { PASTE: 0, UNDO: 1, PICTURE: 2 } as const;
