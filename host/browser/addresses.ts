/**
 * The app knows the service by the deployment's host names. The local service answers at a path of the page's own origin,
 * for all of these hosts.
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
