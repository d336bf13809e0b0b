/** Writes down what the data layer answers, so that every document of the UI can be checked against it. */
import { writeFileSync } from 'node:fs';
import { lexicographicSortSchema, printSchema } from 'graphql';
import { testClient } from '../datalayer/host/testClient';

const FILE = 'datalayer/engine/schema.graphql';
const { assembled } = await testClient('http://127.0.0.1:1');
const text = `${printSchema(lexicographicSortSchema(assembled.schema))}\n`;
await assembled.close();
writeFileSync(FILE, text);
console.log(`${FILE}: ${text.split('\n').length} lines`);
