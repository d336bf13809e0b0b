/*
 * Renders every enum of the GraphQL schema, apart from the built-in ones starting with `__`, as a
 * const object with a union type of its values, and compares the text with the snapshot file, so a
 * schema change that alters an enum fails the test until the snapshot is updated.
 */
import { readFileSync } from 'node:fs';
import { buildSchema, isEnumType } from 'graphql';
import { expect, test } from 'vitest';

/** Names under which the UI knows some of the data layer's enums. */
const known: Record<string, string> = {
  AdaptiveDownsyncType: 'AdaptiveDownsyncTypeEnum',
  SyncProgressType: 'SyncProgressTypeEnum',
  WorkspaceAccessStatus: 'WorkspaceAccessStatusEnum',
};
const nameOf = (type: string) =>
  known[type] ?? type.replace(/_(\w)/, (_, letter: string) => `_${letter.toUpperCase()}`);
/**
 * A value with any lower-case letter keeps its inner capitals, others are lowered first:
 * `READ_ONLY` and `readOnly` both become `ReadOnly`.
 */
const memberOf = (value: string) =>
  (/[a-z]/.test(value) ? value : value.toLowerCase()).replace(/(?:^|_)(\w)/g, (_, letter: string) =>
    letter.toUpperCase(),
  );

// `vitest -u` writes the file anew after the schema has changed.
test('the enums are those of the schema', async () => {
  const schema = buildSchema(readFileSync('datalayer/engine/schema.graphql', 'utf8'));
  const enums = Object.values(schema.getTypeMap())
    .filter((type) => isEnumType(type) && !type.name.startsWith('__'))
    .map((type) => {
      const members = (isEnumType(type) ? type.getValues() : [])
        .map(({ name }) => `  ${memberOf(name)}: '${name}',\n`)
        .join('');
      const name = nameOf(type.name);
      return `export const ${name} = {\n${members}} as const;\nexport type ${name} = (typeof ${name})[keyof typeof ${name}];\n`;
    });
  const text = `// Written from the data layer's schema by schemaEnums.test.ts.\n${enums.join('\n')}`;
  await expect(text).toMatchFileSnapshot('./schemaEnums.generated.ts');
});
