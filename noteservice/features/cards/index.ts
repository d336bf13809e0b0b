/** Where business cards would be read. This service can't, and says so as the real one says what went wrong. */
import { defineFeature } from '../defineFeature';

export default defineFeature({
  answer({ req, res, path }) {
    if (path !== '/cardagain' || req.method !== 'POST') return false;
    res.writeHead(501, { 'Content-Type': 'text/xml' });
    res.end('<error><u>Business cards can’t be read here</u></error>');
    return true;
  },
});
