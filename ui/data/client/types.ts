/** What a document takes and answers, worked out by the type checker from its text and the data layer's schema. */
import type { VariablesOf as DeclaredBy, initGraphQLTada, ResultOf } from 'gql.tada';
import type { SchemaTypes } from './schemaTypes.generated';

/** Any value that JSON can carry; readers have to look at it first. */
type JSONValue = object | string | number | boolean | null;
declare const parse: initGraphQLTada<{
  introspection: { name: 'datalayer'; query: 'Query'; mutation: 'Mutation'; types: SchemaTypes };
  scalars: { JSON: JSONValue };
  disableMasking: true;
}>;
// @ts-expect-error The first of its overloads is for texts from a cache, which we don't have; the second is meant.
type Parsed<Text extends string> = ReturnType<typeof parse<Text, []>>;

type FieldOf<T> = T extends readonly unknown[]
  ? never
  : T extends object
    ? Exclude<keyof T, '__typename'>
    : never;
type IsOne<Name, Each = Name> = [Name] extends [never]
  ? false
  : Name extends unknown
    ? [Each] extends [Name]
      ? true
      : false
    : never;
type ValueOf<T, Name> = T extends null | undefined ? null : Name extends keyof T ? T[Name] : null;

/**
 * The part of the answer below all levels that select a single field, as `unwrap` returns it. If a type condition doesn't
 * match, there is an empty record, which counts as nothing.
 */
type Unwrapped<T> = [NonNullable<T>] extends [readonly unknown[]]
  ? T
  : [NonNullable<T>] extends [object]
    ? IsOne<FieldOf<NonNullable<T>>> extends true
      ? Unwrapped<ValueOf<T, FieldOf<NonNullable<T>>>>
      : T
    : T;

/** Allows reading fields that only some node types have. They are undefined in the others. */
type Readable<T, Names extends PropertyKey = FieldOf<T>> = T extends readonly (infer Element)[]
  ? Readable<Element>[]
  : T extends object
    ? [Names] extends [keyof T]
      ? { [Name in keyof T as Exclude<Name, '__typename'>]: Readable<T[Name]> }
      : { [Name in keyof T as Exclude<Name, '__typename'>]: Readable<T[Name]> } & {
          [Name in Exclude<Names, keyof T>]?: undefined;
        }
    : T;
export type AnswerOf<Text extends string> = Readable<Unwrapped<ResultOf<Parsed<Text>>>>;
/** Lists are only read. */
type Taken<T> = T extends readonly (infer Element)[]
  ? readonly Taken<Element>[]
  : T extends object
    ? { [Name in keyof T]: Taken<T[Name]> }
    : T;
export type VariablesOf<Text extends string> =
  Taken<DeclaredBy<Parsed<Text>>> extends infer Variables extends Record<string, unknown> ? Variables : never;

/** Whether the document selects fields that the schema doesn't have. */
type HasUnknown<T> = unknown extends T
  ? true
  : T extends readonly (infer Element)[]
    ? HasUnknown<Element>
    : T extends object
      ? { [Name in keyof T]: HasUnknown<T[Name]> }[keyof T]
      : false;
/** `never`, unless the type checker can't read the text, or it selects something that the schema doesn't have. */
export type Mistake<Text extends string> = [ResultOf<Parsed<Text>>] extends [never]
  ? { mistake: 'This text cannot be read while types are checked. See gqlFromParts.' }
  : true extends HasUnknown<ResultOf<Parsed<Text>>>
    ? { mistake: 'The data layer has no such field. After a change there: npm run schema.' }
    : unknown;
