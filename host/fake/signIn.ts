import type { BrowserSession, BrowserSessionResult, GoogleAccount, GoogleSignIn } from '../types';

/** Each page closes at once, in the way that the test has chosen. */
export function fakeSignIn() {
  const person = {
    /** The addresses that were opened. */
    opened: [] as string[],
    /** The address to which the pages finally lead. Null if the user closes them. */
    answerOf: (_url: string): string | null => null,
    google: null as GoogleAccount | null,
  };
  const browserSession: BrowserSession = {
    async open(url): Promise<BrowserSessionResult> {
      person.opened.push(url);
      const address = person.answerOf(url);
      return address === null ? { type: 'cancel' } : { type: 'success', url: address };
    },
  };
  const googleSignIn: GoogleSignIn = { signIn: async () => person.google, signOut: async () => {} };
  return { person, browserSession, googleSignIn };
}
