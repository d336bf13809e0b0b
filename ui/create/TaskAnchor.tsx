import { type ReactElement, useContext, useEffect } from 'react';
import { ButtonAction } from '../data';
import { TooltipAnchor, TooltipLocation, TooltipPosition } from '../kit';
import { TasksKingdomContext } from '../tasks/state';
import { TasksButtonPosition, useGetTaskButtonPosition } from '../tasks/tours/taskButton';

const { LEFT, TOPLEFT, TOPRIGHT, RIGHT } = TasksButtonPosition;

/** Tells the hints about tasks where their button stands among those that are shown. */
export function usePublishedTaskButton(actions: readonly ButtonAction[]): void {
  const [, dispatch] = useContext(TasksKingdomContext);
  const at = actions.indexOf(ButtonAction.Task);
  const activeButtonsLength = actions.length;
  useEffect(() => {
    const isActive = at >= 0;
    dispatch({
      type: 'SetTaskButtonPosition',
      value: { isActive, position: isActive ? at : null, activeButtonsLength },
    });
  }, [at, activeButtonsLength, dispatch]);
}

interface Shift {
  /** For the first and last button. */
  side?: number;
  /** For the buttons next to those, but not for the middle one. */
  top?: number;
  /** How far the pointer moves in the other direction, if not by the same distance. */
  pointer?: number;
}
interface Props {
  /** For each number of buttons, how far a hint must be moved sideways to stay within the window. */
  shifts: Readonly<Record<number, Shift>>;
  children: ReactElement;
}
/** The place to which the hints about tasks point. */
export function TaskAnchor({ shifts, children }: Props) {
  const position = useGetTaskButtonPosition();
  const { activeButtonsLength } = useContext(TasksKingdomContext)[0].tasksNoteCreationButton;
  const { side = 0, top = 0, pointer }: Shift = shifts[activeButtonsLength ?? 0] ?? {};
  const isAtEnd = position === LEFT || position === RIGHT;
  const horizontal = isAtEnd ? side : position === TOPLEFT || position === TOPRIGHT ? top : 0;
  return (
    <TooltipAnchor
      tooltipLocation={TooltipLocation.TasksNewNoteButton}
      position={
        position === RIGHT || position === TOPRIGHT
          ? TooltipPosition.TopRight
          : position === LEFT || position === TOPLEFT
            ? TooltipPosition.TopLeft
            : TooltipPosition.TopCenter
      }
      offsets={{
        vertical: 0,
        horizontal,
        triangleOffsets: { vertical: 0, horizontal: horizontal ? (pointer ?? -horizontal) : 0 },
      }}
    >
      {children}
    </TooltipAnchor>
  );
}
