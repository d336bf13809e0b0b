/*
 * Makes the schema files anew from the data layer's schema and compares each with the text on
 * disk. The test fails with the paths that differ.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { testClient } from '../datalayer/host/testClient';
import { schemaFiles } from './schemaFiles';

test('what is written down of the schema is what the data layer answers', async () => {
  const { assembled } = await testClient('http://127.0.0.1:1');
  const files = Object.entries(schemaFiles(assembled.schema));
  await assembled.close();
  const old = files.filter(([path, text]) => readFileSync(path, 'utf8') !== text).map(([path]) => path);
  expect(old, 'npm run schema writes them anew').toEqual([]);
});
