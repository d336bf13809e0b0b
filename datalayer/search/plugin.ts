/** Searches. The service answers them; what only the device can answer comes from its own index. */
import { InternalError, RetryError } from '../../core/errors';
import type { AuthData } from '../contracts/auth';
import type { Plugin, ResolverContext, ResolverEntry } from '../contracts/plugins';
import { retrieveAuthorizedToken } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { always } from '../engine/surface/types';
import { forgetShareAcceptMetadata, recordShareAcceptMetadata } from '../plugins/noteFetch/shareMetadata';
import { decodeAuthData } from '../service/auth/authData';
import {
  type LogRequestArgs as LogRequest,
  onlineMessageSearch,
  onlineRelatedWithExArgs,
  onlineSearch,
  onlineSearchEx,
  onlineSuggest,
  type SearchArgs,
  type SearchResult,
  type SuggestArgs,
  type SuggestResult,
  sendLogRequest,
} from './online';
import {
  combineResults,
  emptySearchExResult,
  getLocalSearchMode,
  LocalSearchMode,
  type SearchExArgs,
  type SearchExResult,
  selectResultGroup,
  selectResultGroups,
  TSearchResultType,
} from './requests';
import {
  LogRequestArgs,
  SearchExSchema,
  SearchExSchemaArgs,
  SearchSchema,
  SearchSchemaArgs,
  SuggestSchema,
  SuggestSchemaArgs,
  searchExItemTypes,
} from './surface';

const { HISTORY, TEXT, NOTE, NOTEBOOK, WORKSPACE, TAG, AUTHOR, CONTAINS, MESSAGE } = TSearchResultType;
const onlineGroups = new Set([HISTORY, TEXT, NOTE, NOTEBOOK, WORKSPACE, TAG, AUTHOR, CONTAINS]);

async function personalAuth(context: ResolverContext): Promise<AuthData> {
  return decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
}
/** Notes of a business are searched with its own token, which finds the person's, too. */
const serviceAuth = (auth: AuthData): AuthData => auth.vaultAuth ?? auth;

async function search(context: ResolverContext, args: SearchArgs): Promise<SearchResult> {
  if (args.searchStr == null) throw new Error('Missing searchStr for searchResolver');
  return onlineSearch(context.trc, context.thriftComm, serviceAuth(await personalAuth(context)), args);
}

async function suggest(context: ResolverContext, args: SuggestArgs): Promise<SuggestResult> {
  const auth = serviceAuth(await personalAuth(context));
  try {
    return await onlineSuggest(context.trc, context.thriftComm, auth, args);
  } catch (error) {
    if (error instanceof RetryError) return { results: [], searchLogInfo: null };
    throw error;
  }
}

async function mixedSearch(
  { trc, thriftComm }: ResolverContext,
  personal: AuthData,
  args: SearchExArgs,
): Promise<SearchExResult> {
  const auth = serviceAuth(personal);
  const { text, url, noteID } = args.queryContext ?? {};
  if (text || url || noteID) return onlineRelatedWithExArgs(trc, thriftComm, auth, args);
  const searches: Promise<SearchExResult>[] = [];
  const first = selectResultGroups(args, onlineGroups);
  if (first) searches.push(onlineSearchEx(trc, thriftComm, auth, first, recordShareAcceptMetadata));
  const messages = selectResultGroup(args, MESSAGE);
  if (messages) searches.push(onlineMessageSearch(trc, thriftComm, personal, messages));
  return combineResults(args, searches);
}

async function searchEx(context: ResolverContext, args: SearchExArgs): Promise<SearchExResult> {
  const personal = await personalAuth(context);
  if (getLocalSearchMode(args) === LocalSearchMode.Strict) return emptySearchExResult();
  return mixedSearch(context, personal, args);
}

async function logRequest(context: ResolverContext, args: LogRequest | null): Promise<{ success: boolean }> {
  if (!args) throw new InternalError('Missing args for send log operation');
  const auth = serviceAuth(await personalAuth(context));
  return { success: await sendLogRequest(context.trc, context.thriftComm, auth, args) };
}

const queries: Record<string, ResolverEntry> = {
  Search: {
    type: SearchSchema,
    ...always,
    args: SearchSchemaArgs,
    resolve: (_parent, args, context) => search(context, args),
  },
  Suggest: {
    type: SuggestSchema,
    ...always,
    args: SuggestSchemaArgs,
    resolve: (_parent, args, context) => suggest(context, args),
  },
  SearchEx: {
    type: SearchExSchema,
    args: SearchExSchemaArgs,
    extensions: { ...always.extensions, possibleTypes: searchExItemTypes },
    resolve: (_parent, args, context) => searchEx(context, args),
  },
};

export const getQDSearchPlugin = (): Plugin => ({
  name: 'QDSearch',
  defineQueries: () => queries,
  defineMutators: () => ({
    SendLogRequest: {
      type: GenericMutationResult,
      args: LogRequestArgs,
      resolve: (_parent, args, context) => logRequest(context, args),
    },
  }),
  async destructor() {
    forgetShareAcceptMetadata();
  },
});
