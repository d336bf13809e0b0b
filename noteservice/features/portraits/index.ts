/** The pictures of people, for all who are signed in and were given the address. */
import { tokenOf } from '../../signIn/tokens';
import { defineFeature } from '../defineFeature';

export default defineFeature({
  answer({ service, req, res, path }) {
    const hash = /^\/portrait\/(\w+)$/.exec(path)?.[1];
    if (!hash || req.method !== 'GET') return false;
    service.accounts.userOfAccountToken(tokenOf(req));
    // The same store keeps all users' attachments, which mustn't be read here.
    const isPortrait = service.accounts.all().some(({ portrait }) => portrait?.hash === hash);
    res.writeHead(isPortrait ? 200 : 404, {
      'content-type': 'image/png',
      'x-content-type-options': 'nosniff',
    });
    res.end(isPortrait ? service.files.read(hash) : undefined);
    return true;
  },
});
