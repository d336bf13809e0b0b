/** The messages of a call and of its answer, as both sides write and read them. */
import { exceptions } from '../service/errors';
import { MessageKind, ProtocolError, Reader, Writer } from './codec';
import { type MethodDef, type StructDef, struct } from './types';

/**
 * Names a change that a call makes. The service carries the call out once for each name and repeats its answer when
 * it is asked again, because that answer got lost: by then another value may have taken the place of this one.
 */
export const CHANGE_HEADER = 'idempotency-key';

const results = new WeakMap<MethodDef, StructDef>();
/** Field 0 is the returned value; the exceptions follow. */
function resultDef(method: MethodDef): StructDef {
  let def = results.get(method);
  if (!def) {
    const made: Record<string, readonly [number, MethodDef['result'] & object]> = {};
    if (method.result) made.returnValue = [0, method.result as never];
    for (const [name, { id, def: fields }] of Object.entries(exceptions))
      made[name] = [id, struct(fields) as never];
    def = made as StructDef;
    results.set(method, def);
  }
  return def;
}
const ApplicationException: StructDef = { message: [1, 'string'], type: [2, 'i32'] };

export const writeCall = (
  name: string,
  method: MethodDef,
  sequence: number,
  args: Readonly<Record<string, unknown>>,
): Uint8Array => new Writer().message(name, MessageKind.CALL, sequence, method.args, args);

/** The returned value, or the exception that the answer carries. */
export function readReply(name: string, method: MethodDef, bytes: Uint8Array): unknown {
  const reader = new Reader(bytes);
  const head = reader.message();
  if (head.kind === MessageKind.EXCEPTION)
    throw new ProtocolError(String(reader.struct(ApplicationException).message ?? 'The call failed'));
  if (head.name !== name) throw new ProtocolError(`An answer to ${head.name} came instead of one to ${name}`);
  const result = reader.struct(resultDef(method));
  for (const [field, { type }] of Object.entries(exceptions))
    if (result[field]) throw new (type as new (fields: object) => Error)(result[field] as object);
  return result.returnValue;
}

export interface Call {
  name: string;
  sequence: number;
  args: Record<string, unknown>;
}
export function readCall(methods: Readonly<Record<string, MethodDef>>, bytes: Uint8Array): Call {
  const reader = new Reader(bytes);
  const { name, sequence, kind } = reader.message();
  if (kind !== MessageKind.CALL) throw new ProtocolError('Not a call');
  return { name, sequence, args: Object.hasOwn(methods, name) ? reader.struct(methods[name]!.args) : {} };
}
export function writeReply(call: Call, method: MethodDef | undefined, value: unknown): Uint8Array {
  const def = method ? resultDef(method) : {};
  return new Writer().message(call.name, MessageKind.REPLY, call.sequence, def, { returnValue: value });
}
/** A declared exception; null when the failure is none, which the transport must tell. */
export function writeFailure(call: Call, method: MethodDef, error: unknown): Uint8Array | null {
  for (const [field, { type, def }] of Object.entries(exceptions))
    if (error instanceof type) {
      const fields = Object.fromEntries(Object.keys(def).map((name) => [name, (error as never)[name]]));
      return new Writer().message(call.name, MessageKind.REPLY, call.sequence, resultDef(method), {
        [field]: fields,
      });
    }
  return null;
}
