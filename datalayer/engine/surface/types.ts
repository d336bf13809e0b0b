/** Makes GraphQL types from the notation of field types. */
import {
  GraphQLBoolean,
  GraphQLEnumType,
  type GraphQLFieldConfigArgumentMap,
  GraphQLFloat,
  GraphQLInputObjectType,
  type GraphQLInputType,
  GraphQLInterfaceType,
  GraphQLList,
  GraphQLNonNull,
  GraphQLObjectType,
  type GraphQLOutputType,
  GraphQLScalarType,
  GraphQLString,
  type GraphQLType,
  valueFromASTUntyped,
} from 'graphql';
import { type FieldType, parseFieldType, type Schema, type ValueOf } from '../../../core/fieldTypes';
import { isRecord } from '../../../core/immutable';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';

/** Any JSON value, for maps and for fields whose form only their writers know. */
export const JSONValue = new GraphQLScalarType({
  name: 'JSON',
  serialize: (value) => value,
  parseValue: (value) => value,
  parseLiteral: (node, variables) => valueFromASTUntyped(node, variables),
});

/**
 * Marks a field that is never null, from which documents take their types. Should it be null after all, the answer is
 * passed on as it is, so that one odd value doesn't spoil a whole list.
 */
export const always = { extensions: { isAlwaysThere: true } } as const;
export const isAlwaysThere = ({ extensions }: { extensions: object }): boolean =>
  'isAlwaysThere' in extensions;
/** `always`, unless the notation allows null. */
export const markOf = (schema: FieldType): typeof always | null =>
  parseFieldType(schema).isNullable ? null : always;

export const GraphNode = new GraphQLInterfaceType({
  name: 'GraphNode',
  fields: {
    id: { type: GraphQLString, ...always },
    type: { type: GraphQLString, ...always },
    label: { type: GraphQLString, ...always },
  },
  resolveType: (value: { type: string }) => value.type,
});
/** Names a node where the query asks for no more. */
export const EntityRef = new GraphQLObjectType({
  name: 'EntityRef',
  fields: { id: { type: GraphQLString, ...always }, type: { type: GraphQLString, ...always } },
});
export const EntityRefInput = new GraphQLInputObjectType({
  name: 'EntityRefInput',
  fields: {
    id: { type: new GraphQLNonNull(GraphQLString) },
    type: { type: new GraphQLNonNull(GraphQLString) },
  },
});

export const capital = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);
const NAME = /^[_A-Za-z]\w*$/;

/** One enum for each name, however often it is asked for. */
const enums = new Map<string, GraphQLEnumType>();
export function enumType(name: string, values: readonly string[]): GraphQLEnumType | typeof GraphQLString {
  if (values.length === 0 || !values.every((value) => NAME.test(value))) return GraphQLString;
  const known = enums.get(name);
  if (known) {
    const same = known.getValues().map((v) => v.name);
    if (same.length !== values.length || same.some((v, i) => v !== values[i]))
      throw new Error(`Two enums are called ${name}`);
    return known;
  }
  const made = new GraphQLEnumType({
    name,
    values: Object.fromEntries(values.map((value) => [value, { value }])),
  });
  enums.set(name, made);
  return made;
}

/** Every number is a Float, the only number type that documents declare. */
function scalar(base: string, isInput: boolean): GraphQLType {
  switch (base) {
    case 'number':
    case 'int':
    case 'timestamp':
      return GraphQLFloat;
    case 'boolean':
      return GraphQLBoolean;
    case 'unknown':
      return JSONValue;
    case 'EntityRef':
      return isInput ? EntityRefInput : EntityRef;
    default:
      return GraphQLString;
  }
}

const objects = new Map<string, GraphQLObjectType | GraphQLInputObjectType>();

/**
 * The type for a schema. Enum fields of an object are named after the object and the field, unless `enumNames` has a
 * name of their own for the field.
 */
export function schemaToGraphQLType(
  schema: FieldType,
  name = '',
  isNullable = true,
  isInput = false,
  enumNames: Readonly<Record<string, string>> = {},
): GraphQLOutputType & GraphQLInputType {
  const parsed = parseFieldType(schema);
  let type: GraphQLType;
  if (parsed.kind === 'record') {
    const key = `${isInput ? 'input ' : ''}${name}`;
    let object = objects.get(key);
    if (!object) {
      const fields = () =>
        Object.fromEntries(
          Object.entries(parsed.fields).map(([field, fieldType]) => {
            const fieldName = enumNames[field] ?? `${name}${capital(field)}`;
            const type = schemaToGraphQLType(fieldType, fieldName, true, isInput);
            return [field, { type, ...markOf(fieldType) }];
          }),
        );
      object = isInput
        ? new GraphQLInputObjectType({ name, fields })
        : new GraphQLObjectType({ name, fields });
      objects.set(key, object);
    }
    type = object;
  } else if (parsed.kind === 'enum') type = enumType(name, parsed.values);
  else if (parsed.kind === 'map') type = JSONValue;
  else if (parsed.kind === 'list') type = new GraphQLList(scalar(parsed.base, isInput));
  else type = scalar(parsed.base, isInput);
  return (isNullable ? type : new GraphQLNonNull(type as GraphQLOutputType)) as GraphQLOutputType &
    GraphQLInputType;
}

/**
 * All arguments are optional here, whatever their type says, since documents leave out what they don't use. Resolvers
 * raise an error if they need a missing one. Enums are named after the operation and the argument.
 */
export function schemaToGraphQLArgs(
  schema: Schema,
  operation = '',
  enumNames: Readonly<Record<string, string>> = {},
): GraphQLFieldConfigArgumentMap {
  return Object.fromEntries(
    Object.entries(schema).map(([arg, type]) => {
      const name = enumNames[arg] ?? `${capital(operation)}${isRecord(type) ? capital(arg) : `_${arg}`}`;
      return [arg, { type: schemaToGraphQLType(type, isRecord(type) ? `${name}Args` : name, true, true) }];
    }),
  );
}

/** The types of an operation's arguments, from their declaration. Those that may be null may also be left out. */
export type ArgsOf<S> = {
  -readonly [K in keyof S as S[K] extends `${string}?` ? never : K]: ValueOf<S[K]>;
} & { -readonly [K in keyof S as S[K] extends `${string}?` ? K : never]?: ValueOf<S[K]> };

/** Defines a query or mutation whose function knows the types of its arguments. Each enum among them needs a name. */
export const operation = <const S extends Schema>(
  type: GraphQLOutputType,
  args: S,
  resolve: (args: ArgsOf<S>, context: ResolverContext) => unknown,
  enumNames?: Readonly<Record<string, string>>,
): ResolverEntry => ({
  type,
  args: schemaToGraphQLArgs(args, '', enumNames),
  resolve: (_parent, given, context) => resolve(given, context),
});
