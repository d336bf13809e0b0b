/**
 * Foreign pages and their pictures for signed-in users. The answer is data and never a page, which would run as one of
 * this service's own.
 */
import { callerOf } from '../../commands';
import { HttpFailure } from '../../failures';
import { defineFeature } from '../defineFeature';
import { webPages } from './readPage';

const answers = {
  '/webPage': (address: string): Promise<object> => webPages.readPage(address),
  '/webFile': async (address: string): Promise<object> => {
    const { bytes, ...file } = await webPages.readPicture(address);
    return { ...file, data: bytes.toString('base64') };
  },
};

export default defineFeature({
  async answer({ service, req, res, path, body }) {
    const read = Object.hasOwn(answers, path) && answers[path as keyof typeof answers];
    if (!read || req.method !== 'POST') return false;
    callerOf(service, req);
    const answer = await read(new TextDecoder().decode(body)).catch((error: Error) => {
      throw new HttpFailure(502, {}, error.message);
    });
    res.writeHead(200, { 'Content-Type': 'application/json', 'X-Content-Type-Options': 'nosniff' });
    res.end(JSON.stringify(answer));
    return true;
  },
});
