import { useEffect, useRef } from 'react';
import { leaveTyping, useLatest } from '../../kit';

const over = '[aria-modal=true], [role=tooltip]';
let typed = '';
let isListening = false;
const take = (event: KeyboardEvent) => {
  const { key, target } = event;
  const isCommand = (event.ctrlKey || event.altKey) && !event.getModifierState('AltGraph');
  // A control that has the focus gets its keys, and what lies over the note those that mean nothing to it.
  const isTaken = (target as HTMLElement).tabIndex >= 0 || (target as Element).closest(over);
  if (isTaken || event.metaKey || isCommand) return;
  if (key === 'Backspace') typed = typed.slice(0, -1);
  else if (key === 'Enter') typed += '\n';
  else if ([...key].length === 1) typed += key;
  else return;
  // Who presses the new note's button again, or holds its key, begins no line.
  typed = typed.trimStart();
  event.preventDefault();
};
const listen = () => {
  leaveTyping();
  if (isListening) return;
  isListening = true;
  typed = '';
  document.addEventListener('keydown', take);
};
const stopListening = (): string => {
  document.removeEventListener('keydown', take);
  isListening = false;
  const text = typed;
  typed = '';
  return text;
};
/** For a note that is left before its page could take what was typed. */
export const takeEarlyText = (): string => (isListening ? stopListening() : '');

/** No editor comes later than this. */
const longestWaitMs = 5000;
let waiting: ReturnType<typeof setTimeout> | undefined;

/** Call it when a new note is asked for: what is typed from now on belongs into it, not to the button that was pressed. */
export function expectEarlyText(): void {
  (document.activeElement as HTMLElement | null)?.blur();
  listen();
  clearTimeout(waiting);
  waiting = setTimeout(stopListening, longestWaitMs);
}

/**
 * People write as soon as a new note opens, but its page needs a moment until it can take a key. What they type meanwhile
 * is handed over once the caret is there; by then the page may have taken further letters.
 */
export function useEarlyText(isNew: boolean, hasCaret: boolean, handOver: (text: string) => void): void {
  const latest = useLatest(handOver);
  const isOver = useRef(!isNew);
  useEffect(() => {
    if (isOver.current) return;
    clearTimeout(waiting);
    listen();
    return () => {
      if (!isOver.current) stopListening();
    };
  }, []);
  useEffect(() => {
    if (isOver.current || !hasCaret) return;
    isOver.current = true;
    const text = stopListening();
    if (text) latest.current(text);
  }, [hasCaret, latest]);
}
