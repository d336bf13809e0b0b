/** Where the service lives. The logic keeps these names; a host maps them when a request leaves. */
const serviceHost = 'www.quilldex.example';
export const deployment = {
  serviceHost,
  /** Other environments of the service, for those who build it. */
  testHosts: {
    stage: 'stage.quilldex.example',
    preprod3: 'preprod3.quilldex.example',
    stable: 'stable.quilldex.example',
    local: 'localhost:8080',
  },
  helpHost: `help.${serviceHost}`,
  surveyHost: `survey.${serviceHost}`,
  /** Answers the address from which a device reaches the internet. */
  outsideAddressUrl: `https://${serviceHost}/outsideAddress`,
  /** Accounts have an address here; mail to it is written with the second domain. */
  mailDomain: 'quilldex.example',
  mailInDomain: 'm.quilldex.example',
  /** Reads business cards. */
  cardScanUrl: `https://cards.${serviceHost}/cardagain`,
  /** Google's programming interface, and the host whose addresses name what an access token is good for. */
  google: { apiUrl: `https://google.${serviceHost}`, webUrl: `https://google.${serviceHost}` },
  /** The authentication platform, and this app as it knows it. */
  zir: {
    authUrl: `https://accounts.${serviceHost}`,
    clientID: 'quilldex-phone',
    redirectUri: `quilldex://${serviceHost}/auth/redirect`,
  },
} as const;
/** On this channel a page of the service in a window of its own tells the app where it leads. */
export const HAND_OVER_CHANNEL = 'quilldex-hand-over';
/** Below this path of the page's own origin the local note service answers for `serviceHost`. */
export const SERVICE_MOUNT = '/service';
