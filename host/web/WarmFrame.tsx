import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/logger';
import { hearTouches } from './frameTouches';

const logger = createLogger('editor');

/** A page that is loaded out of sight, so that it is there at once when it is needed. */
let warm: { frame: HTMLIFrameElement; isLoaded: boolean } | undefined;

const hidden = { position: 'fixed', inset: '0', opacity: '0', pointerEvents: 'none', zIndex: '-1' };

/**
 * A browser may end a frame's process, for example when it takes too much memory, without telling anybody. From outside,
 * this only shows by the frames within it being gone. So each page contains one.
 */
const signOfLife = '<iframe hidden></iframe>';
const isAlive = (loaded: HTMLIFrameElement): boolean => loaded.contentWindow?.length !== 0;
const LOOK_EVERY_MS = 1000;
/** If a new page ends again within this time, there is no use in loading another one. */
const SOON_MS = 30_000;

function makeFrame(html: string): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.sandbox.add('allow-scripts');
  frame.srcdoc = html + signOfLife;
  Object.assign(frame.style, { flex: '1', width: '100%', height: '100%', border: '0', display: 'block' });
  // A frame whose colour scheme differs from its page's gets an opaque background.
  frame.style.colorScheme = 'light';
  return frame;
}

/** Sends the page its first message, which brings the port for all others. */
function portOf(frame: HTMLIFrameElement): MessagePort {
  const { port1, port2 } = new MessageChannel();
  frame.contentWindow?.postMessage(null, '*', [port2]);
  return port1;
}

/** Without `moveBefore`, a frame is loaded again when it is moved in the document. */
const canMove = 'moveBefore' in Element.prototype;

/**
 * How long after a note has been shown the next page is loaded. Not earlier: the pages share a thread, and the browser lays
 * out the whole app again when a frame is added.
 */
const PAUSE_MS = 3000;
const AFTER_FRAME_MS = 50;
let warmUpIn = (_ms: number) => {};

/** Keeps one page loaded ahead of its use, until the function that it returns is called. */
export function keepFrameWarm(html: string, onPort: (port: MessagePort) => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const warmUp = () => {
    const frame = makeFrame(html);
    frame.tabIndex = -1;
    frame.setAttribute('aria-hidden', 'true');
    Object.assign(frame.style, hidden);
    const one = { frame, isLoaded: false };
    warm = one;
    frame.onload = () => {
      one.isLoaded = true;
      onPort(portOf(frame));
    };
    document.body.append(frame);
  };
  warmUp();
  warmUpIn = (ms) => {
    clearTimeout(timer);
    timer = setTimeout(warmUp, ms);
  };
  return () => {
    clearTimeout(timer);
    warmUpIn = () => {};
    warm?.frame.remove();
    warm = undefined;
  };
}

function takeWarmFrame(place: HTMLElement): HTMLIFrameElement | undefined {
  if (!warm?.isLoaded || !canMove) return undefined;
  const { frame } = warm;
  warm = undefined;
  if (!isAlive(frame)) {
    frame.remove();
    return undefined;
  }
  frame.removeAttribute('aria-hidden');
  frame.removeAttribute('tabindex');
  for (const name of Object.keys(hidden)) frame.style[name as keyof typeof hidden] = '';
  (place as unknown as { moveBefore(node: Node, before: Node | null): void }).moveBefore(frame, null);
  return frame;
}

interface Props {
  /** The whole page as one text. It runs apart from the app, without an address or storage of its own. */
  html: string;
  title: string;
  id?: string | undefined;
  /** Called for each page that was loaded, also when it was reloaded or replaced by another one. */
  onPort(port: MessagePort): void;
}

/**
 * A page within the app, in place of a phone's web view. It uses the page that was loaded ahead, if there is one. If the
 * page's process ends, another page is loaded. If that ends soon, too, this component throws.
 */
export function WarmFrame({ html, title, id, onPort }: Props) {
  const place = useRef<HTMLDivElement>(null);
  const frame = useRef<HTMLIFrameElement>(undefined);
  const latest = useRef(onPort);
  latest.current = onPort;
  const firstHtml = useRef(html).current;
  const [{ endedAt, failure }, setEnd] = useState<{ endedAt: number; failure?: Error }>({
    endedAt: -SOON_MS,
  });
  if (failure) throw failure;
  useLayoutEffect(() => {
    const parent = place.current!;
    const taken = takeWarmFrame(parent);
    const shown = taken ?? makeFrame(firstHtml);
    frame.current = shown;
    let isWatched = false;
    let missed = 0;
    const connect = () => {
      isWatched = isAlive(shown);
      const port = portOf(shown);
      // A page that is being reloaded says so, and may take long. One whose process has ended can't say anything.
      port.addEventListener('message', ({ data }: MessageEvent<{ name?: string }>) => {
        if (data.name === 'gone') isWatched = false;
        if (data.name === 'setupDone' && !warm) warmUpIn(PAUSE_MS);
        if (data.name === 'focusRefused') shown.focus();
      });
      latest.current(port);
    };
    shown.onload = connect;
    const looking = setInterval(() => {
      // While the user is elsewhere, another page would only end as well.
      if (!isWatched || document.hidden) return;
      missed = isAlive(shown) ? 0 : missed + 1;
      // The message about a reload may still be on its way.
      if (missed < 2) return;
      clearInterval(looking);
      const now = performance.now();
      const error = new Error('The page’s process has ended');
      logger.error('Another page is needed:', error);
      setEnd({ endedAt: now, ...(now - endedAt < SOON_MS && { failure: error }) });
    }, LOOK_EVERY_MS);
    if (taken) connect();
    else parent.append(shown);
    const stopTouches = hearTouches(shown);
    return () => {
      clearInterval(looking);
      stopTouches();
      shown.remove();
      if (!warm) warmUpIn(AFTER_FRAME_MS);
    };
  }, [firstHtml, endedAt]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another frame needs them, too
  useEffect(() => {
    frame.current!.title = title;
    frame.current!.id = id ?? '';
  }, [title, id, endedAt]);
  return <div ref={place} style={fill} />;
}
// Browsers make a frame at least 150 points high, but above a keyboard there may be less room.
const fill: CSSProperties = { flex: 1, minHeight: 0, display: 'flex', width: '100%' };
