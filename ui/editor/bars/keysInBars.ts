import { type RefObject, useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { focusFirst } from '../../kit';
import type { Editor } from '../screen/Editor';
import { inBars } from './keepsFocus';

/** Whether the focus is in a bar or panel, or was there until a moment ago. It only gets there by keys. */
let isReached = false;

export const isFocusInBars = (): boolean => document.activeElement?.closest(inBars) != null;

/** A panel that was opened with a key takes the focus. */
export const goOnWithKeys = (panel: View | null): void => {
  if (isReached) focusFirst(panel);
};

/**
 * Alt+F10 moves the focus from the text to its bars, as in other editors, and Escape moves it back. Meanwhile the text
 * counts as focused, or the bars would vanish. Returns the properties for the view around them.
 */
export function useKeysInBars(editor: Editor): { ref: RefObject<View | null>; goBack(): void } {
  const ref = useRef<View>(null);
  const goBack = () => editor.page?.send('focus', 'notebody');
  useEffect(() => {
    editor.bars.takeFocus = () => focusFirst(ref.current);
    let timer: ReturnType<typeof setTimeout> | undefined;
    const settle = () => {
      isReached = isFocusInBars();
      if (isReached || !document.hasFocus() || !editor.state.isBodyFocused) return;
      const { activeElement, body } = document;
      // The control was removed, for example because its panel was closed.
      if (activeElement === body) editor.page?.send('focus', 'notebody');
      // The page itself reports when the text has the focus again.
      else if (activeElement?.tagName !== 'IFRAME') editor.leaveText();
    };
    const notice = ({ type, target }: FocusEvent) => {
      if (!(target as Element).closest?.(inBars)) return;
      if (type === 'focusin') isReached = true;
      clearTimeout(timer);
      timer = setTimeout(settle);
    };
    for (const type of ['focusin', 'focusout'] as const) document.addEventListener(type, notice);
    return () => {
      clearTimeout(timer);
      for (const type of ['focusin', 'focusout'] as const) document.removeEventListener(type, notice);
    };
  }, [editor]);
  return { ref, goBack };
}
