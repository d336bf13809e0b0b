import { Editor } from './core/editor';
import { pageFunctions } from './core/features';
import { askAgainForLetters, watchLetters } from './core/letters';
import { tellTouches } from './core/touches';
import type { Notify } from './features/head/Head';
import type { PageCommand, PageFunctions, PageMessage, PageNotificationName } from './protocol';

let port: MessagePort | undefined;

export let editor: Editor | undefined;

let functions: PageFunctions | undefined;

const post = (message: PageMessage) => port?.postMessage(message);

export const notify = ((name: PageNotificationName, info?: unknown) =>
  post({ name, info, ...editor?.arrivals.nameIn(name) } as PageMessage)) as Notify;

export const answer = ({ data }: MessageEvent<PageCommand>): void => editor?.arrivals.take(data, answerNow);

function answerNow({ counter, addition, fn, args }: PageCommand): void {
  let reply: { result?: unknown; error?: string };
  try {
    if (!functions || !Object.hasOwn(functions, fn)) throw new Error(`Unknown function ${fn}`);
    editor?.readSelection();
    const run = () => (functions![fn] as (...args: unknown[]) => unknown)(...args);
    reply = { result: addition === undefined ? run() : editor!.arrivals.bring(addition, run) };
  } catch (error) {
    console.error(fn, error);
    reply = { error: error instanceof Error ? error.message : String(error) };
  }
  if (counter !== undefined) post({ counter, ...reply });
}

window.addEventListener('message', (event) => {
  const given = event.ports[0];
  if (event.source !== window.parent || !given) return;
  port?.close();
  port = given;
  editor?.arrivals.forget();
  port.onmessage = answer;
  const isWarm = editor !== undefined;
  editor ??= new Editor(document.querySelector('main')!, notify);
  functions ??= pageFunctions(editor);
  askAgainForLetters(notify);
  notify(isWarm ? 'preloadedWebView' : 'ready');
});

tellTouches();
watchLetters(notify);
// On a busy device the browser may give up a typeface, though the page brings it along, and doesn't try again by itself.
document.fonts.addEventListener(
  'loadingerror',
  () => {
    const style = document.querySelector('style');
    style?.replaceWith(style.cloneNode(true));
  },
  { once: true },
);
window.addEventListener('pagehide', () => {
  editor?.arrivals.takeAll();
  editor?.flush();
  notify('gone');
});
