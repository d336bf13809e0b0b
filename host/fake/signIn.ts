import type { BrowserSession, BrowserSessionResult, GoogleAccount, GoogleSignIn } from '../types';

/** Each page ends at once, in the way that the test has chosen. */
export function fakeSignIn() {
  const person = {
    /** The addresses that were opened. */
    opened: [] as string[],
    /** Where the pages lead in the end; null when they are closed. */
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
