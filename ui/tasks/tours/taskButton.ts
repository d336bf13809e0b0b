/** Where the task button stands among the creation buttons, so that a hint can point at it. */
import { useContext } from 'react';
import { type TaskButtonPlace, TasksKingdomContext } from '../state';

export const TasksButtonPosition = {
  LEFT: 0,
  TOPLEFT: 1,
  CENTER: 2,
  TOPRIGHT: 3,
  RIGHT: 4,
  NONE: 5,
} as const;
export type TasksButtonPosition = (typeof TasksButtonPosition)[keyof typeof TasksButtonPosition];

const { LEFT, TOPLEFT, CENTER, TOPRIGHT, RIGHT, NONE } = TasksButtonPosition;
/** The places of so many buttons. */
const places: Readonly<Record<number, readonly TasksButtonPosition[]>> = {
  2: [LEFT, RIGHT],
  3: [LEFT, CENTER, RIGHT],
  4: [LEFT, TOPLEFT, TOPRIGHT, RIGHT],
  5: [LEFT, TOPLEFT, CENTER, TOPRIGHT, RIGHT],
};
export function taskButtonPosition({
  isActive,
  position,
  activeButtonsLength,
}: TaskButtonPlace): TasksButtonPosition {
  if (!isActive) return NONE;
  if (activeButtonsLength === 1) return CENTER;
  return places[activeButtonsLength ?? 0]?.[position ?? -1] ?? NONE;
}

export const useGetTaskButtonPosition = (): TasksButtonPosition =>
  taskButtonPosition(useContext(TasksKingdomContext)[0].tasksNoteCreationButton);
