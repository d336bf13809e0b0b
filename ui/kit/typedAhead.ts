/**
 * People type on while what they have pressed still opens or closes, which takes a busy phone a second. Until something can
 * take their letters, these wait here: for the field that gets the focus next, or for the note that is gone on with.
 */
const LONGEST_WAIT_MS = 10_000;

let typed = '';
let pressedAt = Number.NEGATIVE_INFINITY;
let writer: ((text: string) => void) | undefined;

/** What leaves the screen may still have the focus. */
const isThere = (element: Element, kind: string): boolean =>
  element.matches(kind) && !element.closest('[inert], [data-left]');
const field = 'input:not([type=checkbox]), textarea, select, [contenteditable]';
const button = 'button, a, [tabindex="0"]';

const isOver = () => performance.now() - pressedAt > LONGEST_WAIT_MS;
function handOver(): void {
  if (!typed || !writer || isOver()) return;
  writer(typed);
  typed = '';
}
/** Another press has another outcome. */
function begin(): void {
  handOver();
  typed = '';
  writer = undefined;
  pressedAt = performance.now();
}
/** What is typed from now on has a taker of its own, until something else is pressed. */
export function leaveTyping(): void {
  typed = '';
  pressedAt = Number.NEGATIVE_INFINITY;
}
const isInFrame = () => document.activeElement?.tagName === 'IFRAME';

/** For a page in a frame that is being given the focus: only once it has that, keys go there. */
export function writeAhead(write: (text: string) => void): void {
  writer = write;
  if (isInFrame()) handOver();
}

function keep(event: KeyboardEvent): void {
  const { key, target, eventPhase } = event;
  const isPressKey = key === ' ' || key === 'Enter';
  // What was pressed may still have the focus: to it, only the first key can mean anything.
  if (eventPhase === Event.CAPTURING_PHASE && !(typed && isPressKey)) return;
  // Arrows that lead to another control are a choice, too.
  const isStep = key.startsWith('Arrow') && event.defaultPrevented;
  if (key === 'Escape' || key === 'Tab' || isStep) return begin();
  const isCommand = (event.ctrlKey || event.altKey) && !event.getModifierState('AltGraph');
  if (event.defaultPrevented || event.metaKey || isCommand || isThere(target as Element, field)) return;
  if (isOver() || (isPressKey && !typed && isThere(target as Element, button))) return;
  if (key === 'Backspace') typed = typed.slice(0, -1);
  else if (key === 'Enter') typed += '\n';
  else if ([...key].length === 1) typed += key;
  else return;
  event.preventDefault();
  event.stopPropagation();
  // The browser had sent it here before the frame got the focus.
  if (isInFrame()) handOver();
}

function fill({ target }: FocusEvent): void {
  if (!typed || isOver() || !isThere(target as Element, field)) return;
  // What draws the field is through by then, and no key can come in between.
  queueMicrotask(() => {
    if (document.activeElement !== target) return;
    const text = target instanceof HTMLInputElement ? typed.replaceAll('\n', '') : typed;
    typed = '';
    // As if typed: the field's own rules hold, and it can be undone.
    document.execCommand('insertText', false, text);
  });
}

if (globalThis.window) {
  for (const press of ['pointerdown', 'touchstart', 'click']) addEventListener(press, begin, true);
  addEventListener('keydown', keep, true);
  addEventListener('keydown', keep);
  addEventListener('focusin', fill);
  addEventListener('blur', handOver);
}
