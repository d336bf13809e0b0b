/**
 * Foreign pages for signed-in users. The answer is data and never a page: it would run as one of this service's own.
 */
import { callerOf } from '../../commands';
import { HttpFailure } from '../../failures';
import { defineFeature } from '../defineFeature';
import { webPages } from './readPage';

export default defineFeature({
  async answer({ service, req, res, path, body }) {
    if (path !== '/webPage' || req.method !== 'POST') return false;
    callerOf(service, req);
    const page = await webPages.readPage(new TextDecoder().decode(body)).catch((error: Error) => {
      throw new HttpFailure(502, {}, error.message);
    });
    res.writeHead(200, { 'Content-Type': 'application/json', 'X-Content-Type-Options': 'nosniff' });
    res.end(JSON.stringify(page));
    return true;
  },
});
