import type { ArgsOf, ResultOf, ServiceDef } from '../../protocol/thrift/types';
import type { UserRecord } from '../accounts';
import type { Library } from '../library';
import type { Service } from '../service';

export interface CallContext {
  service: Service;
  /** From the argument, else from the request's headers. */
  token: string;
  user(): UserRecord;
  library(): Library;
}
/** A method that isn't here answers nothing, never a failure, which would stop a first download. */
export type Handlers<S extends ServiceDef> = {
  [M in keyof S]?: (args: Required<{ [K in keyof ArgsOf<S[M]>]: NonNullable<ArgsOf<S[M]>[K]> }>, call: CallContext) => ResultOf<S[M]> | null;
};
