/**
 * Foreign pages and their pictures for signed-in users. The answer is data and never a page, which would run as one of
 * this service's own.
 */
import { callerOf } from '../../commands/commands';
import { HttpFailure } from '../../failures';
import { defineFeature } from '../defineFeature';
import { webPages } from './readPage';
import { Turns } from './turns';

/** A page may have ten megabytes, and take a while. */
const pages = new Turns(1);
/** As many as browsers ask for at once. */
const pictures = new Turns(6);
const answers = {
  '/webPage': { turns: pages, read: (address: string): Promise<object> => webPages.readPage(address) },
  '/webPageHead': { turns: pages, read: (address: string): Promise<object> => webPages.readHead(address) },
  '/webFile': {
    turns: pictures,
    async read(address: string): Promise<object> {
      const { bytes, ...file } = await webPages.readPicture(address);
      return { ...file, data: bytes.toString('base64') };
    },
  },
};

export default defineFeature({
  async answer({ service, req, res, path, body }) {
    const asked = Object.hasOwn(answers, path) && answers[path as keyof typeof answers];
    if (!asked || req.method !== 'POST') return false;
    const { id } = callerOf(service, req);
    const address = new TextDecoder().decode(body);
    const answer = await asked.turns
      .take(id, () => asked.read(address))
      .catch((error: Error) => {
        throw new HttpFailure(502, {}, error.message);
      });
    res.writeHead(200, { 'Content-Type': 'application/json', 'X-Content-Type-Options': 'nosniff' });
    res.end(JSON.stringify(answer));
    return true;
  },
});
