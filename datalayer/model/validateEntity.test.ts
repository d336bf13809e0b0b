/*
 * Checks that fitting data passes, that defaults are filled in on request, and that each kind of
 * failure gives its own message with details that name the cause.
 */
import { expect, test } from 'vitest';
import { validateDataAgainstSchema, validateEntity } from './validateEntity';
import { agentFromUserID } from './vantle';

const sized = { type: 'object', properties: { size: { type: 'number', default: 3 } }, required: ['size'] };

test('data that fits passes, with what was missing where that is asked for', () => {
  validateDataAgainstSchema('Agent', false, agentFromUserID(7));
  const data = {};
  validateDataAgainstSchema(sized, true, data);
  // The defaults are written into the object that was passed in, so the test looks at that and not
  // at a result.
  expect(data).toEqual({ size: 3 });
});

test.each([
  ['all that is wrong', 'Agent', {}, 'validation failed', /id.*type/],
  ['a missing field', sized, {}, 'validation failed', /size/],
  ['an unreadable schema', { type: 'nonsense' }, {}, 'schema compilation failed', /type/],
  [
    'a reference that leads nowhere',
    { $ref: 'Nowhere.schema.json' },
    {},
    'schema compilation failed',
    /Nowhere/,
  ],
])('%s is told', (_what, schema, data, message, details) => {
  // If nothing is thrown, this stays empty and the check of the message fails, so a missing error
  // can't go unnoticed.
  let failure: { message?: string; details?: unknown } = {};
  try {
    validateDataAgainstSchema(schema, false, data);
  } catch (error) {
    failure = error as typeof failure;
  }
  expect(failure.message).toBe(message);
  expect(String(failure.details)).toMatch(details);
});

test('an entity of a type without a schema is refused', () => {
  expect(() => validateEntity({ type: 'Nothing' }, false)).toThrow('failed to find schema');
});
