import type { MethodDef, ResultOf, ValueOf } from '../../protocol/thrift/types';

/** One argument of a call. */
export type Given<M extends MethodDef, K extends keyof M['args']> = M['args'][K] extends readonly [
  number,
  infer T,
]
  ? ValueOf<T>
  : never;
export type Answer<M extends MethodDef> = Promise<ResultOf<M>>;
