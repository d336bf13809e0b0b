/**
 * Keeps undo and redo as values that are replaced, not altered. `past` runs from oldest to newest
 * and `future` from furthest to nearest, so both give and take at their end, and a new change
 * empties `future`.
 */
export interface History<State> {
  now: State;
  past: readonly State[];
  future: readonly State[];
}

export const startingWith = <State>(now: State): History<State> => ({ now, past: [], future: [] });
export const changed = <State>({ now, past }: History<State>, next: State): History<State> => ({
  now: next,
  past: [...past, now],
  future: [],
});
/** Nothing happens where there is nothing to go to. */
export function undone<State>(history: History<State>): History<State> {
  const { now, past, future } = history;
  // Undefined stands for an empty past, so it can't serve as a state.
  const before = past.at(-1);
  return before === undefined ? history : { now: before, past: past.slice(0, -1), future: [...future, now] };
}
export function redone<State>(history: History<State>): History<State> {
  const { now, past, future } = history;
  const after = future.at(-1);
  return after === undefined ? history : { now: after, past: [...past, now], future: future.slice(0, -1) };
}
