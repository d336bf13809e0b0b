import { createElement, type ReactElement } from 'react';
import type { Cookies, WebViewProps } from '../types';

let shown: WebViewProps | null = null;
/** The properties of the web view on the screen. Tests read what it shows, and call its listeners. */
export const shownPage = (): WebViewProps | null => shown;

export function FakeWebView(props: WebViewProps): ReactElement {
  const ref = (element: unknown) => {
    shown = element ? props : null;
  };
  return createElement('div', { 'aria-label': props.title, ref });
}

export function fakeCookies(): Cookies & { readonly all: Map<string, string> } {
  const all = new Map<string, string>();
  return {
    /** By the address that has set them. */
    all,
    setFromResponse: async (url, header) => void all.set(url, header),
    clearAll: async () => all.clear(),
  };
}
