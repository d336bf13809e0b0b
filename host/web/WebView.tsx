/*
 * Shows an address or a piece of HTML in an iframe, and tells the listeners in the props what
 * happens there. A change of what is shown or of `isPrivate` mounts a new frame. With new
 * listeners alone the frame stays, and the effects read the latest ones from a ref.
 */
import { type CSSProperties, useEffect, useLayoutEffect, useRef } from 'react';
import type { WebViewProps } from '../types';
import { resolveAddress } from './addresses';
import { followPage, followWindows, foreignPageAt, privateFrame } from './followPage';

export function WebView(props: WebViewProps) {
  const { uri, html, isPrivate } = props;
  // Each page gets a new frame. Otherwise the browser's "back" would go through the earlier pages of the same frame.
  return uri || html ? <Frame key={`${uri ?? html} ${isPrivate}`} {...props} /> : null;
}

function Frame({ title, uri, html, isPrivate, backgroundColor, ...listeners }: WebViewProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const latest = useRef(listeners);
  useEffect(() => {
    latest.current = listeners;
  });
  useLayoutEffect(() => {
    const onError = async (error: Error) => {
      // An address that turns out to lead to a foreign page goes to `onForeignPage` instead of
      // `onError`, provided that somebody listens.
      const open = uri && latest.current.onForeignPage && (await foreignPageAt(resolveAddress(uri)));
      if (open) latest.current.onForeignPage?.(open);
      else latest.current.onError?.(error);
    };
    return followPage(frame.current!, () => ({ ...latest.current, onError }));
  }, [uri]);
  // A boolean, so that a new function at each render doesn't run the effect again.
  const mayLeave = listeners.onForeignPage !== undefined;
  useEffect(() => {
    if (mayLeave) return followWindows(() => latest.current);
  }, [mayLeave]);
  return (
    <iframe
      ref={frame}
      title={title}
      {...(isPrivate && privateFrame)}
      {...(uri ? { src: resolveAddress(uri) } : { srcDoc: html, sandbox: 'allow-same-origin' })}
      style={{ ...fill, backgroundColor }}
    />
  );
}

const fill: CSSProperties = { flex: 1, width: '100%', border: 0, display: 'block' };
