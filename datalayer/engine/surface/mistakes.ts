/**
 * Finds what a document asks of the schema that isn't there. GraphQL would run it and leave such parts out of the answer
 * without a word. Its own validation finds more, but takes longer than a start may: the tests do that with the app's
 * documents.
 */
import {
  type DocumentNode,
  type FieldNode,
  GraphQLError,
  type GraphQLField,
  type GraphQLSchema,
  getNamedType,
  isCompositeType,
  isInterfaceType,
  isObjectType,
  isRequiredArgument,
  Kind,
  type SelectionSetNode,
  type ValueNode,
} from 'graphql';

type Found = GraphQLField<unknown, unknown>;

export function findMistakes(schema: GraphQLSchema, document: DocumentNode): readonly GraphQLError[] {
  const mistakes: GraphQLError[] = [];
  const say = (message: string) => mistakes.push(new GraphQLError(message));
  const fragments = new Set<string>();
  const variables = new Set<string>();
  for (const definition of document.definitions)
    if (definition.kind === Kind.FRAGMENT_DEFINITION) fragments.add(definition.name.value);
    else if (definition.kind === Kind.OPERATION_DEFINITION)
      for (const { variable } of definition.variableDefinitions ?? []) variables.add(variable.name.value);

  function checkValue(value: ValueNode): void {
    if (value.kind === Kind.VARIABLE) {
      if (!variables.has(value.name.value)) say(`Variable "$${value.name.value}" is not defined.`);
    } else if (value.kind === Kind.LIST) value.values.forEach(checkValue);
    else if (value.kind === Kind.OBJECT) for (const field of value.fields) checkValue(field.value);
  }
  function checkArguments(node: FieldNode, field: Found): void {
    const given = node.arguments ?? [];
    for (const { name, value } of given) {
      if (!field.args.some((arg) => arg.name === name.value))
        say(`Unknown argument "${name.value}" on field "${field.name}".`);
      checkValue(value);
    }
    for (const arg of field.args)
      if (isRequiredArgument(arg) && !given.some(({ name }) => name.value === arg.name))
        say(
          `Field "${field.name}" argument "${arg.name}" of type "${arg.type}" is required, but it was not provided.`,
        );
  }
  function check(typeName: string | undefined, set: SelectionSetNode): void {
    const type = typeName === undefined ? undefined : schema.getType(typeName);
    if (!isCompositeType(type)) {
      say(`Unknown type "${typeName}".`);
      return;
    }
    const fields = isObjectType(type) || isInterfaceType(type) ? type.getFields() : {};
    for (const part of set.selections) {
      if (part.kind === Kind.INLINE_FRAGMENT)
        check(part.typeCondition?.name.value ?? typeName, part.selectionSet);
      else if (part.kind === Kind.FRAGMENT_SPREAD) {
        if (!fragments.has(part.name.value)) say(`Unknown fragment "${part.name.value}".`);
      } else if (!part.name.value.startsWith('__')) {
        const field = fields[part.name.value];
        if (!field) {
          say(`Cannot query field "${part.name.value}" on type "${typeName}".`);
          continue;
        }
        checkArguments(part, field);
        const { name } = getNamedType(field.type);
        if (part.selectionSet) check(name, part.selectionSet);
        else if (isCompositeType(schema.getType(name)))
          say(`Field "${field.name}" of type "${field.type}" must have a selection of subfields.`);
      }
    }
  }
  for (const definition of document.definitions)
    if (definition.kind === Kind.OPERATION_DEFINITION)
      check(schema.getRootType(definition.operation)?.name, definition.selectionSet);
    else if (definition.kind === Kind.FRAGMENT_DEFINITION)
      check(definition.typeCondition.name.value, definition.selectionSet);
  return mistakes;
}
