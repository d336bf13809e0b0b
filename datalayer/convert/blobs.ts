/** Converts blob fields: their hash and size are part of the node, their body is a cached field. */
import type { Trace } from '../../core/trace';
import type { TData } from '../../protocol/service';
import type { GraphTransaction, NodeRef } from '../contracts/graph';
import { convertHashFromService } from './shared';

export interface BlobFields {
  localChangeTimestamp: number;
  hash: string;
  size: number;
  url: string | null;
}
/** The body is text where the service's object has it as text, else bytes. */
export type ServiceData = Omit<TData, 'body' | 'bodyHash'> & {
  bodyHash?: unknown;
  body?: unknown;
  url?: string | null;
};

/**
 * The hash decides about the rest. With no hash, a size or url that came along is dropped and the
 * result is the same as for null, so an object with only `size: 12` ends up with size 0.
 */
export function convertBlobFieldsFromService(data: ServiceData | null | undefined): BlobFields {
  const hash = data && convertHashFromService(data.bodyHash);
  return hash
    ? { localChangeTimestamp: 0, hash, size: data.size ?? 0, url: data.url ?? null }
    : { localChangeTimestamp: 0, hash: '', size: 0, url: null };
}
/**
 * Neither the url nor the timestamp counts, so a blob that merely got a new url is unchanged.
 */
export const hasBlobChanged = (a: Partial<BlobFields>, b: Partial<BlobFields>): boolean =>
  a.hash !== b.hash || a.size !== b.size;

export async function fillBlobCache(
  trc: Trace,
  tx: GraphTransaction,
  ref: NodeRef,
  name: string,
  { hash, size }: BlobFields,
  body: unknown,
): Promise<void> {
  const text = convertHashFromService(body);
  // A body without a hash isn't cached, since the entry must say which hash and size its text
  // belongs to.
  if (!hash || text === null) return;
  await tx.setNodeCachedField(trc, ref, `${name}.content`, text, {
    [`${name}.hash`]: hash,
    [`${name}.size`]: size,
  });
}

export async function updateBlobToGraph(
  trc: Trace,
  tx: GraphTransaction,
  data: ServiceData | null | undefined,
  ref: NodeRef,
  name: string,
  syncContext: string,
): Promise<void> {
  const fields = convertBlobFieldsFromService(data);
  await tx.updateNode(trc, syncContext, ref, { NodeFields: { [name]: fields } });
  // An empty text is still a body and goes on to the cache. If the body is missing, only the
  // node's fields are written and a cached text stays as it is.
  if (data?.body != null) await fillBlobCache(trc, tx, ref, name, fields, data.body);
}
