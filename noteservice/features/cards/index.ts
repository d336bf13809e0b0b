/** The address for reading business cards. This service can't do that, and returns an error like the real one's. */
import { defineFeature } from '../defineFeature';

export default defineFeature({
  answer({ req, res, path }) {
    if (path !== '/cardagain' || req.method !== 'POST') return false;
    res.writeHead(501, { 'Content-Type': 'text/xml' });
    res.end('<error><u>Business cards can’t be read here</u></error>');
    return true;
  },
});
