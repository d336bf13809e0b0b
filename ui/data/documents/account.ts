import { type Answered, gql } from '../client';

export const authStateQuery = gql('query AuthInfo { clientAuthState { authState } }');
/** The active account's id, which may have a type before a colon. */
export const getCurrentUserQuery = gql('query CurrentUserIDQuery { currentUserID }');
export const getUsersQuery = gql('{ userInfoList { userID username email fullName photoUrl businessName } }');
export type KnownAccount = Answered<typeof getUsersQuery>[number];
export const setCurrentUserMutation = gql(
  'mutation SetCurrentUser($userID: String!) { SetCurrentUser(userID: $userID) { success } }',
);
/** `reason` goes to the data layer's log, in English. Returns nothing if no account was signed in. */
export const signOutMutation = gql(
  `mutation ($all: Boolean!, $nextUserID: String, $reason: String!) {
  clientLogout(all: $all, nextUserID: $nextUserID, reason: $reason) { success hasUnsentChanges unsentAccounts }
}`,
);
/** The address that opens a page of the service already signed in. */
export const targetUrlCreateMutation =
  gql(`mutation ($url: String!, $utm_medium: String!, $host: String, $two_factor_token: String, $url_params: String) {
  targetUrlCreate(url: $url, utm_source: "halcyon", utm_medium: $utm_medium, host: $host, two_factor_token: $two_factor_token, url_params: $url_params)
}`);
export const ksvcAuthzTokenQuery = gql('{ KsvcAuthzToken { expiresAt token } }');
export const userIdForQualtricsQuery = gql('{ DataForQualtrics { userId } }');
export const userInfoForQualtricsQuery = gql('{ me { id name created serviceLevel } }');

export const syncProgressQuery = gql(`query syncProgressQuery {
  SyncState { progressPercent backgroundProgressPercent adaptiveDownsyncType syncProgressType isStorageFull }
}`);
/** Sends what waits on the device, downloads, and answers when that is done. */
export const forceDownSyncMutation = gql(
  'mutation { ForceDownsync(wait: true, flushMutations: true) { success } }',
);

export const promotionShownCountQuery = gql('query ($id: String!) { Promotion(id: $id) { shownCount } }');
export const promotionMarkShownMutation = gql(
  'mutation ($promotion: String!) { promotionMarkShown(promotion: $promotion) { success } }',
);
/** The experiment properties as one JSON text. */
export const cadenzoPropsQuery = gql('{ me { cadenzoProps { jsonValue } } }');

export const sendVerificationEmailMutation = gql('mutation { sendVerificationEmail { success } }');
export const sendMarketingEmailMutation = gql(
  `mutation sendMarketingEmail($marketingEmailType: MarketingEmailType!) {
  sendMarketingEmail(marketingEmailType: $marketingEmailType) { success }
}`,
);

export const workChatPreferenceQuery = gql('{ preferenceGetWorkChatActive { isActive isChosen } }');
/** The newest message of each chat; nothing where the chat shows none. */
export const newestMessagesQuery = gql('{ ThreadList { list { maxMessageID } } }');
export const threadReadStatusList = gql(
  `query ($startTime: Float!, $endTime: Float!) {
  ThreadList(filters: [{ field: lastMessageSentAt, min: { int: $startTime }, max: { int: $endTime } }]) {
    list { id maxReadMessageID maxMessageID lastMessageSentAt }
  }
}`,
);
