/*
 * Holds the structures for asking which properties, service state, beta features and promotions
 * apply to a client. Properties and service state have two forms of answer, one with bytes and one
 * with JSON text, to the same request.
 */
import { define, list, type Struct, struct } from '../thrift/types';

/**
 * The numbers are particular to this table; `TCommEngineClientType` gives 7 to another client.
 */
export const TClientType = {
  MAC: 0,
  WINDOWS: 1,
  IOS: 2,
  ANDROID: 3,
  WEB: 4,
  CLIPPER: 5,
  KIB: 6,
  COMM_ENGINE: 7,
  HALCYON: 8,
  DRAVON: 9,
} as const;
const ExperimentArmId = define({ experimentName: [1, 'string'], experimentArmName: [2, 'string'] });
export const GetPropsRequest = define({
  clientType: [1, 'i32'],
  overridingArmIds: [2, list(struct(ExperimentArmId))],
  userInfo: [3, 'string'],
});
/**
 * `binary` carries the encoded answer as it is; Thrift doesn't look inside, so decoding is a
 * second step.
 */
export const GetPropsResponse = define({ protoResponse: [1, 'binary'] });
export const GetPropsJsonResponse = define({ jsonResponse: [1, 'string'] });
export const GetServiceStateRequest = define({ clientType: [1, 'i32'] });
export const GetServiceStateResponse = define({ protoResponse: [1, 'binary'] });
export const GetServiceStateJsonResponse = define({ jsonResponse: [1, 'string'] });
export type TGetPropsRequest = Struct<typeof GetPropsRequest>;

export const BetaFeatureRequest = define({ featureKey: [1, 'i32'] });
export const BetaFeatureStatus = define({ featureKey: [1, 'i32'], isAvailable: [2, 'bool'] });
export const PromotionStatus = define({
  promotionId: [1, 'string'],
  optedOut: [2, 'bool'],
  shownCount: [3, 'i32'],
  timeLastShown: [4, 'i64'],
});
export type TPromotionStatus = Struct<typeof PromotionStatus>;
