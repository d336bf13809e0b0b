import { useEffect } from 'react';
import type { TextStyle } from 'react-native';
import { useIsStepMeant } from '../../base/back';
import { createStore } from '../../base/store';
import { HalcyonText } from '../text';

/** For a text that only screen readers need. */
export const onlyHeard = {
  position: 'absolute',
  width: 1,
  opacity: 0,
  pointerEvents: 'none',
  userSelect: 'none',
} satisfies TextStyle;

/** Screen readers have taken it in by then. If it stayed, people would come across it in the screen. */
const SAID_MS = 3000;
const said = createStore<{ words: string; id: number | undefined } | undefined>(undefined);

/**
 * Lets screen readers say the words whenever these or their `id` change, for what others see appear by itself. Nothing is
 * said while something lies over the component.
 */
export function useSaid(words: string | undefined, id?: number): void {
  const isSeen = useIsStepMeant();
  useEffect(() => {
    if (!words || !isSeen()) return;
    said.set({ words, id });
    const end = () => said.set(undefined);
    const timer = setTimeout(end, SAID_MS);
    return () => {
      clearTimeout(timer);
      end();
    };
  }, [words, id, isSeen]);
}

/** Belongs in a live place that is always there: screen readers don't say what appears together with its place. */
export function Said() {
  const news = said.use();
  return (
    news && (
      <HalcyonText key={news.id} numberOfLines={1} style={onlyHeard}>
        {news.words}
      </HalcyonText>
    )
  );
}
