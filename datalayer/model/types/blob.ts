import type { CachedFieldDef, Schema } from '../../contracts/graph';

/** Text or binary data of a node. The node has its hash and size; the data itself is a cached field. */
export const BlobBaseSchema = {
  localChangeTimestamp: 'timestamp',
  hash: 'string',
  size: 'number',
} as const satisfies Schema;
export const BlobSchema = { ...BlobBaseSchema, url: 'url?' } as const satisfies Schema;
export const BlobV2Schema = {
  ...BlobSchema,
  id: 'ID?',
  format: 'string?',
  version: 'number?',
  path: 'string?',
} as const satisfies Schema;
export const BlobV2SchemaWithContent = { ...BlobV2Schema, content: 'string' } as const satisfies Schema;

/** The cached data of a blob. It is valid only for the hash and size with which it was stored. */
export const BlobCache = (field: string, lookasideThreshold: number): Record<string, CachedFieldDef> => ({
  [`${field}.content`]: {
    type: 'string',
    allowStale: false,
    dependentFields: [`${field}.hash`, `${field}.size`],
    lookasideThreshold,
  },
});
