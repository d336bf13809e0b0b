/** Writes down the data layer's schema, so that the type checker knows the queries of the UI. */
import { writeFileSync } from 'node:fs';
import { testClient } from '../datalayer/host/testClient';
import { schemaFiles } from './schemaFiles';

const { assembled } = await testClient('http://127.0.0.1:1');
const files = schemaFiles(assembled.schema);
await assembled.close();
for (const [path, text] of Object.entries(files)) {
  writeFileSync(path, text);
  console.log(`${path}: ${text.split('\n').length} lines`);
}
