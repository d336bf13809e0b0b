import type { IncomingMessage } from 'node:http';

/** The account slot of a browser that has signed in to several. Null for the account that it uses. */
export function slotOf(req: IncomingMessage): number | null {
  const slot = /^\/u\/(\d+)\//.exec(req.url ?? '')?.[1];
  return slot === undefined ? null : Number(slot);
}
/** From the request's header, else from the browser's session. */
export function tokenOf(req: IncomingMessage, slot = slotOf(req)): string {
  const own = req.headers['x-mono-authn-token'];
  if (typeof own === 'string' && own) return own.replace(/^auth=/, '').replace(/^"|"$/g, '');
  const name = slot === null ? 'auth' : `auth-${slot}`;
  for (const pair of (req.headers.cookie ?? '').split(/;\s*/))
    if (pair.startsWith(`${name}=`)) return pair.slice(name.length + 1).replace(/^"|"$/g, '');
  return '';
}
