/*
 * Lists the environments of the service with the addresses and client id for signing in to each,
 * and finds the one that a host belongs to. Test environments derive the platform's address from
 * their host, while production takes it from the deployment.
 */
import { deployment } from '../../../protocol/deployment';
import { COMMON_HOSTS } from '../hosts';

/**
 * `Stable` is 0, so a result of `environmentOf` has to be compared with `undefined`; a plain truth
 * test would lose it.
 */
export const AuthConfigIdentifier = { Stable: 0, Preprod3: 1, Stage: 2, Prod: 3 } as const;
export type AuthConfigIdentifier = (typeof AuthConfigIdentifier)[keyof typeof AuthConfigIdentifier];

export interface Environment {
  /** The address of its authentication platform. */
  zirAuthUrl: string;
  /** With the scheme. */
  serviceHost: string;
  redirectUrl: string;
  clientID: string;
}

/**
 * Shared by all environments, test and production alike.
 */
const { authUrl, clientID, redirectUri: redirectUrl } = deployment.zir;
const testEnvironment = (host: string): Environment => ({
  zirAuthUrl: `https://accounts.${host}`,
  serviceHost: `https://${host}`,
  redirectUrl,
  clientID,
});
export const environments: readonly (readonly [AuthConfigIdentifier, Environment])[] = [
  [AuthConfigIdentifier.Stable, testEnvironment(deployment.testHosts.stable)],
  [AuthConfigIdentifier.Preprod3, testEnvironment(COMMON_HOSTS.preprod3)],
  [AuthConfigIdentifier.Stage, testEnvironment(COMMON_HOSTS.stage)],
  [
    AuthConfigIdentifier.Prod,
    { zirAuthUrl: authUrl, serviceHost: `https://${COMMON_HOSTS.prod}`, redirectUrl, clientID },
  ],
];
/** Nothing for a host of which no platform is known. */
export const environmentOf = (host: string): AuthConfigIdentifier | undefined =>
  environments.find(([, { serviceHost }]) => serviceHost === `https://${host}`)?.[0];
