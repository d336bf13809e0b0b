import { createContext, type ReactNode, useContext, useMemo, useRef, useState } from 'react';
import type { StyleProp, Text, TextStyle } from 'react-native';
import { getLocale } from '../../i18n';
import { HalcyonText, looks, useFontScale } from '../../kit';
import { useTrackedTimeouts } from '../useTrackedTimeouts';

/** Labels that belong together have the same size: the smallest that any of them needs. */
export const SharedFontSizeContext = createContext({
  fontSize: looks.small.fontSize as number,
  updateFontSize(_size: number) {},
  minFontSize: 8,
  hideSmallText: false,
});

export function SharedFontSizeProvider({
  initialFontSize = 12,
  minFontSize = 8,
  hideSmallText = false,
  children,
}: {
  initialFontSize?: number;
  minFontSize?: number;
  hideSmallText?: boolean;
  children: ReactNode;
}) {
  const [fontSize, setFontSize] = useState(initialFontSize);
  const value = useMemo(
    () => ({
      fontSize,
      updateFontSize: (size: number) => setFontSize((old) => Math.min(old, size)),
      minFontSize,
      hideSmallText,
    }),
    [fontSize, minFontSize, hideSmallText],
  );
  return <SharedFontSizeContext.Provider value={value}>{children}</SharedFontSizeContext.Provider>;
}

/** These languages are written without blanks, so that lines may end anywhere. */
const breaksAnywhere: readonly string[] = ['ja', 'th', 'zh-Hans', 'zh-Hant'];

/** Whether a line ends within a word. */
function hasBrokenWord(element: Element): boolean {
  const text = element.firstChild;
  if (!text?.textContent) return false;
  return [...text.textContent.matchAll(/\S+/g)].some(({ index, 0: word }) => {
    const range = document.createRange();
    range.setStart(text, index);
    range.setEnd(text, index + word.length);
    return new Set(Array.from(range.getClientRects(), ({ top }) => Math.round(top))).size > 1;
  });
}

export function ShrinkableText({ children, style }: { children: string; style?: StyleProp<TextStyle> }) {
  const { fontSize, updateFontSize, minFontSize, hideSmallText } = useContext(SharedFontSizeContext);
  const { setTimeoutTracked, clearTimeoutTracked } = useTrackedTimeouts();
  const text = useRef<Text>(null);
  // The smallest readable size is a size on the screen, after the user's font size is applied.
  const smallest = minFontSize / Math.max(1, useFontScale());
  const size = Math.max(fontSize, smallest);
  const fit = () => {
    if (breaksAnywhere.includes(getLocale())) return;
    if (hasBrokenWord(text.current as unknown as Element))
      setTimeoutTracked(() => updateFontSize(size - 2), 5, 'shrinkFont');
    else clearTimeoutTracked('shrinkFont');
  };
  if (hideSmallText && fontSize < smallest) return null;
  return (
    <HalcyonText ref={text} style={[style, { fontSize: size }]} onLayout={fit}>
      {children}
    </HalcyonText>
  );
}
