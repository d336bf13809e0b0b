import { type RefObject, useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { focusFirst } from '../../kit';
import type { Editor } from '../screen/Editor';
import { inBars } from './keepsFocus';

/** The focus is in a bar or panel, or was there until a moment ago. A press never brings it there. */
let isReached = false;

export const isFocusInBars = (): boolean => document.activeElement?.closest(inBars) != null;

/** A panel that was opened with a key takes the focus. */
export const goOnWithKeys = (panel: View | null): void => {
  if (isReached) focusFirst(panel);
};

/**
 * Alt+F10 leads from the text into its bars, as in other editors, and Escape back.
 * Meanwhile the text counts as focused, or the bars would go away. Returns what belongs to the view around them.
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
      // The control has gone, as when its panel was closed.
      if (activeElement === body) editor.page?.send('focus', 'notebody');
      // The text tells itself when it has the focus again.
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
