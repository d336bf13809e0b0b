export interface BrowserSessionTexts {
  /** The button that ends the session. */
  close: string;
  /** Said, with the button beside it, where a foreign page has to open in a window of its own. */
  ownWindow: string;
  openWindow: string;
}
export interface BrowserSessionOptions {
  /** Begins without the cookies of earlier sessions and leaves none. */
  isPrivate?: boolean;
  texts: BrowserSessionTexts;
}
export type BrowserSessionResult = { type: 'success'; url: string } | { type: 'cancel' };
/** There is no way to the pages just now. */
export class PageUnreachableError extends Error {
  override name = 'PageUnreachableError';
}
/** Pages on which people prove who they are, outside the app's own screens. */
export interface BrowserSession {
  /**
   * Resolves when the pages lead to an address that begins with `redirectUrl`, or when the user closes them; rejects with
   * `PageUnreachableError`.
   */
  open(url: string, redirectUrl: string, options: BrowserSessionOptions): Promise<BrowserSessionResult>;
}

export interface GoogleAccount {
  idToken: string;
  /** The service gets lasting access with it; null where Google gives none. */
  serverAuthCode: string | null;
  user: { email: string };
}
export interface GoogleSignIn {
  /** Null when the person thinks better of it. */
  signIn(options: { scopes?: readonly string[]; texts: BrowserSessionTexts }): Promise<GoogleAccount | null>;
  signOut(): Promise<void>;
}
