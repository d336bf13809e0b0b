/** Files in fields of nodes, such as a board's background: the stored record, and the file's address. */
import { InvalidOperationError, NotFoundError, NoUserError } from '../../../core/errors';
import { keyStringForUserID } from '../../../core/ids';
import { PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { PluginContext, ResolverContext } from '../../contracts/plugins';
import { validateDB } from '../../engine/surface/requestContext';
import { always, schemaToGraphQLType } from '../../engine/surface/types';
import { BlobV2Schema } from '../../model/types/blob';
import { decodeAuthData } from '../../service/auth/authData';
import type { UrlMaker } from './blobs';

/**
 * Two types, so that a field set up without content doesn't offer it in the schema at all.
 */
const File = schemaToGraphQLType({ ...BlobV2Schema, content: 'string?' }, 'File', false);
const FileWithoutContent = schemaToGraphQLType(BlobV2Schema, 'FileWithoutContent', false);

interface ServiceHostResolver {
  /** Finds the host of a service that belongs to an account's host. */
  getServiceHostSkipCache(urlHost: string, service: 'File'): Promise<string>;
}
interface FileRecord {
  hash?: string | null;
  url?: string | null;
  path?: string | null;
}

/**
 * Returns a factory that makes a resolver entry for one field of one node type. The host is looked
 * up when an address is asked for and not at setup, since it depends on the signed-in account.
 */
export function FileResolverDI(
  hosts: ServiceHostResolver,
  makeUrl: UrlMaker | null,
  fixedHost?: string,
): PluginContext['fileResolver'] {
  const hostOf = async (context: ResolverContext): Promise<string> => {
    // A fixed host wins, and then neither the database nor the host resolver is asked.
    if (fixedHost) return fixedHost;
    const metadata = await validateDB(context).getSyncContextMetadata(context, PERSONAL_USER_CONTEXT);
    return hosts.getServiceHostSkipCache(decodeAuthData(metadata?.authToken ?? '').urlHost, 'File');
  };
  const urlOf = async (context: ResolverContext, nodeID: string, { hash, path }: FileRecord) => {
    const host = await hostOf(context);
    // The record stores only a path. Host and path are joined with nothing between them, so one of
    // them has to bring the separator.
    const url = `${host}${path}`;
    // Without a maker the service's own address is returned, and no current user is needed.
    if (!makeUrl) return url;
    const userID = await context.multiUserProvider.getCurrentUserID(context.trc, context.watcher);
    if (userID === null) throw new NoUserError('Missing current userID');
    return makeUrl(nodeID, hash ?? null, url, keyStringForUserID(userID), host);
  };
  return (nodeType, field, withContent) => ({
    type: withContent ? File : FileWithoutContent,
    ...always,
    args: {},
    async resolve({ id }: { id: string }, _args: never, context) {
      const node = await validateDB(context).getNode(context, { id, type: nodeType });
      if (!node) throw new NotFoundError(id, 'Blob not found');
      const file = node.NodeFields[field] as FileRecord | null | undefined;
      // The order matters: the url function must follow the record, or a stored url would replace
      // it. Without a path no function is added, and a stored url stays. A null record spreads to
      // nothing, so the result is an object without stored fields and not null.
      return {
        ...file,
        // Functions, so that they run only if the query selects the field.
        ...(file?.path && { url: (_: unknown, own: ResolverContext) => urlOf(own, id, file) }),
        ...(withContent && {
          // Throws only when a query selects content. The other fields of the file still resolve.
          content() {
            throw new InvalidOperationError('Unable to resolve content at this time');
          },
        }),
      };
    },
  });
}
