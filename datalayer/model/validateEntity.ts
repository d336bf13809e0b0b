/** Validates data that is sent to the stream or comes from it. */
import Ajv, { type AnySchemaObject, type ValidateFunction } from 'ajv';
import { ValidationError } from '../../core/errors';
import { ClientVantleTypes } from './vantle';

/** By name. The schema of an entity is named after its type, followed by "Entity". */
export const SchemaMap: Readonly<Record<string, AnySchemaObject>> = {
  Agent: {
    type: 'object',
    properties: { id: { type: 'string' }, type: { enum: Object.values(ClientVantleTypes.AgentType) } },
    required: ['id', 'type'],
  },
};
const idOf = (name: string) => `${name}.schema.json`;
export const SchemaArray: readonly AnySchemaObject[] = Object.entries(SchemaMap).map(([name, schema]) => ({
  ...schema,
  $id: idOf(name),
}));

// Created on first use: they are expensive, and many runs need none.
const validators = new Map<boolean, Ajv>();
function validator(useDefaults: boolean): Ajv {
  let made = validators.get(useDefaults);
  if (!made) {
    made = new Ajv({ schemas: [...SchemaArray], allErrors: true, validateSchema: true, useDefaults });
    validators.set(useDefaults, made);
  }
  return made;
}

const INLINE = '<inline schema>';
export function validateDataAgainstSchema(
  schema: string | AnySchemaObject,
  useDefaults: boolean,
  data: unknown,
): void {
  const ajv = validator(useDefaults);
  const name = typeof schema === 'string' ? schema : INLINE;
  let validate: ValidateFunction | undefined;
  try {
    validate = typeof schema === 'string' ? ajv.getSchema(idOf(schema)) : ajv.compile(schema);
  } catch (error) {
    throw new ValidationError(name, 'schema compilation failed', error);
  }
  if (!validate) throw new ValidationError(name, 'failed to find schema', name);
  if (!validate(data)) throw new ValidationError(name, 'validation failed', ajv.errorsText(validate.errors));
}
export const validateEntity = (entity: { type: string }, useDefaults: boolean): void =>
  validateDataAgainstSchema(`${entity.type}Entity`, useDefaults, entity);
