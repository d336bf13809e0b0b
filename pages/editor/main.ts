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

/** They change the text unasked. A keyboard would go on with a word that isn't there any more. */
const interrupting = new Set<string>(['execCommand', 'performPaste'] satisfies (keyof PageFunctions)[]);
const untilWordEnds: PageCommand[] = [];
function answerHeld(): void {
  if (editor?.isComposing) setTimeout(answerHeld, 20);
  else for (const command of untilWordEnds.splice(0)) answerNow(command);
}

export function answer({ data }: MessageEvent<PageCommand>): void {
  if (!interrupting.has(data.fn) || !(editor?.isComposing || untilWordEnds.length)) answerNow(data);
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
