import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { View } from 'react-native';
import { PageFrame } from '../../../host/web/PageFrame';
import type {
  ClippedFile,
  ClipperCommand,
  ClipperMessage,
  ClipSource,
} from '../../../pages/clipper/protocol';
import { escapeText } from '../../../qdml';
import type { AddedFile } from '../../data';
import { host, useLatest } from '../../kit';
import { type Download, webPageQuery } from './webFiles';

/** If a site takes longer, it won't answer any more. */
const LONGEST_CLIP_MS = 30_000;
/** Browsers allow six connections to the service, and one must stay free for notes that are opened or saved meanwhile. */
const MOST_DOWNLOADS = 2;

export interface ClipResult {
  /** Why there is no clip. */
  error?: string;
  noteContent: string;
  attachments: AddedFile[];
  attributes: { source?: string; sourceURL?: string; sourceApplication?: string };
}
export interface Clipper {
  startClip(): void;
}
interface Props {
  ref?: Ref<Clipper>;
  /** An address, or the markup itself. */
  src: string;
  type: 'url' | 'html';
  title: string;
  /** If set, the caller starts the clip. Otherwise it starts as soon as the page is loaded. */
  inhibitClipOnLoad?: boolean;
  clipSuccess(result: ClipResult): void;
  clipError(result: ClipResult): void;
  /** Fetches what the clip stores as a file. */
  cors: Download;
  updatePageTitle?(title: string): void;
  onShown?(): void;
  /** The name of the page for screen readers. Without it, the page is hidden. */
  name?: string;
}

async function sourceOf(src: string, type: Props['type'], title: string): Promise<ClipSource> {
  if (type === 'html') return { html: src, address: '', source: '', title };
  if (!/^https?:\/\//i.test(src)) throw new Error('Not a web address');
  const { address, type: mime, text: html } = await webPageQuery.execute({ address: src });
  // Plain text is shown completely, with its line breaks.
  if (/^text\/(?!html|xml)/i.test(mime ?? ''))
    return {
      html: escapeText(html).replace(/\r\n?|\n/g, '<br>'),
      address: '',
      source: src,
      title: title || src,
    };
  return { html, address, source: src, title: title || src };
}

/**
 * Shows the readable part of a foreign page, and converts it to the text and files of a note. No scripts of the page run.
 */
export function SnarferView({ ref, src, type, title, name, ...handlers }: Props) {
  const [html, setHtml] = useState<string>();
  const latest = useLatest(handlers);
  const port = useRef<MessagePort>(undefined);
  const files = useRef<AddedFile[]>([]).current;
  /** Pictures for which the page waits, and those that aren't requested yet. */
  const missing = useRef(new Set<string>()).current;
  const waiting = useRef<string[]>([]).current;
  const downloads = useRef(0);
  const state = useRef({ isWanted: !handlers.inhibitClipOnLoad, isShown: false, isDone: false }).current;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const send = (command: ClipperCommand) => port.current?.postMessage(command);

  const finish = useLatest((clip: { noteContent: string } | { error: string }) => {
    if (state.isDone) return;
    state.isDone = true;
    clearTimeout(timer.current);
    const attributes = type === 'url' ? { source: 'web.clip', sourceURL: src } : {};
    if ('error' in clip)
      latest.current.clipError({ error: clip.error, noteContent: '', attachments: [], attributes });
    else latest.current.clipSuccess({ ...clip, attachments: files, attributes });
  });
  const fail = (error: string) => finish.current({ error });
  const clip = () => {
    state.isWanted = true;
    timer.current ??= setTimeout(() => {
      if (!state.isShown) return fail('The page takes too long');
      // After this time, clip the text with the pictures that have arrived.
      waiting.length = 0;
      for (const url of missing) give(url, null);
    }, LONGEST_CLIP_MS);
    send({ name: 'clip' });
  };
  useImperativeHandle(ref, () => ({ startClip: clip }));
  useEffect(() => {
    import('virtual:clipper-page').then(
      (page) => setHtml(page.default),
      (error) => finish.current({ error: String(error) }),
    );
    state.isDone = false;
    return () => {
      // The screen has gone.
      state.isDone = true;
      waiting.length = 0;
      clearTimeout(timer.current);
      port.current?.close();
    };
  }, [finish, state, waiting]);

  const give = (url: string, file: ClippedFile | null) => {
    missing.delete(url);
    send({ name: 'file', url, file });
  };
  const fetchFile = async (url: string) => {
    const file = await latest.current.cors({ url });
    const data = file && (await host().files.getFile(file.path));
    // The page doesn't wait for this picture any more.
    if (!missing.has(url)) return;
    if (file) files.push(file);
    give(url, file && data && { hash: file.placeholder!, mime: file.mime, data });
  };
  const fetchNext = () => {
    const url = downloads.current < MOST_DOWNLOADS ? waiting.shift() : undefined;
    if (!url) return;
    downloads.current++;
    fetchFile(url)
      .catch(() => missing.has(url) && give(url, null))
      .finally(() => {
        downloads.current--;
        fetchNext();
      });
  };
  const hear = (message: ClipperMessage) => {
    if (message.name === 'title') latest.current.updatePageTitle?.(message.title);
    else if (message.name === 'wanted') {
      missing.add(message.url);
      waiting.push(message.url);
      fetchNext();
    } else if (message.name === 'shown') {
      state.isShown = true;
      latest.current.onShown?.();
    } else if (message.name === 'clipped') finish.current({ noteContent: message.noteContent });
    else fail(message.reason);
  };
  const begin = (opened: MessagePort) => {
    port.current = opened;
    opened.onmessage = ({ data }: MessageEvent<ClipperMessage>) => hear(data);
    sourceOf(src, type, title).then(
      (source) => {
        send({ name: 'show', source });
        if (state.isWanted) clip();
      },
      (error) => fail(String(error)),
    );
  };
  if (!html) return null;
  return (
    <View style={name ? { flex: 1 } : { height: 0 }}>
      <PageFrame html={html} {...(name && { title: name })} onPort={begin} />
    </View>
  );
}
