/** Where the service lives. The logic keeps these names; a host maps them when a request leaves. */
export const deployment = {
  serviceHost: 'www.quilldex.example',
  helpHost: 'help.quilldex.example',
} as const;
/** Below this path of the page's own origin the local note service answers for `serviceHost`. */
export const SERVICE_MOUNT = '/service';
