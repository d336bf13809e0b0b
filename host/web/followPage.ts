import { HAND_OVER_CHANNEL } from '../../protocol/deployment';
import type { WebViewProps } from '../types';
import { appAddress, isOwnScheme } from './addresses';

type PageListeners = Pick<WebViewProps, 'onNavigation' | 'onMessage' | 'onError'>;

/** Handles a message from a page of the service: a text of its own, or the address that it leads to. */
function hear(data: unknown, { onMessage, onNavigation }: PageListeners): void {
  if (typeof data === 'string') return onMessage?.(data);
  const { returnedTo } = (data ?? {}) as { returnedTo?: unknown };
  if (typeof returnedTo === 'string' && isOwnScheme(returnedTo)) onNavigation?.(returnedTo);
}

/**
 * Listens to a frame with a page of the service. Browsers don't lead a frame to the app's own scheme, so the pages post such
 * an address as a message. Links to one are handled here.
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
    if (isOwnScheme(link.href)) {
      // The page closes now. What takes the focus next would lose it to a frame that still has it.
      frame.blur();
      listeners().onNavigation?.(link.href);
    } else window.open(link.href, '_blank', 'noopener,noreferrer');
  };
  /** Passes Escape on to the app, which closes the dialog with the page. */
  const onKey = ({ key }: KeyboardEvent) => {
    if (key === 'Escape') dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }));
  };
  const onLoad = () => {
    const page = frame.contentDocument;
    if (!page) return listeners().onError?.(new Error('The page can’t be reached'));
    page.addEventListener('click', onClick);
    page.addEventListener('keydown', onKey);
    if (!page.URL.startsWith('about:')) listeners().onNavigation?.(appAddress(page.URL));
  };
  addEventListener('message', onMessage);
  frame.addEventListener('load', onLoad);
  return () => {
    removeEventListener('message', onMessage);
    frame.removeEventListener('load', onLoad);
  };
}

/** The same for pages of the service in a window of their own. */
export function followWindows(listeners: () => PageListeners): () => void {
  const channel = new BroadcastChannel(HAND_OVER_CHANNEL);
  channel.onmessage = ({ data }) => hear(data, listeners());
  return () => channel.close();
}

/**
 * For an address whose page can't be shown in a frame. Returns a function that opens it in a window; call that while a press
 * is handled. Null if the address can't be reached at all.
 */
export async function foreignPageAt(address: string): Promise<(() => void) | null> {
  try {
    // Only checks that the address can be reached. Where it leads can't be read from here.
    await fetch(address, { method: 'HEAD', redirect: 'manual' });
  } catch {
    return null;
  }
  // With "noopener", the foreign page can't control this one.
  return () => void window.open(address, '_blank', 'noopener,noreferrer');
}

/** Attributes of a frame whose page starts without cookies and leaves none; browsers that can't do that ignore them. */
export const privateFrame = { credentialless: '' };
