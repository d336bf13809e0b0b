import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/logger';
import { hearTouches } from './frameTouches';

const logger = createLogger('editor');

/** Loaded out of sight, so that the page is there at once when it is needed. */
let warm: { frame: HTMLIFrameElement; isLoaded: boolean } | undefined;

const hidden = { position: 'fixed', inset: '0', opacity: '0', pointerEvents: 'none', zIndex: '-1' };

/**
 * Browsers may end a frame's process, as when it takes too much memory, and tell nobody. All that can be seen from outside
 * is that the frames within it have gone, so each page gets one.
 */
const signOfLife = '<iframe hidden></iframe>';
const isAlive = (loaded: HTMLIFrameElement): boolean => loaded.contentWindow?.length !== 0;
const LOOK_EVERY_MS = 1000;
/** A page that ends again so soon would do so for ever. */
const SOON_MS = 30_000;

function makeFrame(html: string): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.sandbox.add('allow-scripts');
  frame.srcdoc = html + signOfLife;
  Object.assign(frame.style, { flex: '1', width: '100%', height: '100%', border: '0', display: 'block' });
  // A page of another scheme than its frame gets a ground of its own.
  frame.style.colorScheme = 'light';
  return frame;
}

/** Says hello to a page, which hears everything else over the port. */
function portOf(frame: HTMLIFrameElement): MessagePort {
  const { port1, port2 } = new MessageChannel();
  frame.contentWindow?.postMessage(null, '*', [port2]);
  return port1;
}

/** Without `moveBefore`, a frame that gets another place in the document loads anew. */
const canMove = 'moveBefore' in Element.prototype;

/**
 * The next page is loaded while the reader looks at the note in the one that was ready, or as soon as that has left the screen.
 * Not before the note is there: the pages share a thread, and browsers lay out all of it anew when one comes beside it.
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
  /** The whole page as one text: it runs apart from the app, without an address or storage of its own. */
  html: string;
  title: string;
  id?: string | undefined;
  /** Called for each page that was loaded, and again should it load anew by itself or another one take its place. */
  onPort(port: MessagePort): void;
}

/**
 * A page within the app, in place of a phone's web view: the one that was loaded ahead, else a new one. When its process
 * ends another page takes its place; if that ends soon, too, this throws.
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
      // One that loads anew says so, and may take long. One whose process has ended can't say anything.
      port.addEventListener('message', ({ data }: MessageEvent<{ name?: string }>) => {
        if (data.name === 'gone') isWatched = false;
        if (data.name === 'setupDone' && !warm) warmUpIn(PAUSE_MS);
      });
      latest.current(port);
    };
    shown.onload = connect;
    const looking = setInterval(() => {
      // Another page would end as well while the user is elsewhere.
      if (!isWatched || document.hidden) return;
      missed = isAlive(shown) ? 0 : missed + 1;
      // What it says may still be on its way.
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
const fill: CSSProperties = { flex: 1, display: 'flex', width: '100%' };
