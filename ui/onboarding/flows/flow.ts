import type { Tour } from './tour';

/**
 * One step of a tour. It gets what the previous step has passed to `next`. It returns nothing if it calls `next` itself
 * later, "continue" to go on at once, or a function that cleans up when the tour leaves the step.
 */
// biome-ignore lint/suspicious/noConfusingVoidType: most steps end without an answer
export type Step = (input?: unknown) => void | 'continue' | (() => void);
/** Steps that are only created when the tour reaches them. */
interface LazySeries {
  build(): Series;
}
export type Series = readonly (Step | LazySeries)[];
export const lazySeries = (build: () => Series): LazySeries => ({ build });

export interface Flow {
  series: Series | ((tour: Tour) => Series);
  /** Runs once at the end of the tour, whatever ended it, after everything that the `Tour` has shown is gone. */
  onComplete?(tour: Tour): void;
}
export interface Candidate extends Flow {
  /** Whether the tour may begin by itself now. */
  shouldActivate: boolean;
}
/** A tour that may begin by itself is a hook, and runs in its own component. */
export type UseFlow = () => Candidate;

/** Holds the place of a tour that is still to come. */
export const idle: Candidate = { shouldActivate: false, series: [] };
