import { isSoftKeyboardUp } from './keyboard';

/**
 * People type on while what they have pressed still opens or closes, which takes a busy phone a second. Until something can
 * take their letters, these wait here: for the field that gets the focus next, or for the note that is gone on with. Another
 * press has another outcome and ends the wait, unless something that takes text is known to be on its way.
 */
const LONGEST_WAIT_MS = 10_000;
/** For what is known to come: on a cheap phone, or a slow network, the first note takes longer than that. */
const LONGEST_WAIT_FOR_EXPECTED_MS = 60_000;

/** Takes what was typed before it had the focus. */
interface TypingTarget {
  write(text: string): void;
  press(shortcut: KeyboardEventInit): void;
  paste(files: readonly File[]): void;
}

/** Each letter, and each shortcut and pasted picture between them. */
let typed: (string | KeyboardEventInit | File)[] = [];
let waitsUntil = Number.NEGATIVE_INFINITY;
/** Something that takes text comes, whatever is pressed meanwhile. */
let isExpected = false;
export interface Typed {
  letters: string;
  files: readonly File[];
}
/** Everything is for whoever has made it. */
let claim: Typed | undefined;
/** Hears the letters that wait for the claim whenever they have changed. */
let tellClaimed: (letters: string) => void = () => {};
let target: TypingTarget | undefined;
let isShortcut: ((event: KeyboardEvent) => boolean) | undefined;

const isOver = () => performance.now() > waitsUntil;
function startWait(longest = LONGEST_WAIT_MS): void {
  waitsUntil = performance.now() + longest;
}
function takeAll(): typeof typed {
  const all = isOver() ? [] : typed;
  typed = [];
  isExpected = false;
  return all;
}
const lettersOf = (all: typeof typed): string => all.filter((one) => typeof one === 'string').join('');
const isTab = (one: (typeof typed)[number]) => typeof one !== 'string' && 'key' in one && one.key === 'Tab';

function handOver(): void {
  if (!target || claim) return;
  let letters = '';
  const write = () => {
    if (letters) target?.write(letters);
    letters = '';
  };
  for (const one of takeAll())
    if (typeof one === 'string') letters += one;
    else {
      write();
      if (one instanceof File) target.paste([one]);
      else target.press(one);
    }
  write();
}
function begin(): void {
  handOver();
  target = undefined;
  left = undefined;
  if (claim || (isExpected && !isOver())) return;
  takeAll();
  startWait();
}

function endClaim(): void {
  if (claim) {
    const all = takeAll();
    claim.letters = lettersOf(all);
    claim.files = all.filter((one) => one instanceof File);
  }
  claim = undefined;
}
/** Call it once something is asked for that takes text: the next letters aren't meant for what has the focus. */
export function expectTyping(): void {
  // A soft keyboard would go along with the caret, and browsers don't always bring it back by themselves.
  if (!isInFrame() || !isSoftKeyboardUp()) (document.activeElement as HTMLElement | null)?.blur();
  endClaim();
  target = undefined;
  isExpected = true;
  startWait(LONGEST_WAIT_FOR_EXPECTED_MS);
}
// Who presses the button of a new note again, or holds its key, begins no line.
const claimedOf = (letters: string) => letters.trimStart();
function lettersChanged(): void {
  if (claim) tellClaimed(claimedOf(lettersOf(typed)));
}
/**
 * What waits, and all that nothing else takes from now on, belongs to the caller until they fetch it with the returned
 * function, or something else is expected. `listener` hears the letters each time that there are others.
 */
export function claimTyping(listener: typeof tellClaimed = () => {}): () => Typed {
  endClaim();
  if (isOver()) typed = [];
  const own: Typed = { letters: '', files: [] };
  claim = own;
  tellClaimed = listener;
  waitsUntil = Number.POSITIVE_INFINITY;
  if (typed.length) lettersChanged();
  return () => {
    if (claim === own) {
      endClaim();
      startWait();
    }
    const { letters, files } = own;
    Object.assign(own, { letters: '', files: [] } satisfies Typed);
    return { letters: claimedOf(letters), files };
  };
}
/** For a page in a frame that is being given the focus: only once it has that, keys go there. */
export function giveTyping(to: TypingTarget): void {
  target = to;
  if (isInFrame()) handOver();
}
/** As long as a text is written, its shortcuts wait as letters do. Returns how to end that. */
export function keepShortcuts(areThese: NonNullable<typeof isShortcut>): () => void {
  isShortcut = areThese;
  return () => {
    if (isShortcut === areThese) isShortcut = undefined;
  };
}

/** Had the focus in a menu or dialog when Escape closed that, which may not show yet. */
let left: Element | undefined;

/** What leaves the screen may still have the focus. */
const isThere = (element: Element, kind: string): boolean =>
  element.matches(kind) && !element.closest('[inert], [data-left]');
const field = 'input:not([type=checkbox], [readonly]), textarea:not([readonly]), select, [contenteditable]';
const button = 'button, a, [tabindex="0"], input[type=checkbox]';
const over = '[aria-modal=true], [role=tooltip]';
/** As much as another page needs to answer the key. */
function copyOf({
  key,
  code,
  keyCode,
  ctrlKey,
  shiftKey,
  altKey,
  metaKey,
}: KeyboardEvent): KeyboardEventInit {
  return { key, code, keyCode, ctrlKey, shiftKey, altKey, metaKey };
}
const isInFrame = () => document.activeElement?.tagName === 'IFRAME';
/** The keys of the passcode belong to the lock alone. */
const isLocked = () => document.querySelector('dialog:modal') !== null;
/** Something answers it, or nothing is on its way. */
const isTaken = (event: Event, focused: Element): boolean =>
  event.defaultPrevented ||
  isOver() ||
  isThere(focused, field) ||
  (claim !== undefined && focused.closest(over) !== null);

function startOfWord(end: number): number {
  const isLetter = (one: (typeof typed)[number] | undefined) => typeof one === 'string' && /\S/.test(one);
  const letter = typed.findLastIndex((one, i) => i <= end && isLetter(one));
  return typed.findLastIndex((one, i) => i < letter && !isLetter(one)) + 1;
}

function keep(event: KeyboardEvent): void {
  const { key, eventPhase } = event;
  // Some keys are handed on to the window itself.
  const focused = event.target instanceof Element ? event.target : document.body;
  const isPressKey = key === ' ' || key === 'Enter';
  // What was pressed may still have the focus: to it, only the first key can mean anything.
  const isOfNoUse = focused === left || typed.some((one) => one !== ' ');
  const isForPressed = isPressKey && !isExpected && !claim && isOfNoUse;
  if ((eventPhase === Event.CAPTURING_PHASE && !isForPressed) || isLocked()) return;
  const isInField = isThere(focused, field);
  // Arrows that lead to another control are a choice, too.
  const isStep = key === 'Tab' || (event.defaultPrevented && key.startsWith('Arrow'));
  const isSent = key === 'Enter' && event.defaultPrevented && isInField;
  // What follows is for the next field of those that are on their way.
  if (key === 'Tab' && isExpected && !claim && !isOver() && typed.length > 0 && !isInField) {
    typed.push(copyOf(event));
    return event.preventDefault();
  }
  if (isStep || isSent || key === 'Escape') {
    begin();
    if (key === 'Escape' && event.defaultPrevented && focused.closest(over)) left = focused;
    // It has led there already, and nothing else is on its way: the next Enter presses that control.
    if (isStep && !claim && !isExpected) waitsUntil = Number.NEGATIVE_INFINITY;
    return;
  }
  if (isTaken(event, focused)) return;
  // What has the focus in spite of what is expected has taken it since.
  if (isPressKey && !isForPressed && isThere(focused, button)) return;
  // On a Mac, Alt types signs such as @.
  const isAltCommand = event.altKey && !/^(Mac|iP)/.test(navigator.platform);
  const isCommand = (event.ctrlKey || isAltCommand || event.metaKey) && !event.getModifierState('AltGraph');
  const last = typed.findLastIndex((one) => typeof one === 'string');
  if (key === 'Backspace' && !event.metaKey && typed.at(-1) instanceof File) typed.pop();
  else if (key === 'Backspace' && !event.metaKey && last >= 0) {
    const from = event.ctrlKey || event.altKey ? startOfWord(last) : last;
    typed.splice(from, last + 1 - from);
  } else if (isShortcut?.(event)) typed.push(copyOf(event));
  else if (isCommand) return;
  else if (key === 'Enter') typed.push('\n');
  // Some keys of other alphabets write two signs. What names a key is ASCII.
  else if ([...key].length === 1 || /^\P{ASCII}+$/u.test(key)) typed.push(key);
  else return;
  lettersChanged();
  // Whoever goes on typing still waits for it.
  if (typed.length > 1 && !isForPressed)
    waitsUntil = Math.max(waitsUntil, performance.now() + LONGEST_WAIT_MS);
  // A first space may as well be there to scroll.
  if (isForPressed || isExpected || claim || typed.some((one) => one !== ' ')) event.preventDefault();
  event.stopPropagation();
  // The browser had sent it here before the frame got the focus.
  if (isInFrame()) handOver();
}

/** Of what was pasted, the words wait; beside them, other programs add a picture of them. */
function keepPasted(event: ClipboardEvent): void {
  const text = event.clipboardData?.getData('text/plain');
  // Copied lines and cells end with a line end, which isn't an Enter that somebody has pressed.
  const pasted = text
    ? text.replaceAll('\r\n', '\n').replace(/\n+$/, '')
    : (event.clipboardData?.files ?? []);
  if (!pasted.length || isLocked() || isTaken(event, event.target as Element)) return;
  typed = [...typed, ...pasted];
  lettersChanged();
  event.preventDefault();
  if (isInFrame()) handOver();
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
  left = undefined;
  const taker = target as Element;
  if (claim || !isThere(taker, field)) return;
  // What draws the field is through by then, and no key can come in between.
  queueMicrotask(() => {
    if (document.activeElement !== taker) return;
    const all = takeAll();
    const tab = all.findIndex(isTab);
    const text = lettersOf(tab < 0 ? all : all.slice(0, tab));
    // As if typed: the field's own rules hold, and it can be undone.
    if (text)
      document.execCommand(
        'insertText',
        false,
        taker instanceof HTMLInputElement ? text.replaceAll('\n', '') : text,
      );
    // Once whoever draws the field knows the letters, as after a key of its own.
    if (taker instanceof HTMLInputElement && tab < 0 && /^[^\n]*\S\n$/.test(text))
      setTimeout(() => send(taker));
    const next = tab < 0 ? undefined : fieldAfter(taker);
    next?.focus();
    if (next && document.activeElement === next) typed = all.slice(tab + 1);
  });
}

if (globalThis.window) {
  for (const press of ['pointerdown', 'touchstart', 'click']) addEventListener(press, begin, true);
  addEventListener('keydown', keep, true);
  addEventListener('keydown', keep);
  addEventListener('paste', keepPasted);
  addEventListener('focusin', fill);
  addEventListener('blur', handOver);
}
