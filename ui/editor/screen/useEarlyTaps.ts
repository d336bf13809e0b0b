import { type ComponentProps, type MouseEvent, useEffect, useRef } from 'react';
import type { View } from 'react-native';
import type { Point } from '../../../pages/editor/protocol';
import type { Editor } from './Editor';

/**
 * For about half a second after a note was opened, browsers send taps on its frame to the app, until they have drawn the
 * frame at its place. This passes them on, so that the first tap counts. Apply the result to the element that contains the
 * frame and its cover.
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
    // The first click of a double click has opened the note.
    if (detail > 1 && !isTapped.current) return;
    isTapped.current = true;
    const { left, top } = currentTarget.getBoundingClientRect();
    const point = { x: clientX - left, y: clientY - top };
    if (editor.state.isBeginningShown) editor.page?.send('tap', point, true);
    // If the text is missing, the tap is meant for the button there.
    else if (!editor.isUnavailable) early.current = point;
  };
  // The frame takes the focus itself when editing begins. If this element took it first, the frame would lose it again.
  const onMouseDown = (event: MouseEvent) => event.preventDefault();
  return { onClick, onMouseDown } as ComponentProps<typeof View>;
}
