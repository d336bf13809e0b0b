/**
 * Definitions of the service's structures are data. A field has its id, its name and its type; the values that code reads
 * and writes are typed from the same record, so a definition stands once.
 */
type BaseType = 'bool' | 'byte' | 'i16' | 'i32' | 'i64' | 'double' | 'string' | 'binary';
export type ThriftType =
  | BaseType
  | { readonly list: ThriftType }
  | { readonly set: ThriftType }
  | { readonly map: readonly [BaseType, ThriftType] }
  | { readonly struct: StructDef };
export type StructDef = { readonly [field: string]: readonly [id: number, type: ThriftType] };

/** No field is required; an unset one is absent. Sets are lists without doubles, maps are records. */
export type ValueOf<T> = T extends 'bool'
  ? boolean
  : T extends 'string'
    ? string
    : T extends 'binary'
      ? Uint8Array
      : T extends BaseType
        ? number
        : T extends { readonly list: infer E }
          ? ValueOf<E>[]
          : T extends { readonly set: infer E }
            ? ValueOf<E>[]
            : T extends { readonly map: readonly [unknown, infer V] }
              ? Record<string, ValueOf<V>>
              : T extends { readonly struct: infer S }
                ? Struct<S>
                : never;
export type Struct<S> = {
  -readonly [K in keyof S]?:
    | (S[K] extends readonly [number, infer T] ? ValueOf<T> : never)
    | null
    | undefined;
};

export const list = <const T extends ThriftType>(of: T) => ({ list: of }) as const;
export const set = <const T extends ThriftType>(of: T) => ({ set: of }) as const;
export const map = <const K extends BaseType, const V extends ThriftType>(key: K, value: V) =>
  ({ map: [key, value] }) as const;
export const struct = <const S extends StructDef>(def: S) => ({ struct: def }) as const;
/** Checks a definition's form and keeps its exact type. */
export const define = <const S extends StructDef>(def: S): S => def;

/** A call: its arguments in order and what it answers with; null for nothing. */
export interface MethodDef {
  readonly args: StructDef;
  readonly result: ThriftType | null;
}
export type ServiceDef = { readonly [method: string]: MethodDef };

/** Arguments are numbered from 1 in the order in which they are written. */
export const method = <
  const A extends { readonly [name: string]: ThriftType },
  const R extends ThriftType | null,
>(
  args: A,
  result: R,
): { readonly args: { readonly [K in keyof A]: readonly [number, A[K]] }; readonly result: R } => ({
  args: Object.fromEntries(Object.entries(args).map(([name, type], i) => [name, [i + 1, type]])) as never,
  result,
});
export type ArgsOf<M> = M extends { readonly args: infer A } ? Struct<A> : never;
export type ResultOf<M> = M extends { readonly result: infer R }
  ? R extends null
    ? undefined
    : ValueOf<R>
  : never;
