/**
 * People type on while what they have pressed still opens or closes, which takes a busy phone a second. This says what becomes
 * of their keys, as a value and the steps that change it, without a page; `typedAhead.ts` listens and does it.
 */
const LONGEST_WAIT_MS = 10_000;
/** For what is known to come: on a cheap phone, or a slow network, the first note takes longer than that. */
const LONGEST_WAIT_FOR_EXPECTED_MS = 60_000;

/** A letter, or a shortcut or pasted picture between them. */
export type Piece = string | KeyboardEventInit | File;

type State =
  /** Nothing is on its way: keys mean what they always do. */
  | 'idle'
  /** Something was pressed that may open a field. Another press has another outcome, and drops what was typed. */
  | 'waiting'
  /** Something that takes text is known to come, whatever is pressed meanwhile. */
  | 'expected'
  /** Everything is for whoever has claimed it, until they fetch it. */
  | 'claimed';
export interface Ahead {
  readonly state: State;
  /** Then it is idle. */
  readonly until: number;
  readonly typed: readonly Piece[];
  /** A page in a frame is being given the focus, and gets what waits once it has that. */
  readonly hasPage: boolean;
  /** Had the focus in a menu or dialog when Escape closed that, which may not show yet. */
  readonly left: unknown;
}
const nothing = { state: 'idle', until: Number.NEGATIVE_INFINITY, typed: [] } as const;
export const idle: Ahead = { ...nothing, hasPage: false, left: undefined };

/** Where a key arrives. */
export interface Place {
  focused: unknown;
  kind: 'field' | 'button' | 'other';
  /** In a menu, dialog or hint. */
  isOnTop: boolean;
  /** Something has answered it. */
  isAnswered: boolean;
}
interface Key extends Place {
  key: KeyboardEventInit & { key: string };
  /** It hasn't reached what has the focus yet. */
  isEarly: boolean;
  /** It is a shortcut of the text that is written. */
  isShortcut: boolean;
  /** It types no sign. */
  isCommand: boolean;
}
export type Step =
  | { step: 'press' | 'expect' | 'claim' | 'fetch' }
  /** A page in a frame is about to get the focus, and then has it. */
  | { step: 'offerPage' | 'enterPage' }
  /** Something else has the focus. If it is a field, what was typed is filled in; what no field takes is dropped. */
  | { step: 'focus' | 'drop' }
  | { step: 'fill'; isOneLine: boolean }
  | ({ step: 'key' } & Key)
  | ({ step: 'paste'; pasted: Iterable<Piece> } & Place);

export interface Outcome {
  ahead: Ahead;
  /** The browser is to do nothing with the key. */
  isKept?: boolean;
  toPage?: readonly Piece[];
  toClaim?: readonly Piece[];
  toField?: {
    letters: string;
    /** Enter was pressed behind them. */
    isSent: boolean;
    /** Tab was: what follows is for the next field. */
    hasNext: boolean;
  };
}

export const lettersOf = (pieces: readonly Piece[]): string =>
  pieces.filter((one) => typeof one === 'string').join('');
const isTab = (one: Piece) => typeof one !== 'string' && 'key' in one && one.key === 'Tab';
const isMoreThanSpaces = (typed: readonly Piece[]) => typed.some((one) => one !== ' ');

function startOfWord(typed: readonly Piece[], end: number): number {
  const isLetter = (one: Piece | undefined) => typeof one === 'string' && /\S/.test(one);
  const letter = typed.findLastIndex((one, i) => i <= end && isLetter(one));
  return typed.findLastIndex((one, i) => i < letter && !isLetter(one)) + 1;
}
/** What waits after a key, or nothing if that is none to keep. */
function edit(typed: readonly Piece[], { key, isShortcut, isCommand }: Key): readonly Piece[] | undefined {
  const { key: name } = key;
  if (name === 'Backspace' && !key.metaKey) {
    if (typed.at(-1) instanceof File) return typed.slice(0, -1);
    const last = typed.findLastIndex((one) => typeof one === 'string');
    const from = key.ctrlKey || key.altKey ? startOfWord(typed, last) : last;
    if (last >= 0) return typed.toSpliced(from, last + 1 - from);
  }
  if (isShortcut) return [...typed, key];
  if (isCommand) return undefined;
  if (name === 'Enter') return [...typed, '\n'];
  // Some keys of other alphabets write two signs. What names a key is ASCII.
  return [...name].length === 1 || /^\P{ASCII}+$/u.test(name) ? [...typed, name] : undefined;
}

function press(ahead: Ahead, now: number): Outcome {
  const { state, typed, hasPage } = ahead;
  const rest = { hasPage: false, left: undefined };
  if (state === 'claimed' || (state === 'expected' && !hasPage)) return { ahead: { ...ahead, ...rest } };
  const next: Ahead = { ...rest, state: 'waiting', until: now + LONGEST_WAIT_MS, typed: [] };
  return { ahead: next, ...(hasPage && { toPage: typed }) };
}

/** Something answers it, or nothing is on its way. */
const isTaken = ({ state }: Ahead, { isAnswered, kind, isOnTop }: Place): boolean =>
  isAnswered || state === 'idle' || kind === 'field' || (state === 'claimed' && isOnTop);

function pressKey(ahead: Ahead, pressed: Key, now: number): Outcome {
  const { state, typed } = ahead;
  const { focused, kind, isAnswered } = pressed;
  const { key: name } = pressed.key;
  const isSure = state === 'expected' || state === 'claimed';
  const isPressKey = name === ' ' || name === 'Enter';
  // What was pressed may still have the focus: to it, only the first key can mean anything.
  const isForPressed = isPressKey && !isSure && (focused === ahead.left || isMoreThanSpaces(typed));
  if (pressed.isEarly && !isForPressed) return { ahead };
  // What follows is for the next field of those that are on their way.
  if (name === 'Tab' && state === 'expected' && typed.length > 0 && kind !== 'field')
    return { ahead: { ...ahead, typed: [...typed, pressed.key] }, isKept: true };

  // Arrows that lead to another control are a choice, too.
  const isStep = name === 'Tab' || (isAnswered && name.startsWith('Arrow'));
  const isSent = name === 'Enter' && isAnswered && kind === 'field';
  if (isStep || isSent || name === 'Escape') {
    const outcome = press(ahead, now);
    // It has led there already, and nothing else is on its way: the next Enter presses that control.
    if (isStep && outcome.ahead.state === 'waiting') return { ...outcome, ahead: idle };
    const hasClosed = name === 'Escape' && isAnswered && pressed.isOnTop;
    return hasClosed ? { ...outcome, ahead: { ...outcome.ahead, left: focused } } : outcome;
  }
  // What has the focus in spite of what is expected has taken it since.
  if (isTaken(ahead, pressed) || (isPressKey && !isForPressed && kind === 'button')) return { ahead };
  const next = edit(typed, pressed);
  if (!next) return { ahead };
  // Whoever goes on typing still waits for it.
  const goesOn = next.length > 1 && !isForPressed;
  const until = goesOn ? Math.max(ahead.until, now + LONGEST_WAIT_MS) : ahead.until;
  // A first space may as well be there to scroll.
  return {
    ahead: { ...ahead, typed: next, until },
    isKept: isForPressed || isSure || isMoreThanSpaces(next),
  };
}

/** Something that takes text has come. */
function take(ahead: Ahead, typed: readonly Piece[] = []): Ahead {
  return { ...ahead, state: ahead.state === 'idle' ? 'idle' : 'waiting', typed };
}
function fill(ahead: Ahead, isOneLine: boolean): Outcome {
  const { typed } = ahead;
  if (ahead.state === 'claimed') return { ahead };
  const tab = typed.findIndex(isTab);
  const hasNext = tab >= 0;
  const letters = lettersOf(hasNext ? typed.slice(0, tab) : typed);
  return {
    ahead: take(ahead, hasNext ? typed.slice(tab + 1) : []),
    toField: {
      letters: isOneLine ? letters.replaceAll('\n', '') : letters,
      isSent: isOneLine && !hasNext && /^[^\n]*\S\n$/.test(letters),
      hasNext,
    },
  };
}

/** What there is after a step, and what to do. */
export function after(last: Ahead, step: Step, now: number): Outcome {
  const ahead: Ahead = now > last.until ? { ...last, ...nothing } : last;
  const { state, typed, hasPage } = ahead;
  const isClaimed = state === 'claimed';
  // A claim that ends keeps what there is.
  const ended = isClaimed ? { toClaim: typed } : {};
  const rest = isClaimed ? [] : typed;
  switch (step.step) {
    case 'press':
      return press(ahead, now);
    case 'key':
      return pressKey(ahead, step, now);
    case 'paste':
      if (isTaken(ahead, step)) return { ahead };
      return { ahead: { ...ahead, typed: [...typed, ...step.pasted] }, isKept: true };
    case 'expect': {
      const until = now + LONGEST_WAIT_FOR_EXPECTED_MS;
      return { ahead: { ...ahead, state: 'expected', until, typed: rest, hasPage: false }, ...ended };
    }
    case 'claim':
      return {
        ahead: { ...ahead, state: 'claimed', until: Number.POSITIVE_INFINITY, typed: rest },
        ...ended,
      };
    case 'fetch':
      return { ahead: { ...ahead, state: 'waiting', until: now + LONGEST_WAIT_MS, typed: [] }, ...ended };
    case 'offerPage':
      return { ahead: { ...ahead, hasPage: true } };
    case 'enterPage':
      return hasPage && !isClaimed ? { ahead: take(ahead), toPage: typed } : { ahead };
    case 'focus':
      return { ahead: { ...ahead, left: undefined } };
    case 'drop':
      return { ahead: take(ahead) };
    case 'fill':
      return fill(ahead, step.isOneLine);
  }
}
