import { createEditor, pageFunctions } from './allFeatures';
import type { Notify } from './core/reports';
import { tellTouches } from './core/touches';
import { askAgainForLetters, loadBoldLetters, watchLetters } from './core/typefaces';
import type { Editor } from './editor';
import type {
  PageCommand,
  PageFunctions,
  PageMessage,
  PageNotification,
  PageNotificationName,
} from './protocol';
import { showBeginning } from './setUp';

let port: MessagePort | undefined;

export let editor: Editor | undefined;

let functions: PageFunctions | undefined;

const post = (message: PageMessage) => port?.postMessage(message);

/** What the app puts on the disk: of an addition all at once, for it ends with that. */
const reports: ReadonlySet<PageNotificationName> = new Set([
  'blocksChanged',
  'titleChanged',
  'additionsTaken',
]);
let reportsOfAddition: PageNotification[] | undefined;

export const notify = ((name: PageNotificationName, info?: unknown) => {
  const notification = { name, info } as PageNotification;
  if (reportsOfAddition && reports.has(name)) reportsOfAddition.push(notification);
  else post(notification);
}) as Notify;

/** Runs what brings the addition into the text. The app hears of that before the answer. */
function bring<T>(addition: string, run: () => T): T {
  if (!editor?.isEditable) throw new Error('The note can’t be changed');
  // What was written before doesn't contain it.
  editor.flush();
  const told: PageNotification[] = [];
  reportsOfAddition = told;
  try {
    const result = run();
    editor.flush();
    notify('additionsTaken', [addition]);
    return result;
  } finally {
    reportsOfAddition = undefined;
    post(told);
  }
}

const isSetup = (command: PageCommand): command is PageCommand<'setup'> => command.fn === 'setup';

/** A page that is out of sight isn't drawn. */
const LONGEST_DRAWING_MS = 1000;
/** What has come since the beginning of a long text was shown. */
let waiting: PageCommand[] | undefined;
function setWaiting(commands: PageCommand[] | undefined): void {
  waiting = commands;
  // Otherwise, selecting and copying all would copy only the beginning.
  document.body.inert = commands !== undefined;
}
// On a busy device, the rest of the text takes a while. Taps on the beginning are answered then.
window.addEventListener(
  'click',
  ({ clientX: x, clientY: y }) => waiting?.push({ fn: 'tap', args: [{ x, y }, true] }),
  { capture: true },
);

export function answer({ data }: MessageEvent<PageCommand>): void {
  if (waiting) waiting.push(data);
  else if (editor && isSetup(data) && showBeginning(editor, data.args[0])) {
    setWaiting([data]);
    notify('beginningShown');
    requestAnimationFrame(() => setTimeout(answerWaiting));
    setTimeout(answerWaiting, LONGEST_DRAWING_MS);
  } else editor?.arrivals.take(data, answerNow);
}
function answerWaiting(): void {
  const commands = waiting ?? [];
  setWaiting(undefined);
  for (const command of commands) editor?.arrivals.take(command, answerNow);
}

function answerNow({ counter, addition, at, fn, args }: PageCommand): void {
  let reply: { result?: unknown; error?: string };
  try {
    if (!functions || !Object.hasOwn(functions, fn)) throw new Error(`Unknown function ${fn}`);
    editor?.readSelection();
    if (at !== undefined && !editor?.comeBackTo(at)) throw new Error('The text is gone');
    const run = () => (functions![fn] as (...args: unknown[]) => unknown)(...args);
    reply = { result: addition === undefined ? run() : bring(addition, run) };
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
  setWaiting(undefined);
  editor?.arrivals.forget();
  port.onmessage = answer;
  const isWarm = editor !== undefined;
  editor ??= createEditor(document.querySelector('main')!, notify);
  functions ??= pageFunctions(editor);
  askAgainForLetters(notify);
  notify(isWarm ? 'preloadedWebView' : 'ready');
});

document.addEventListener('scroll', () => document.body.classList.toggle('scrolled', scrollY > 0));
tellTouches();
loadBoldLetters();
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
