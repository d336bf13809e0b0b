import type { Tour } from './tour';

/**
 * One step of a tour. It is given what the step before it has handed to `next`, and answers nothing to wait for `next`
 * itself, "continue" to go on at once, or what is to be done when the tour leaves it.
 */
// biome-ignore lint/suspicious/noConfusingVoidType: most steps end without an answer
export type Step = (input?: unknown) => void | 'continue' | (() => void);
/** Steps that are only worked out when the tour gets there. */
interface LazySeries {
  build(): Series;
}
export type Series = readonly (Step | LazySeries)[];
export const lazySeries = (build: () => Series): LazySeries => ({ build });

export interface Flow {
  series: Series | ((tour: Tour) => Series);
  /** Runs once when the tour has ended, however it did, and after what the `Tour` has put up is gone. */
  onComplete?(tour: Tour): void;
}
export interface Candidate extends Flow {
  /** It may begin by itself now. */
  shouldActivate: boolean;
}
/** One that may begin by itself is a hook, drawn in a component of its own. */
export type UseFlow = () => Candidate;

/** Holds the place of a tour that is still to come. */
export const idle: Candidate = { shouldActivate: false, series: [] };
