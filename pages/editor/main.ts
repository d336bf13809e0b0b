import { Editor } from './core/editor';
import { pageFunctions } from './core/features';
import { askAgainForLetters, watchLetters } from './core/letters';
import { tellTouches } from './core/touches';
import type { Notify } from './features/head/Head';
import type { PageCommand, PageFunctions, PageMessage } from './protocol';

let port: MessagePort | undefined;

export let editor: Editor | undefined;

let functions: PageFunctions | undefined;

const post = (message: PageMessage) => port?.postMessage(message);

export const notify = ((name: string, info?: unknown) => post({ name, info } as PageMessage)) as Notify;

const untilWordEnds: PageCommand[] = [];
/**
 * What comes late to a place where the user has begun a word since would break it: the keyboard would go on with letters
 * that aren't there any more. Nothing else waits, for on phones each word stays open until the next one begins.
 */
function breaksWord(command: PageCommand): boolean {
  const { fn, args } = command as PageCommand<'performPaste'> | PageCommand<'execCommand'>;
  const bookmark = fn === 'performPaste' ? args[2] : fn === 'execCommand' ? args[1][0]?.bookmark : undefined;
  return bookmark !== undefined && editor?.isWordBegunSince(bookmark) === true;
}
function answerHeld(isLeft = false): void {
  while (untilWordEnds[0] && (isLeft || !breaksWord(untilWordEnds[0]))) answerNow(untilWordEnds.shift()!);
  if (untilWordEnds.length) setTimeout(answerHeld, 20);
}

export function answer({ data }: MessageEvent<PageCommand>): void {
  if (data.fn === 'cleanup') answerHeld(true);
  const isNext = untilWordEnds.length > 0 && (data.fn === 'performPaste' || data.fn === 'execCommand');
  if (!isNext && !breaksWord(data)) answerNow(data);
  else if (untilWordEnds.push(data) === 1) answerHeld();
}

function answerNow({ counter, fn, args }: PageCommand): void {
  let reply: { result?: unknown; error?: string };
  try {
    if (!functions || !Object.hasOwn(functions, fn)) throw new Error(`Unknown function ${fn}`);
    editor?.readSelection();
    reply = { result: (functions[fn] as (...args: unknown[]) => unknown)(...args) };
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
  untilWordEnds.length = 0;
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
  editor?.flush();
  notify('gone');
});
