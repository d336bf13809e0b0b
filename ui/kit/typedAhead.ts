/**
 * Keeps what people type until something can take it: the field that gets the focus next, or the note that is gone on with. What
 * becomes of each key is worked out in `typedAheadStates.ts`.
 */
import { isSoftKeyboardUp } from './keyboard';
import { after, idle, lettersOf, type Outcome, type Piece, type Place, type Step } from './typedAheadStates';

/** Takes what was typed before it had the focus. */
interface TypingTarget {
  write(text: string): void;
  press(shortcut: KeyboardEventInit): void;
  paste(files: readonly File[]): void;
}
export interface Typed {
  letters: string;
  files: readonly File[];
}

let ahead = idle;
let page: TypingTarget | undefined;
let claim: { own: Typed; tell: (letters: string) => void } | undefined;
/** Hears the letters until something takes them, and then that there are none. */
let keeper: ((letters: string) => void) | undefined;
let isShortcut: ((event: KeyboardEvent) => boolean) | undefined;

// Who presses the button of a new note again, or holds its key, begins no line.
const claimedOf = (letters: string) => letters.trimStart();

function give(to: TypingTarget, pieces: readonly Piece[]): void {
  let letters = '';
  const write = () => {
    if (letters) to.write(letters);
    letters = '';
  };
  for (const one of pieces)
    if (typeof one === 'string') letters += one;
    else {
      write();
      if (one instanceof File) to.paste([one]);
      else to.press(one);
    }
  write();
}
function take(step: Step): Outcome {
  const outcome = after(ahead, step, performance.now());
  ahead = outcome.ahead;
  const { toPage, toClaim } = outcome;
  if (toPage && page) give(page, toPage);
  if (toClaim && claim) {
    const files = toClaim.filter((one) => one instanceof File);
    Object.assign(claim.own, { letters: lettersOf(toClaim), files } satisfies Typed);
    claim = undefined;
  }
  if (ahead.state === 'idle' || ahead.state === 'waiting') endKeeping();
  return outcome;
}
const tellClaim = () => (claim?.tell ?? keeper)?.(claimedOf(lettersOf(ahead.typed)));
function endKeeping(): void {
  keeper?.('');
  keeper = undefined;
}

/**
 * Call it once something is asked for that takes text: the next letters aren't meant for what has the focus. `keep` hears
 * them each time that there are others, until something takes them: then there are none.
 */
export function expectTyping(keep?: (letters: string) => void): void {
  // A soft keyboard would go along with the caret, and browsers don't always bring it back by themselves.
  if (!isInFrame() || !isSoftKeyboardUp()) (document.activeElement as HTMLElement | null)?.blur();
  take({ step: 'expect' });
  endKeeping();
  keeper = keep;
}
/**
 * What waits, and all that nothing else takes from now on, belongs to the caller until they fetch it with the returned
 * function, or something else is expected. `listener` hears the letters each time that there are others.
 */
export function claimTyping(listener: (letters: string) => void = () => {}): () => Typed {
  const own: Typed = { letters: '', files: [] };
  take({ step: 'claim' });
  claim = { own, tell: listener };
  if (ahead.typed.length) tellClaim();
  // Only now that somebody else keeps them.
  endKeeping();
  return () => {
    if (claim?.own === own) take({ step: 'fetch' });
    const { letters, files } = own;
    Object.assign(own, { letters: '', files: [] } satisfies Typed);
    return { letters: claimedOf(letters), files };
  };
}
/** For a page in a frame that is being given the focus: only once it has that, keys go there. */
export function giveTyping(to: TypingTarget): void {
  page = to;
  take({ step: 'offerPage' });
  enterPage();
}
/** As long as a text is written, its shortcuts wait as letters do. Returns how to end that. */
export function keepShortcuts(areThese: NonNullable<typeof isShortcut>): () => void {
  isShortcut = areThese;
  return () => {
    if (isShortcut === areThese) isShortcut = undefined;
  };
}

/** What leaves the screen may still have the focus. */
const isThere = (element: Element, kind: string): boolean =>
  element.matches(kind) && !element.closest('[inert], [data-left]');
const field = 'input:not([type=checkbox], [readonly]), textarea:not([readonly]), select, [contenteditable]';
const button = 'button, a, [tabindex="0"], input[type=checkbox]';
const isInFrame = () => document.activeElement?.tagName === 'IFRAME';
function enterPage(): void {
  if (isInFrame()) take({ step: 'enterPage' });
}
/** The keys of the passcode belong to the lock alone. */
const isLocked = () => document.querySelector('dialog:modal') !== null;
function placeOf({ target, defaultPrevented }: Event): Place {
  // Some keys are handed on to the window itself.
  const focused = target instanceof Element ? target : document.body;
  return {
    focused,
    kind: isThere(focused, field) ? 'field' : isThere(focused, button) ? 'button' : 'other',
    isOnTop: focused.closest('[aria-modal=true], [role=tooltip]') !== null,
    isAnswered: defaultPrevented,
  };
}

function keep(event: KeyboardEvent): void {
  const { key, code, keyCode, ctrlKey, shiftKey, altKey, metaKey } = event;
  const isEarly = event.eventPhase === Event.CAPTURING_PHASE;
  if ((isEarly && key !== ' ' && key !== 'Enter') || isLocked()) return;
  // On a Mac, Alt types signs such as @.
  const isAltCommand = altKey && !/^(Mac|iP)/.test(navigator.platform);
  const { isKept } = take({
    ...placeOf(event),
    step: 'key',
    // As much as another page needs to answer it.
    key: { key, code, keyCode, ctrlKey, shiftKey, altKey, metaKey },
    isEarly,
    isShortcut: isShortcut?.(event) === true,
    isCommand: (ctrlKey || isAltCommand || metaKey) && !event.getModifierState('AltGraph'),
  });
  if (isKept) {
    event.preventDefault();
    event.stopPropagation();
    tellClaim();
  }
  // The browser had sent it here before the frame got the focus.
  if (ahead.typed.length) enterPage();
}

/** Of what was pasted, the words wait; beside them, other programs add a picture of them. */
function keepPasted(event: ClipboardEvent): void {
  const text = event.clipboardData?.getData('text/plain');
  // Copied lines and cells end with a line end, which isn't an Enter that somebody has pressed.
  const pasted = text
    ? text.replaceAll('\r\n', '\n').replace(/\n+$/, '')
    : (event.clipboardData?.files ?? []);
  if (!pasted.length || isLocked()) return;
  if (!take({ ...placeOf(event), step: 'paste', pasted }).isKept) return;
  event.preventDefault();
  tellClaim();
  enterPage();
}

function fieldAfter(taker: Element): HTMLElement | undefined {
  const all = [...document.querySelectorAll<HTMLElement>(field)];
  return all
    .slice(all.indexOf(taker as HTMLElement) + 1)
    .find((next) => isThere(next, ':enabled') && next.checkVisibility());
}
function send(taker: Element): void {
  const enter = { key: 'Enter', code: 'Enter', keyCode: 13, bubbles: true, cancelable: true };
  if (document.activeElement === taker) taker.dispatchEvent(new KeyboardEvent('keydown', enter));
}
function fill({ target }: FocusEvent): void {
  take({ step: 'focus' });
  const taker = target as Element;
  if (!isThere(taker, field)) return;
  // What draws the field is through by then, and no key can come in between.
  queueMicrotask(() => {
    if (document.activeElement !== taker) return;
    const { toField } = take({ step: 'fill', isOneLine: taker instanceof HTMLInputElement });
    if (!toField) return;
    // As if typed: the field's own rules hold, and it can be undone.
    if (toField.letters) document.execCommand('insertText', false, toField.letters);
    // Once whoever draws the field knows the letters, as after a key of its own.
    if (toField.isSent) setTimeout(() => send(taker));
    if (!toField.hasNext) return;
    const next = fieldAfter(taker);
    next?.focus();
    // Without another field, what follows is for nobody.
    if (!next || document.activeElement !== next) take({ step: 'drop' });
  });
}

if (globalThis.window) {
  const press = () => void take({ step: 'press' });
  for (const name of ['pointerdown', 'touchstart', 'click']) addEventListener(name, press, true);
  addEventListener('keydown', keep, true);
  addEventListener('keydown', keep);
  addEventListener('paste', keepPasted);
  addEventListener('focusin', fill);
  addEventListener('blur', () => take({ step: 'enterPage' }));
}
