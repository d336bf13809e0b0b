import { useEffect, useRef } from 'react';
import { useLatest } from '../kit';

/**
 * People write as soon as a new note opens, but its page needs a moment until it can take a key. What they type meanwhile
 * is handed over once the caret is there; by then the page may have taken further letters.
 */
export function useEarlyText(isNew: boolean, hasCaret: boolean, handOver: (text: string) => void): void {
  const latest = useLatest(handOver);
  const typed = useRef('');
  const isOver = useRef(!isNew);
  useEffect(() => {
    if (isOver.current) return;
    if (hasCaret) {
      isOver.current = true;
      if (typed.current) latest.current(typed.current);
      return;
    }
    const take = (event: KeyboardEvent) => {
      const { key, target } = event;
      if (target !== document.body || event.ctrlKey || event.metaKey || event.altKey) return;
      if (key === 'Backspace') typed.current = typed.current.slice(0, -1);
      else if (key === 'Enter') typed.current += '\n';
      else if ([...key].length === 1) typed.current += key;
      else return;
      event.preventDefault();
    };
    document.addEventListener('keydown', take);
    return () => document.removeEventListener('keydown', take);
  }, [hasCaret, latest]);
}
