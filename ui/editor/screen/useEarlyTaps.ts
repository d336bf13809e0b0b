import { type ComponentProps, type MouseEvent, useEffect, useRef } from 'react';
import type { View } from 'react-native';
import type { Point } from '../../../pages/editor/protocol';
import type { Editor } from './Editor';

/**
 * A browser brings taps to a frame only once it has drawn it in its place; for about half a second after a note was opened,
 * they come to the app instead. Spread on what holds the frame and its cover, this hands them on, so that the first tap
 * counts.
 */
export function useEarlyTaps(editor: Editor): ComponentProps<typeof View> {
  const isBeginningShown = editor.use((state) => state.isBeginningShown);
  const early = useRef<Point>(undefined);
  useEffect(() => {
    if (isBeginningShown && early.current) editor.page?.send('tap', early.current, false);
    early.current = undefined;
  }, [editor, isBeginningShown]);
  const isTapped = useRef(false);
  const onClick = ({ clientX, clientY, currentTarget, detail }: MouseEvent) => {
    // Of a double click, the first half has opened the note.
    if (detail > 1 && !isTapped.current) return;
    isTapped.current = true;
    const { left, top } = currentTarget.getBoundingClientRect();
    const point = { x: clientX - left, y: clientY - top };
    if (editor.state.isBeginningShown) editor.page?.send('tap', point, true);
    // Its own button is meant.
    else if (!editor.isUnavailable) early.current = point;
  };
  // The frame takes the focus when it begins to write; given to it here as well, it would lose it again.
  const onMouseDown = (event: MouseEvent) => event.preventDefault();
  return { onClick, onMouseDown } as ComponentProps<typeof View>;
}
