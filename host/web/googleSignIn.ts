import { decodeBase64Text } from '../../core/base64';
import { safeParse } from '../../core/json';
import { deployment } from '../../protocol/deployment';
import type { BrowserSession, GoogleSignIn } from '../types';

const PAGE = `https://${deployment.serviceHost}/identity/google`;
const ANSWER = 'quilldex://identity/';

/** The service has a page that stands for Google's. */
export const googleSignIn = (browser: BrowserSession): GoogleSignIn => ({
  async signIn({ texts }) {
    const result = await browser.open(PAGE, ANSWER, { isPrivate: true, texts });
    if (result.type === 'cancel') return null;
    const idToken = result.url.slice(ANSWER.length);
    const claims = safeParse<{ email: string }>(decodeBase64Text(idToken.split('.')[1] ?? ''));
    if (!claims) throw new Error('Google’s answer can’t be read');
    return { idToken, serverAuthCode: idToken, user: { email: claims.email } };
  },
  // Each sign-in starts without the cookies of the last.
  signOut: async () => {},
});
