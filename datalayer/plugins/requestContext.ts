/** What most resolvers ask first. */
import { type GraphQLResolveInfo, getArgumentValues, Kind, type SelectionSetNode } from 'graphql';
import { NoUserError } from '../../core/errors';
import type { GraphDatabase, ResolverContext } from './types';

/** The account's graph; raises while nobody is signed in. */
export function validateDB(
  context: ResolverContext | null | undefined,
  message = 'No signed-in account',
): GraphDatabase {
  if (!context?.db) throw new NoUserError(message);
  return context.db;
}
/** The auth string of the signed-in user, null when there is none. */
export const retrieveAuthorizedToken = async (context: ResolverContext): Promise<string | null> =>
  (await validateDB(context).getAuthTokenAndState(context.trc, context.watcher))?.token ?? null;

/** The names of what a document asks for below the field that is being resolved. */
export function requestedFields(info: GraphQLResolveInfo | undefined): ReadonlySet<string> {
  const names = new Set<string>();
  const collect = (set: SelectionSetNode | undefined): void => {
    for (const part of set?.selections ?? [])
      if (part.kind === Kind.FIELD) names.add(part.name.value);
      else if (part.kind === Kind.INLINE_FRAGMENT) collect(part.selectionSet);
      else collect(info?.fragments[part.name.value]?.selectionSet);
  };
  for (const node of info?.fieldNodes ?? []) collect(node.selectionSet);
  return names;
}

/** The name of the list query around a field when it answers with all that it finds, else null. */
export function getUnboundedQuery(
  _context: ResolverContext,
  info: GraphQLResolveInfo | undefined,
): string | null {
  let root: GraphQLResolveInfo['path'] | undefined = info?.path;
  while (root?.prev) root = root.prev;
  if (!info || !root) return null;
  for (const node of info.operation.selectionSet.selections) {
    if (node.kind !== Kind.FIELD || (node.alias ?? node.name).value !== root.key) continue;
    const field = info.schema.getQueryType()?.getFields()[node.name.value];
    const isList = field?.args.some(({ name }) => name === 'pageInfo');
    if (!field || !isList) return null;
    const { pageInfo } = getArgumentValues(field, node, info.variableValues) as {
      pageInfo?: { pageSize?: number | null } | null;
    };
    return pageInfo?.pageSize ? null : node.name.value;
  }
  return null;
}
