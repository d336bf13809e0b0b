import { HAND_OVER_CHANNEL } from '../../protocol/deployment';
import type { WebViewProps } from '../types';
import { appAddress, isOwnScheme } from './addresses';
import { noteVisit } from './cookies';

type PageListeners = Pick<WebViewProps, 'onNavigation' | 'onMessage' | 'onError'>;

/** What a page of the service has to say: a text of its own, or the address that it leads to. */
function hear(data: unknown, { onMessage, onNavigation }: PageListeners): void {
  if (typeof data === 'string') return onMessage?.(data);
  const { returnedTo } = (data ?? {}) as { returnedTo?: unknown };
  if (typeof returnedTo === 'string' && isOwnScheme(returnedTo)) onNavigation?.(returnedTo);
}

/**
 * Tells what goes on in a frame with a page of this origin. A browser doesn't lead a frame to the app's own scheme, so
 * the service's pages post such an address instead; links to one are caught here.
 */
export function followPage(frame: HTMLIFrameElement, listeners: () => PageListeners): () => void {
  const onMessage = ({ source, origin, data }: MessageEvent<unknown>) => {
    if (source === frame.contentWindow && origin === location.origin) hear(data, listeners());
  };
  const onClick = (event: Event) => {
    // An element of another window isn't an instance of this one's classes.
    const link = (event.target as Element).closest?.<HTMLAnchorElement>('a[href]');
    if (!link || (link.origin === location.origin && !link.target)) return;
    event.preventDefault();
    if (isOwnScheme(link.href)) listeners().onNavigation?.(link.href);
    else window.open(link.href, '_blank', 'noopener,noreferrer');
  };
  /** Closes what the page lies in. */
  const onKey = ({ key }: KeyboardEvent) => {
    if (key === 'Escape') dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }));
  };
  const onLoad = () => {
    const page = frame.contentDocument;
    if (!page) return listeners().onError?.(new Error('The page can’t be reached'));
    page.addEventListener('click', onClick);
    page.addEventListener('keydown', onKey);
    noteVisit(page.URL);
    if (!page.URL.startsWith('about:')) listeners().onNavigation?.(appAddress(page.URL));
  };
  addEventListener('message', onMessage);
  frame.addEventListener('load', onLoad);
  return () => {
    removeEventListener('message', onMessage);
    frame.removeEventListener('load', onLoad);
  };
}

/** The same for pages of the service that have come to their end in a window of their own. */
export function followWindows(listeners: () => PageListeners): () => void {
  const channel = new BroadcastChannel(HAND_OVER_CHANNEL);
  channel.onmessage = ({ data }) => hear(data, listeners());
  return () => channel.close();
}

/**
 * For an address whose page couldn't be shown in a frame: opens it in a window, to be called while a press is handled. Null
 * when it can't be reached at all.
 */
export async function foreignPageAt(address: string): Promise<(() => void) | null> {
  try {
    // Where it leads on to can't be read from here, and needn't be.
    await fetch(address, { method: 'HEAD', redirect: 'manual' });
  } catch {
    return null;
  }
  // The foreign page gets no hold on this one, so it can't lead the app elsewhere.
  return () => void window.open(address, '_blank', 'noopener,noreferrer');
}

/** Attributes of a frame whose page starts without cookies and leaves none; browsers that can't do that ignore them. */
export const privateFrame = { credentialless: '' };
