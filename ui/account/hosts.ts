import { deployment } from '../../protocol/deployment';

/** The service's environments by name, without a scheme. */
export const COMMON_HOSTS = {
  prod: deployment.serviceHost,
  stage: deployment.testHosts.stage,
  preprod3: deployment.testHosts.preprod3,
} as const;

/** Where an organisation's members prove who they are. */
export const ssoStartUrl = (host: string, email: string): string =>
  `https://${host}/business/sso?username=${encodeURIComponent(email)}`;
