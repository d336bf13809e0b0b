import type { ResultOf, ValueOf } from '../../protocol/thrift/types';
import type { UserRecord } from '../accounts/accounts';
import type { Desk } from '../desk';
import type { Library } from '../library';
import type { Service } from '../service';

export interface CallContext {
  service: Service;
  /** From the call's argument, else from the request's headers. */
  token: string;
  user(): UserRecord;
  /** What the caller may do. For calls that guests and members of a business can make, too. */
  desk(): Desk;
  /** The caller's own library. Throws for all others. */
  library(): Library;
}
type Given<M> = M extends { readonly args: infer A }
  ? { readonly [K in keyof A]: A[K] extends readonly [number, infer T] ? ValueOf<T> : never }
  : never;
/** Methods that aren't here return nothing instead of failing, which would stop a first download. */
export type Handlers<S> = {
  [M in keyof S]?: (args: Given<S[M]>, call: CallContext) => ResultOf<S[M]> | null;
};

/**
 * The most items in one answer, since nobody else is served while it is written. Devices ask for fewer, and then for the
 * next ones.
 */
export const MOST_LISTED = 1000;
