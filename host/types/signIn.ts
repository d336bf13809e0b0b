export interface BrowserSessionTexts {
  /** The button that ends the session. */
  close: string;
  /** Shown with a button when a foreign page has to open in a window of its own. */
  ownWindow: string;
  openWindow: string;
}
export interface BrowserSessionOptions {
  /** Starts without the cookies of earlier sessions, and leaves none. */
  isPrivate?: boolean;
  texts: BrowserSessionTexts;
}
export type BrowserSessionResult = { type: 'success'; url: string } | { type: 'cancel' };
/** The pages can't be reached now. */
export class PageUnreachableError extends Error {
  override name = 'PageUnreachableError';
}
/** Pages on which people prove who they are, outside the app's own screens. */
export interface BrowserSession {
  /**
   * Resolves when the pages lead to an address that begins with `redirectUrl`, or when the user closes them. Rejects with a
   * `PageUnreachableError`.
   */
  open(url: string, redirectUrl: string, options: BrowserSessionOptions): Promise<BrowserSessionResult>;
}

export interface GoogleAccount {
  idToken: string;
  /** With this code the service gets lasting access. Null if Google gives none. */
  serverAuthCode: string | null;
  user: { email: string };
}
export interface GoogleSignIn {
  /** Null if the person cancels. */
  signIn(options: { scopes?: readonly string[]; texts: BrowserSessionTexts }): Promise<GoogleAccount | null>;
  signOut(): Promise<void>;
}
