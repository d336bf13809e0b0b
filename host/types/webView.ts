import type { ComponentType } from 'react';

/**
 * A page of the service, or one that the app brings along, within a screen. Addresses are those that the app knows; they
 * never come from strangers, since pages of the service do what an address says. A browser shows no foreign page within
 * another, so a link to one opens outside.
 */
export interface WebViewProps {
  /** Read to people who don't see the page. */
  title: string;
  /** Wins over `html`. */
  uri?: string;
  /** Shown without running its scripts. */
  html?: string;
  /** Begins without cookies, and none of the page's cookies or other data outlives it. */
  isPrivate?: boolean;
  backgroundColor?: string;
  /** Called with each address that the page comes to. One on the app's own scheme isn't loaded: the page stays. */
  onNavigation?(url: string): void;
  /** Called with each text that the page posts. */
  onMessage?(text: string): void;
  /**
   * The address has led to a foreign page. `open`, called while a press is handled, shows it in a window of its own; where
   * that leads in the end is told as if it had happened here. Without this such a page is an error.
   */
  onForeignPage?(open: () => void): void;
  /** The page can't be reached or shown. */
  onError?(error: Error): void;
}
export type WebViewComponent = ComponentType<WebViewProps>;

/** The cookies that web views send along. */
export interface Cookies {
  /** As if the page at the address had set it; `header` is the text of a cookie header, name="value". */
  setFromResponse(url: string, header: string): Promise<void>;
  /** Forgets what was set here. */
  clearAll(): Promise<void>;
}
