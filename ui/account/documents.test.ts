/*
 * Validates the text of each exported document against the data layer's schema, so an unknown
 * field or argument fails here.
 */
import { readFileSync } from 'node:fs';
import { buildSchema, parse, validate } from 'graphql';
import { expect, test } from 'vitest';
import * as documents from './documents';

const schema = buildSchema(readFileSync('datalayer/engine/schema.graphql', 'utf8'));

test.each(Object.entries(documents))('the data layer understands %s', (_, { text }) => {
  expect(validate(schema, parse(text))).toEqual([]);
});
