/**
 * The address for reading business cards. This service knows the picture of one card, which lies beside this file, and
 * returns an error like the real one's for all others.
 */
import { Buffer } from 'node:buffer';
import { escapeText } from '../../../qdml';
import { defineFeature } from '../defineFeature';
import picture from './sam-whitlow.png?inline';

const samWhitlow = [
  ['name', 'Sam Whitlow'],
  ['title', 'Swimming teacher'],
  ['company', 'Harbour Pool'],
  ['phone', '555 0119'],
  ['email', 'sam@quilldex.example'],
] as const;
const knownCard = Buffer.from(picture.slice(picture.indexOf(',') + 1), 'base64');

export default defineFeature({
  answer({ req, res, path, body }) {
    if (path !== '/cardagain' || req.method !== 'POST') return false;
    const isKnown = knownCard.equals(body);
    res.writeHead(isKnown ? 200 : 501, { 'Content-Type': 'text/xml' });
    const items = samWhitlow.map(([kind, text]) => `<item fldType="${kind}">${escapeText(text)}</item>`);
    res.end(
      isKnown ? `<card>${items.join('')}</card>` : '<error><u>Business cards can’t be read here</u></error>',
    );
    return true;
  },
});
