import type { ComponentType } from 'react';

/**
 * A page of the service, or one that comes with the app, within a screen. Never pass addresses that strangers wrote, since
 * pages of the service do what an address says. Browsers don't show foreign pages within another page, so links to them open
 * outside.
 */
export interface WebViewProps {
  /** For screen readers. */
  title: string;
  /** If both are set, `html` is ignored. */
  uri?: string;
  /** Shown without running its scripts. */
  html?: string;
  /** Starts without cookies, and deletes the page's cookies and other data at the end. */
  isPrivate?: boolean;
  backgroundColor?: string;
  /** Called with each address that the page leads to. Addresses of the app's own scheme aren't loaded. */
  onNavigation?(url: string): void;
  /** Called with each text that the page posts. */
  onMessage?(text: string): void;
  /**
   * Called when the address leads to a foreign page. `open` shows that in a window of its own; call it while a press is
   * handled. `onNavigation` then reports where it leads in the end. Without this property, a foreign page is an error.
   */
  onForeignPage?(open: () => void): void;
  /** The page can't be reached or shown. */
  onError?(error: Error): void;
}
export type WebViewComponent = ComponentType<WebViewProps>;

/** The cookies that web views send along. */
export interface Cookies {
  /** Sets cookies as the page at the address would. `header` is the text of a cookie header: name="value". */
  setFromResponse(url: string, header: string): Promise<void>;
  /** Deletes the cookies that were set here. */
  clearAll(): Promise<void>;
}
