/**
 * The logic and the auth records know the service under the deployment's host. The local one answers below a path of the
 * page's own origin, whichever of the deployment's hosts is meant.
 */
export function addressResolver(
  origin: string,
  deployment: { serviceHost: string; mount: string },
): (url: string) => string {
  const hosts = new RegExp(
    `^https?://(?:[\\w-]+\\.)*${deployment.serviceHost.replaceAll('.', '\\.')}(?=[/?#]|$)`,
    'i',
  );
  return (url) => url.replace(hosts, origin + deployment.mount);
}
