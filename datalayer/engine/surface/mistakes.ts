/**
 * Finds what a document asks of the schema that isn't there. GraphQL would run it and pass over such parts without a
 * word. Its own validation finds more, but takes longer than a start may: the tests do that with the app's documents.
 */
import {
  type DocumentNode,
  type FieldNode,
  GraphQLError,
  type GraphQLField,
  type GraphQLInputType,
  type GraphQLSchema,
  getNamedType,
  isCompositeType,
  isInputObjectType,
  isInterfaceType,
  isObjectType,
  isRequiredArgument,
  Kind,
  type SelectionSetNode,
  type ValueNode,
} from 'graphql';

type Found = GraphQLField<unknown, unknown>;

/**
 * Gathers the names of fragments and variables first, since a spread may come before the fragment
 * it names, and only then walks the selections. Mistakes are collected instead of thrown, so one
 * call reports them together; an empty list means that none was found. The variables of all
 * operations in the document land in one set.
 */
export function findMistakes(schema: GraphQLSchema, document: DocumentNode): readonly GraphQLError[] {
  const mistakes: GraphQLError[] = [];
  const say = (message: string) => mistakes.push(new GraphQLError(message));
  const fragments = new Set<string>();
  const variables = new Set<string>();
  for (const definition of document.definitions)
    if (definition.kind === Kind.FRAGMENT_DEFINITION) fragments.add(definition.name.value);
    else if (definition.kind === Kind.OPERATION_DEFINITION)
      for (const { variable } of definition.variableDefinitions ?? []) variables.add(variable.name.value);

  // Walks a literal down to its variables. A list hands its own type on to its items, which works
  // because getNamedType strips list and non-null wrappers: an item of [BoardSort!] is looked up
  // as BoardSort. Without a known type the walk still goes on, so that undefined variables deep
  // inside are found.
  function checkValue(value: ValueNode, type: GraphQLInputType | undefined): void {
    if (value.kind === Kind.VARIABLE) {
      if (!variables.has(value.name.value)) say(`Variable "$${value.name.value}" is not defined.`);
    } else if (value.kind === Kind.LIST) for (const one of value.values) checkValue(one, type);
    else if (value.kind === Kind.OBJECT) {
      const named = getNamedType(type);
      // Undefined for a scalar that takes whole objects, whose keys the schema doesn't describe.
      // Then the keys pass and only the variables below them are checked.
      const known = isInputObjectType(named) ? named.getFields() : undefined;
      for (const { name, value: inner } of value.fields) {
        const field = known?.[name.value];
        if (known && !field) say(`Field "${name.value}" is not defined by type "${named}".`);
        checkValue(inner, field?.type);
      }
    }
  }
  function checkArguments(node: FieldNode, field: Found): void {
    const given = node.arguments ?? [];
    for (const { name, value } of given) {
      const arg = field.args.find((one) => one.name === name.value);
      if (!arg) say(`Unknown argument "${name.value}" on field "${field.name}".`);
      checkValue(value, arg?.type);
    }
    // An argument is required when its type is non-null and it has no default value.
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
    // A union has no fields of its own, so on one only fragments and names that start with two
    // underscores pass.
    const fields = isObjectType(type) || isInterfaceType(type) ? type.getFields() : {};
    for (const part of set.selections) {
      if (part.kind === Kind.INLINE_FRAGMENT)
        check(part.typeCondition?.name.value ?? typeName, part.selectionSet);
      else if (part.kind === Kind.FRAGMENT_SPREAD) {
        // Only the name is checked here. The loop at the end checks the fragment's content against
        // its own type condition, so fragments that spread each other can't cause endless
        // recursion.
        if (!fragments.has(part.name.value)) say(`Unknown fragment "${part.name.value}".`);
      } else if (!part.name.value.startsWith('__')) {
        const field = fields[part.name.value];
        if (!field) {
          say(`Cannot query field "${part.name.value}" on type "${typeName}".`);
          // Without a field there is no type to check the arguments or subfields against.
          continue;
        }
        checkArguments(part, field);
        const type = getNamedType(field.type);
        if (isCompositeType(type) && part.selectionSet) check(type.name, part.selectionSet);
        else if (part.selectionSet)
          say(`Field "${field.name}" must not have a selection since type "${type}" has no subfields.`);
        else if (isCompositeType(type))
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
