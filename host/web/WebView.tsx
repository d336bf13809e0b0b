import { type CSSProperties, useEffect, useLayoutEffect, useRef } from 'react';
import { HAND_OVER_CHANNEL } from '../../protocol/deployment';
import type { WebViewProps } from '../types';
import { resolveAddress } from './addresses';
import { followPage, hear, privateFrame } from './followPage';

export function WebView(props: WebViewProps) {
  const { uri, html, isPrivate } = props;
  // With another page the frame is another one, so that the way back doesn't lead through pages that are gone.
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
      const address = uri && resolveAddress(uri);
      if (address && latest.current.onForeignPage && (await isReachable(address)))
        // The foreign page gets no hold on this one, so it can't lead the app elsewhere.
        latest.current.onForeignPage?.(() => void window.open(address, '_blank', 'noopener,noreferrer'));
      else latest.current.onError?.(error);
    };
    return followPage(frame.current!, () => ({ ...latest.current, onError }));
  }, [uri]);
  const mayLeave = listeners.onForeignPage !== undefined;
  useEffect(() => {
    if (!mayLeave) return;
    const channel = new BroadcastChannel(HAND_OVER_CHANNEL);
    channel.onmessage = ({ data }) => hear(data, latest.current);
    return () => channel.close();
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

/** Also where it only leads on to a page that can't be read from here. */
const isReachable = (address: string): Promise<boolean> =>
  fetch(address, { method: 'HEAD', redirect: 'manual' }).then(
    () => true,
    () => false,
  );

const fill: CSSProperties = { flex: 1, width: '100%', border: 0, display: 'block' };
