import { gql } from '../client';
import type {
  AdaptiveDownsyncTypeEnum,
  AuthStateEnum,
  MarketingEmailType,
  SyncProgressTypeEnum,
  UserServiceLevel,
} from '../schemaEnums.generated';

export const authStateQuery = gql<AuthStateEnum | null>('query AuthInfo { clientAuthState { authState } }');
/** The active account's id, which may have a type before a colon. */
export const getCurrentUserQuery = gql<string>('query CurrentUserIDQuery { currentUserID }');
export const currentUserIDQuery = getCurrentUserQuery;
export interface KnownAccount {
  userID: string;
  username: string;
  email: string;
  fullName: string;
  photoUrl: string | null;
  businessName: string | null;
}
export const getUsersQuery = gql<KnownAccount[]>(
  '{ userInfoList { userID username email fullName photoUrl businessName } }',
);
export const setCurrentUserMutation = gql<boolean, { userID: string }>(
  'mutation SetCurrentUser($userID: String!) { SetCurrentUser(userID: $userID) { success } }',
);
export const newCurrentUserMutation = gql<boolean>('mutation { NewCurrentUser { success } }');
/** `reason` goes to the data layer's log, in English. */
export const signOutMutation = gql<boolean, { all: boolean; nextUserID?: string; reason: string }>(
  `mutation ($all: Boolean!, $nextUserID: String, $reason: String!) {
  clientLogout(all: $all, nextUserID: $nextUserID, reason: $reason) { success }
}`,
);
/** The address that opens a page of the service already signed in. */
export const targetUrlCreateMutation = gql<
  string,
  { url: string; utm_medium: string; host?: string; two_factor_token?: string; url_params?: string }
>(`mutation ($url: String!, $utm_medium: String!, $host: String, $two_factor_token: String, $url_params: String) {
  targetUrlCreate(url: $url, utm_source: "halcyon", utm_medium: $utm_medium, host: $host, two_factor_token: $two_factor_token, url_params: $url_params)
}`);
export const ksvcAuthzTokenQuery = gql<{ expiresAt: number | null; token: string | null }>(
  '{ KsvcAuthzToken { expiresAt token } }',
);
export const userIdForQualtricsQuery = gql<string>('{ DataForQualtrics { userId } }');
export const userInfoForQualtricsQuery = gql<{
  id: string;
  name: string;
  created: number;
  serviceLevel: UserServiceLevel;
}>('{ me { id name created serviceLevel } }');

export const syncProgressQuery = gql<{
  /** Absent until the account's work is known. */
  progressPercent: number | null;
  backgroundProgressPercent: number | null;
  adaptiveDownsyncType: AdaptiveDownsyncTypeEnum | null;
  syncProgressType: SyncProgressTypeEnum | null;
}>(`query syncProgressQuery {
  SyncState { progressPercent backgroundProgressPercent adaptiveDownsyncType syncProgressType }
}`);
/** Sends what waits on the device, downloads, and answers when that is done. */
export const forceDownSyncMutation = gql<boolean>(
  'mutation { ForceDownsync(wait: true, flushMutations: true) { success } }',
);

export interface PromotionInfo {
  id: string;
  label: string;
  localChangeTimestamp: number;
  optedOut: boolean;
  shownCount: number;
  timeLastShown: number | null;
}
export const promotionQuery = gql<PromotionInfo, { id: string }>(`query ($id: String!) {
  Promotion(id: $id) { id label localChangeTimestamp optedOut shownCount timeLastShown }
}`);
export const promotionShownCountQuery = gql<number, { id: string }>(
  'query ($id: String!) { Promotion(id: $id) { shownCount } }',
);
export const promotionMarkShownMutation = gql<boolean, { promotion: string }>(
  'mutation ($promotion: String!) { promotionMarkShown(promotion: $promotion) { success } }',
);
/** The experiment properties as one JSON text. */
export const cadenzoPropsQuery = gql<string>('{ me { cadenzoProps { jsonValue } } }');

export const sendVerificationEmailMutation = gql<boolean>('mutation { sendVerificationEmail { success } }');
export const sendMarketingEmailMutation = gql<boolean, { marketingEmailType: MarketingEmailType }>(
  `mutation sendMarketingEmail($marketingEmailType: MarketingEmailType!) {
  sendMarketingEmail(marketingEmailType: $marketingEmailType) { success }
}`,
);

export const workChatPreferenceQuery = gql<boolean>('{ preferenceGetWorkChatActive { isActive } }');
export interface ThreadReadStatus {
  id: string;
  maxReadMessageID: string | null;
  maxMessageID: string | null;
  lastMessageSentAt: number;
}
export const threadReadStatusList = gql<ThreadReadStatus[], { startTime: number; endTime: number }>(
  `query ($startTime: Float!, $endTime: Float!) {
  ThreadList(filters: [{ field: lastMessageSentAt, min: { int: $startTime }, max: { int: $endTime } }]) {
    list { id maxReadMessageID maxMessageID lastMessageSentAt }
  }
}`,
);
