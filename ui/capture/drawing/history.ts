import type { Marks } from './marks';

export interface History {
  marks: Marks;
  past: readonly Marks[];
  future: readonly Marks[];
}
/** The marks as they are after a change, or a step through what they were. */
export type Step = Marks | 'undo' | 'redo';

export function take({ marks, past, future }: History, step: Step): History {
  if (typeof step !== 'string') return { marks: step, past: [...past, marks], future: [] };
  const [from, to] = step === 'undo' ? [past, future] : [future, past];
  const next = from.at(-1);
  if (!next) return { marks, past, future };
  const [rest, more] = [from.slice(0, -1), [...to, marks]];
  return step === 'undo'
    ? { marks: next, past: rest, future: more }
    : { marks: next, past: more, future: rest };
}
