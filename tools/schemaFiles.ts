/** Makes three files from the data layer's schema: one to read, one with types for queries, and one with enums. */
import {
  type GraphQLField,
  type GraphQLInputField,
  type GraphQLSchema,
  type GraphQLType,
  isAbstractType,
  isEnumType,
  isInputObjectType,
  isInterfaceType,
  isListType,
  isNonNullType,
  isObjectType,
  isUnionType,
  lexicographicSortSchema,
  printSchema,
} from 'graphql';
import { isAlwaysThere } from '../datalayer/engine/surface/types';

/**
 * Leaves out the types of introspection, such as `__Type`. Scalars stay in, and both users of this
 * list pass over them by kind.
 */
const types = (schema: GraphQLSchema) =>
  Object.values(schema.getTypeMap()).filter(({ name }) => !name.startsWith('__'));

// -------------------------------------------------------------------------------------------- types of documents

const union = (names: readonly string[]) => names.map((name) => `'${name}'`).join(' | ');
const named = (name: string) => `{ name: '${name}' }`;
const nonNull = (type: string) => `{ kind: 'NON_NULL'; ofType: ${type} }`;
/** Elements of an answered list are always there. */
function typeRef(type: GraphQLType, isAnswer: boolean): string {
  // Works inwards through the wrappers and builds the text on the way back. In an answer,
  // `[String]` becomes a LIST of NON_NULL String; as an input its elements may still be null.
  if (isNonNullType(type)) return nonNull(typeRef(type.ofType, isAnswer));
  if (!isListType(type)) return named(String(type));
  const element = typeRef(type.ofType, isAnswer);
  return `{ kind: 'LIST'; ofType: ${isAnswer && !isNonNullType(type.ofType) ? nonNull(element) : element} }`;
}
function answerRef(field: GraphQLField<unknown, unknown>): string {
  // A field with peers `Tag` and `Note` refers to `Note_Tag` in place of `GraphNode`. The name
  // stands once in the text, innermost, so replacing the first match is enough, and wrappers
  // around it stay.
  const { peers } = field.extensions as { peers?: readonly string[] };
  const type = typeRef(field.type, true).replace(
    named('GraphNode'),
    named(peers ? groupOf(peers) : 'GraphNode'),
  );
  // Adds a promise that the schema itself doesn't declare. A type that is already non-null is left
  // alone, or it would be wrapped twice.
  return isAlwaysThere(field) && !isNonNullType(field.type) ? nonNull(type) : type;
}
/** Types that hold nodes of a few types get a name of their own, so that queries needn't deal with all others. */
const groupOf = (peers: readonly string[]) => [...peers].sort().join('_');
/**
 * A group takes its fields from `GraphNode` and narrows only which types a node may turn out to
 * have.
 */
const group = (peers: readonly string[]) =>
  `  ${groupOf(peers)}: { kind: 'INTERFACE'; name: '${groupOf(peers)}'; possibleTypes: ${union(peers)}; fields: SchemaTypes['GraphNode']['fields'] };`;
const inputRef = ({ name, type }: GraphQLInputField) =>
  `{ name: '${name}'; type: ${typeRef(type, false)}; defaultValue: null }`;

function documentTypes(schema: GraphQLSchema): string {
  // Holds whole lines of text, so fields with the same list of peers add their group once.
  const groups = new Set<string>();
  // With `flatMap`, a type that gives an empty list, such as a scalar, leaves no line behind.
  const lines = types(schema).flatMap((type) => {
    const { name } = type;
    if (isEnumType(type))
      return `  ${name}: { name: '${name}'; enumValues: ${union(type.getValues().map((value) => value.name))} };`;
    if (isInputObjectType(type)) {
      const fields = Object.values(type.getFields()).map(inputRef);
      return `  ${name}: { kind: 'INPUT_OBJECT'; name: '${name}'; isOneOf: false; inputFields: [${fields.join(', ')}] };`;
    }
    // Only interfaces and unions have possible types; for an object this stays empty.
    const possible = isAbstractType(type)
      ? ` possibleTypes: ${union(schema.getPossibleTypes(type).map((one) => one.name))};`
      : '';
    // Unions have no `getFields`, so they must be dealt with before the fields are read.
    if (isUnionType(type)) return `  ${name}: { kind: 'UNION'; name: '${name}';${possible} fields: {} };`;
    if (!isObjectType(type) && !isInterfaceType(type)) return [];
    // Gathers the groups that `answerRef` names below; without this, those references would point
    // to nothing.
    for (const { extensions } of Object.values(type.getFields()))
      if (Array.isArray(extensions.peers)) groups.add(group(extensions.peers));
    const fields = Object.values(type.getFields()).map(
      (field) => `    ${field.name}: { name: '${field.name}'; type: ${answerRef(field)} };\n`,
    );
    const kind = isInterfaceType(type) ? 'INTERFACE' : 'OBJECT';
    return `  ${name}: { kind: '${kind}'; name: '${name}';${possible} fields: {\n${fields.join('')}  } };`;
  });
  // The groups are spread only here, after the walk over all types has filled the set.
  return `export interface SchemaTypes {\n${[...lines, ...groups].join('\n')}\n}\n`;
}

// -------------------------------------------------------------------------------------------- enums

/** Names under which the UI knows some of the data layer's enums. */
const known: Record<string, string> = {
  AdaptiveDownsyncType: 'AdaptiveDownsyncTypeEnum',
  SyncProgressType: 'SyncProgressTypeEnum',
  WorkspaceAccessStatus: 'WorkspaceAccessStatusEnum',
};
/**
 * Names not listed above get a capital after their first underscore: `Note_sortField` becomes
 * `Note_SortField`.
 */
const nameOf = (type: string) =>
  known[type] ?? type.replace(/_(\w)/, (_, letter: string) => `_${letter.toUpperCase()}`);
/**
 * A value wholly in capitals is lowered first, so `LAST_OPENED` becomes `LastOpened`. One with
 * small letters keeps its inner capitals: `byTitle` becomes `ByTitle`. Only the key changes; the
 * value keeps its spelling.
 */
const memberOf = (value: string) =>
  (/[a-z]/.test(value) ? value : value.toLowerCase()).replace(/(?:^|_)(\w)/g, (_, letter: string) =>
    letter.toUpperCase(),
  );
function enums(schema: GraphQLSchema): string {
  return types(schema)
    .filter(isEnumType)
    .map((type) => {
      const members = type
        .getValues()
        .map((value) => `  ${memberOf(value.name)}: '${value.name}',\n`)
        .join('');
      // The constant and the type share this name, so one import serves both as a value and as a
      // type.
      const name = nameOf(type.name);
      return `export const ${name} = {\n${members}} as const;\nexport type ${name} = (typeof ${name})[keyof typeof ${name}];\n`;
    })
    .join('\n');
}

// -------------------------------------------------------------------------------------------- files

const note = "// Written from the data layer's schema by `npm run schema`.\n";

/** Path to text. */
export function schemaFiles(unsorted: GraphQLSchema): Record<string, string> {
  // Sorting makes the texts independent of the order in which the schema was put together. They
  // are compared as a whole in the test, so a mere change of order would otherwise count as a
  // difference.
  const schema = lexicographicSortSchema(unsorted);
  return {
    'datalayer/engine/schema.graphql': `${printSchema(schema)}\n`,
    'ui/data/schemaEnums.generated.ts': `${note}${enums(schema)}`,
    'ui/data/client/schemaTypes.generated.ts': `${note}${documentTypes(schema)}`,
  };
}
