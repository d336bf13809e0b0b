import { gql } from '../data/client';
import type { AuthStateEnum } from '../data/schemaEnums.generated';

export const loginInfoQuery = gql<
  {
    loginStatus: 'NOT_FOUND' | 'PASSWORD' | 'SSO' | 'INVALID_FORMAT' | null;
    businessUserType: string | null;
    facadeEnabled: boolean | null;
    zirMigrationState: string | null;
    signedUsernameOrEmail: string | null;
  },
  { email: string; serviceHost: string; clientName: string }
>(`
  query LoginInfo($email: String!, $serviceHost: String!, $clientName: String!) {
    getLoginInfo(usernameOrEmail: $email, serviceHost: $serviceHost, clientName: $clientName) {
      loginStatus businessUserType facadeEnabled zirMigrationState signedUsernameOrEmail
    }
  }
`);

interface Credentials extends Record<string, unknown> {
  serviceHost: string;
  email: string;
  password: string;
}
export const loginMutation = gql<
  {
    state: AuthStateEnum;
    secondFactorDeliveryHint: string | null;
    secondFactorTempToken: string | null;
  },
  Credentials
>(`
  mutation ($serviceHost: String!, $email: String!, $password: String) {
    clientLogin(serviceHost: $serviceHost, email: $email, password: $password) {
      state secondFactorDeliveryHint secondFactorTempToken
    }
  }
`);
export const loginTwoFactorMutation = gql<
  AuthStateEnum,
  { serviceHost: string; oneTimeCode: string; secondFactorTempToken: string }
>(`
  mutation LoginTwoFactor($serviceHost: String!, $oneTimeCode: String!, $secondFactorTempToken: String!) {
    clientLoginWithTwoFactor(serviceHost: $serviceHost, oneTimeCode: $oneTimeCode, secondFactorTempToken: $secondFactorTempToken) {
      state
    }
  }
`);
export const createNewUserSignUpMutation = gql<AuthStateEnum, Credentials>(`
  mutation SignUp($serviceHost: String!, $email: String!, $password: String!) {
    newUserSignUp(serviceHost: $serviceHost, email: $email, password: $password) { state }
  }
`);
/** Answers nothing when nobody was signed in. */
export const signOutByHandMutation = gql<{ success: boolean; hasUnsentChanges: boolean | null } | null>(`
  mutation SignOut {
    clientLogout(all: false, reason: "user signed out") { success hasUnsentChanges }
  }
`);
