import { type Ref, useImperativeHandle, useMemo } from 'react';
import type { DrawingViewProps, Mark, Sheet } from '../../../host/types';
import { host } from '../../kit';
import { type StrokeOptions, useStrokes } from './useStrokes';

export interface PaperHandle {
  cancelStroke(): void;
}
interface Props
  extends Pick<DrawingViewProps, 'zoom' | 'isMoving' | 'accessibilityLabel'>,
    Omit<StrokeOptions, 'marks' | 'scale'> {
  ref: Ref<PaperHandle>;
  sheet: Sheet;
  /** Marks that are currently drawn elsewhere. */
  hidden: readonly Mark[];
  dragged: readonly Mark[];
  /** Called when a finger touches the paper. Returns whether the finger draws. */
  onBegin(): boolean;
}
/** The sheet with the stroke that is being drawn. It is a separate component, since each step of a stroke draws it again. */
export function Paper({ ref, sheet, hidden, dragged, onBegin, ...props }: Props) {
  const { zoom, isMoving, accessibilityLabel } = props;
  const { View: DrawingView } = host().drawing;
  const { marks, draft, onStroke } = useStrokes({ ...props, marks: sheet.marks, scale: zoom.scale });
  useImperativeHandle(ref, () => ({ cancelStroke: () => onStroke('cancel', []) }));
  const seen = useMemo(
    () => (hidden.length ? marks.filter((mark) => !hidden.includes(mark)) : marks),
    [hidden, marks],
  );
  return (
    <DrawingView
      {...sheet}
      marks={seen}
      drafts={draft ? [...dragged, draft] : dragged}
      zoom={zoom}
      isMoving={isMoving}
      accessibilityLabel={accessibilityLabel}
      onStroke={(phase, points) => {
        if (phase !== 'begin' || onBegin()) onStroke(phase, points);
      }}
    />
  );
}
