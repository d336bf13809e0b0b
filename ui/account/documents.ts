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

interface Login {
  state: AuthStateEnum;
  secondFactorTempToken: string | null;
  secondFactorDeliveryHint: string | null;
}
interface Credentials extends Record<string, unknown> {
  serviceHost: string;
  email: string;
  password: string;
}
export const loginMutation = gql<Login, Credentials>(`
  mutation Login($serviceHost: String!, $email: String!, $password: String!) {
    clientLogin(serviceHost: $serviceHost, email: $email, password: $password) {
      state secondFactorTempToken secondFactorDeliveryHint
    }
  }
`);
export const secondFactorMutation = gql<
  Login,
  { serviceHost: string; secondFactorTempToken: string; oneTimeCode: string }
>(`
  mutation LoginWithCode($serviceHost: String!, $secondFactorTempToken: String!, $oneTimeCode: String!) {
    clientLoginWithTwoFactor(serviceHost: $serviceHost, secondFactorTempToken: $secondFactorTempToken, oneTimeCode: $oneTimeCode) {
      state secondFactorTempToken secondFactorDeliveryHint
    }
  }
`);
export const signUpMutation = gql<Login, Credentials>(`
  mutation SignUp($serviceHost: String!, $email: String!, $password: String!) {
    newUserSignUp(serviceHost: $serviceHost, email: $email, password: $password) {
      state secondFactorTempToken secondFactorDeliveryHint
    }
  }
`);
export { authStateQuery } from '../data/documents';
