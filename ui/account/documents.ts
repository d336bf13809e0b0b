/*
 * Holds the GraphQL operations for signing in, signing up and finding out beforehand how an
 * account signs in. Each constant wraps its text with `gql`, and callers run it through `execute`,
 * as google.ts does. Every operation requires a `serviceHost`, so the service is chosen anew with
 * each call. The test beside this module reads `text` from each export, so a helper or plain
 * constant exported from here would break it.
 */
import { gql } from '../data/client';

export const loginInfoQuery = gql(`
  query LoginInfo($email: String!, $serviceHost: String!, $clientName: String!) {
    getLoginInfo(usernameOrEmail: $email, serviceHost: $serviceHost, clientName: $clientName) {
      loginStatus businessUserType facadeEnabled zirMigrationState signedUsernameOrEmail
    }
  }
`);

/**
 * `$password` may be null, so this can be sent with an address alone. The `secondFactorTempToken`
 * it selects is what `loginTwoFactorMutation` requires.
 */
export const loginMutation = gql(`
  mutation ($serviceHost: String!, $email: String!, $password: String) {
    clientLogin(serviceHost: $serviceHost, email: $email, password: $password) {
      state secondFactorDeliveryHint secondFactorTempToken
    }
  }
`);
/**
 * Carries neither address nor password: the temporary token from the earlier answer stands for
 * that first step, and the code completes it.
 */
export const loginTwoFactorMutation = gql(`
  mutation LoginTwoFactor($serviceHost: String!, $oneTimeCode: String!, $secondFactorTempToken: String!) {
    clientLoginWithTwoFactor(serviceHost: $serviceHost, oneTimeCode: $oneTimeCode, secondFactorTempToken: $secondFactorTempToken) {
      state
    }
  }
`);
export const createNewUserSignUpMutation = gql(`
  mutation SignUp($serviceHost: String!, $email: String!, $password: String!) {
    newUserSignUp(serviceHost: $serviceHost, email: $email, password: $password) { state }
  }
`);
/**
 * All seven variables are non-null, so a request that lacks one is refused as a whole and nothing
 * is saved in part.
 */
export const zirLoginMutation = gql(`
  mutation ZIRLogin($serviceHost: String!, $serviceToken: String!, $accessToken: String!, $refreshToken: String!, $zirAuthUrl: String!, $zirClientId: String!, $zirRedirectUri: String!) {
    saveZIRAuthInfo(serviceHost: $serviceHost, serviceToken: $serviceToken, accessToken: $accessToken, refreshToken: $refreshToken, zirAuthUrl: $zirAuthUrl, zirClientId: $zirClientId, zirRedirectUri: $zirRedirectUri) {
      state
    }
  }
`);
export const loginSSOMutation = gql(`
  mutation LoginSSO($serviceHost: String!, $email: String!, $ssoLoginToken: String!) {
    clientLoginWithSSO(serviceHost: $serviceHost, email: $email, ssoLoginToken: $ssoLoginToken) {
      state secondFactorDeliveryHint usernameOrEmail
    }
  }
`);
/**
 * google.ts reads both `state` and `usernameOrEmail`: when the state asks for single sign-on, the
 * address decides where the user goes next.
 */
export const loginOAuthMutation = gql(`
  mutation LoginOAuth($serviceHost: String!, $tokenPayload: String!, $serviceProvider: ServiceProvider!) {
    clientLoginWithOAuth(serviceHost: $serviceHost, tokenPayload: $tokenPayload, serviceProvider: $serviceProvider) {
      state secondFactorDeliveryHint usernameOrEmail
    }
  }
`);
/** Answers an address that is signed in with the provider's token. */
export const targetUrlCreateWithOAuthMutation = gql(`
  mutation ($serviceHost: String!, $tokenPayload: String!, $serviceProvider: String!, $url: String!, $utm_medium: String!, $urlParams: String) {
    targetUrlCreateWithOAuth(serviceHost: $serviceHost, tokenPayload: $tokenPayload, serviceProvider: $serviceProvider, url: $url, utm_source: "halcyon", utm_medium: $utm_medium, urlParams: $urlParams)
  }
`);
/**
 * Asks the same field as `loginInfoQuery`, but names the account by a provider's token instead of
 * an address. The caller in google.ts passes the answer to `needsAccountSplit`, which can
 * therefore rely on no fields beyond these two.
 */
export const loginInfoQueryFromOpenID = gql(`
  query ($tokenPayload: String!, $serviceHost: String!, $clientName: String!) {
    getLoginInfo(tokenPayload: $tokenPayload, serviceHost: $serviceHost, clientName: $clientName) {
      facadeEnabled businessUserType
    }
  }
`);
/** The first token's account is the current one afterwards. */
export const loginSplitAccount = gql(`
  mutation LoginSplitAccount($serviceHost: String!, $token1: String!, $token2: String) {
    clientMultiLoginWithSplitTokens(serviceHost: $serviceHost, token1: $token1, token2: $token2) { usernameOrEmail }
  }
`);
/**
 * google.ts sends this after `loginOAuthMutation` was refused for an unregistered user, with the
 * same token. The provider is an `OAuthProvider` here and a `ServiceProvider` there, two separate
 * types in the schema.
 */
export const createNewUserSignUpWithOAuthMutation = gql(`
  mutation SignUpWithOAuth($serviceHost: String!, $tokenPayload: String!, $oAuthProvider: OAuthProvider!) {
    newUserSignUpWithOAuth(serviceHost: $serviceHost, tokenPayload: $tokenPayload, oAuthProvider: $oAuthProvider) { state }
  }
`);
/**
 * The client type is written into the text as an enum literal, so callers can't vary it.
 */
export const signInMethodQuery = gql(`
  query SignInMethod($serviceHost: String!) {
    SignInMethod(serviceHost: $serviceHost, featureRolloutClientType: mobile) { siwg siwa }
  }
`);
/** For a token that is already at hand. */
export const loginAuthMutation = gql(`
  mutation LoginAuth($serviceHost: String!, $token: String!, $userSlot: Float) {
    clientLoginWithServiceToken(serviceHost: $serviceHost, token: $token, userSlot: $userSlot) { state usernameOrEmail }
  }
`);
