import type { IncomingMessage } from 'node:http';

/** The account slot of a browser that has signed in to several. Null for the account that it uses. */
export function slotOf(req: IncomingMessage): number | null {
  const slot = /^\/u\/(\d+)\//.exec(req.url ?? '')?.[1];
  return slot === undefined ? null : Number(slot);
}
/** From the request's header, else from the browser's cookies. One that the app has set comes before the service's own. */
export function tokensOf(req: IncomingMessage, slot = slotOf(req)): string[] {
  const own = req.headers['x-mono-authn-token'];
  if (typeof own === 'string' && own) return [own.replace(/^auth=/, '').replace(/^"|"$/g, '')];
  const name = slot === null ? 'auth' : `auth-${slot}`;
  const pairs = (req.headers.cookie ?? '').split(/;\s*/).filter((pair) => pair.startsWith(`${name}=`));
  return pairs.map((pair) => pair.slice(name.length + 1).replace(/^"|"$/g, ''));
}
/** The first of these, which counts everywhere but on the pages that show notes: there any of them will do. */
export const tokenOf = (req: IncomingMessage, slot = slotOf(req)): string => tokensOf(req, slot)[0] ?? '';
