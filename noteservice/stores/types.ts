import type { ResultOf, ValueOf } from '../../protocol/thrift/types';
import type { UserRecord } from '../accounts';
import type { Desk } from '../desk';
import type { Library } from '../library';
import type { Service } from '../service';

export interface CallContext {
  service: Service;
  /** From the argument, else from the request's headers. */
  token: string;
  user(): UserRecord;
  /** What the caller may do; for calls that are open to guests and to members of a business. */
  desk(): Desk;
  /** The caller's own library; refused to others. */
  library(): Library;
}
type Given<M> = M extends { readonly args: infer A }
  ? { readonly [K in keyof A]: A[K] extends readonly [number, infer T] ? ValueOf<T> : never }
  : never;
/** A method that isn't here answers nothing, never a failure, which would stop a first download. */
export type Handlers<S> = {
  [M in keyof S]?: (args: Given<S[M]>, call: CallContext) => ResultOf<S[M]> | null;
};
