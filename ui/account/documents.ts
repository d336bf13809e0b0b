import { gql } from '../data/client';

export const loginInfoQuery = gql(`
  query LoginInfo($email: String!, $serviceHost: String!, $clientName: String!) {
    getLoginInfo(usernameOrEmail: $email, serviceHost: $serviceHost, clientName: $clientName) {
      loginStatus businessUserType facadeEnabled zirMigrationState signedUsernameOrEmail
    }
  }
`);

export const loginMutation = gql(`
  mutation ($serviceHost: String!, $email: String!, $password: String) {
    clientLogin(serviceHost: $serviceHost, email: $email, password: $password) {
      state secondFactorDeliveryHint secondFactorTempToken
    }
  }
`);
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
/** Answers nothing when nobody was signed in. */
export const signOutByHandMutation = gql(`
  mutation SignOut($all: Boolean!, $nextUserID: String) {
    clientLogout(all: $all, nextUserID: $nextUserID, reason: "user signed out") { success hasUnsentChanges }
  }
`);
