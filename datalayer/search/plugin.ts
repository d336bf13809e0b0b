/** Searches. The service answers them if it can be reached, else the index on the device does. */
import { InternalError, RetryError } from '../../core/errors';
import { createLogger, type Logger } from '../../core/logger';
import type { Files, NativeSearchEngine } from '../../host/types';
import type { VelloraEvent } from '../../protocol/bridge';
import { fittingSearch } from '../../protocol/service';
import type { AuthData } from '../contracts/auth';
import { CoreEntityTypes } from '../contracts/constants';
import type { Plugin, ResolverContext, ResolverEntry } from '../contracts/plugins';
import { dependencyKey } from '../engine/graph/dependencies';
import { retrieveAuthorizedToken } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { always, operation } from '../engine/surface/types';
import { forgetShareAcceptMetadata, recordShareAcceptMetadata } from '../plugins/noteFetch/shareMetadata';
import { decodeAuthData } from '../service/auth/authData';
import { OfflineSearchIndexActivity } from '../sync/maintenance';
import { QDSearchEngineNative } from './engine/qdSearchEngine';
import { SearchProcessor } from './indexing/processor';
import { SearchIndexNotificationChangeReceiver, SearchStorageChangeReceiver } from './indexing/receivers';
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
  getSearchString,
  LocalSearchMode,
  type SearchExArgs,
  type SearchExResult,
  SearchExTextField,
  selectResultGroup,
  selectResultGroups,
  setDefaults,
  TSearchResultType,
} from './requests';
import { Searcher } from './searcher';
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

const logger = createLogger('search');
const { HISTORY, TEXT, NOTE, NOTEBOOK, WORKSPACE, TAG, AUTHOR, CONTAINS, STACK, MESSAGE } = TSearchResultType;
/**
 * The kinds that mixedSearch asks for in one request. Messages aren't among them because they take
 * their own way, and stacks are added just for suggestions from the device.
 */
const onlineGroups = new Set([HISTORY, TEXT, NOTE, NOTEBOOK, WORKSPACE, TAG, AUTHOR, CONTAINS]);
const offlineSuggestGroups = new Set([...onlineGroups, STACK]);
/** How long a search waits for the service if the device has everything, too. */
const SERVICE_PATIENCE_MS = 3000;
/** How soon the service is asked again after the device has answered instead. */
const SERVICE_RETRY_MS = 30_000;
/** How soon the service is asked again while the device's index is too far behind to tell what is new. */
const INDEXATION_RETRY_MS = 2000;

/** The index of the current account. */
interface DeviceSearch {
  /**
   * Engine, searcher and processor belong together and are replaced as one object. Comparing that
   * object therefore tells whether the account has changed during a wait.
   */
  engine: QDSearchEngineNative;
  searcher: Searcher;
  processor: SearchProcessor;
}

async function personalAuth(context: ResolverContext): Promise<AuthData> {
  return decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
}
/** Members of a business search with its token, which also finds their own notes. */
const serviceAuth = (auth: AuthData): AuthData => auth.vaultAuth ?? auth;

function followDevice({ watcher }: ResolverContext): void {
  watcher?.dependOn(dependencyKey.deviceSearch);
}

/**
 * Lets a slow answer fail with a RetryError, the same kind of error that lets the device step in.
 * The request itself isn't cancelled; a late answer is ignored.
 */
async function inTime<T>(answer: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    const error = new RetryError('The service takes too long for a search', SERVICE_RETRY_MS);
    // The third argument is handed to reject when the time is up.
    timer = setTimeout(reject, SERVICE_PATIENCE_MS, error);
  });
  // Clears the timer whichever side wins, so that none is left running after a quick answer.
  return Promise.race([answer, tooLate]).finally(() => clearTimeout(timer));
}

/** Leaves out notes that are in the trash here, which the service may not know yet. */
async function withoutTrash(
  context: ResolverContext,
  search: Promise<SearchExResult>,
): Promise<SearchExResult> {
  const found = await search;
  const group = found.results.find(({ type }) => type === NOTE);
  // Without a local database there is nothing to compare with, so the answer stays as it is.
  if (!context.db || !group) return found;
  const ids = group.results.map(({ id }) => id);
  // The watcher is taken out so that looking up these notes doesn't make the search depend on each
  // of them.
  const notes = await context.db.batchGetNodes({ ...context, watcher: null }, CoreEntityTypes.Note, ids);
  // Matches by position, so notes must come back in the order of ids. A note that isn't known here
  // is kept.
  const left = group.results.filter((_, i) => !notes[i]?.NodeFields.deleted);
  // Has to run before the list is replaced, as it needs the old length. With a total of 40 and 10
  // results, of which 2 are in the trash, 38 remain.
  group.totalResultCount -= group.results.length - left.length;
  group.results = left;
  return found;
}

/** Decides who answers a search: the service if it can be reached, else the device. */
class SearchResolvers {
  /**
   * Null until storage is set up, after a reset, and for good without an engine. Methods that wait
   * copy it first or check it again.
   */
  device: DeviceSearch | null = null;

  /**
   * Asks the service first. If that fails in a way that permits it, the device answers; otherwise
   * the error reaches the caller. An empty searchStr is allowed, a missing one is not.
   */
  async search(context: ResolverContext, args: SearchArgs): Promise<SearchResult> {
    if (args.searchStr == null) throw new Error('Missing searchStr for searchResolver');
    const auth = serviceAuth(await personalAuth(context));
    // Registered before the request, so that the query is also followed when the request fails.
    context.watcher?.dependOn(dependencyKey.serviceSearch);
    try {
      return await onlineSearch(context.trc, context.thriftComm, auth, args);
    } catch (error) {
      const device = await this.inPlaceOfService(context, error, args.searchStr);
      logger.debug('searchResolver offline mode');
      return device.searcher.search(args.searchStr);
    }
  }

  /**
   * Suggestions don't fall back on the device here: an unreachable service gives an empty list,
   * and other errors are passed on.
   */
  async suggest(context: ResolverContext, args: SuggestArgs): Promise<SuggestResult> {
    const auth = serviceAuth(await personalAuth(context));
    try {
      return await onlineSuggest(context.trc, context.thriftComm, auth, args);
    } catch (error) {
      if (error instanceof RetryError) return { results: [], searchLogInfo: null };
      throw error;
    }
  }

  /**
   * A strictly local search never asks the service, and is empty if there is no device index. Any
   * other search tries the service and the device together in mixedSearch, then the device alone
   * if that fails with a RetryError.
   */
  async searchEx(context: ResolverContext, args: SearchExArgs): Promise<SearchExResult> {
    const personal = await personalAuth(context);
    if (getLocalSearchMode(args) === LocalSearchMode.Strict) {
      followDevice(context);
      return this.device ? this.offlineSearchEx(personal, args) : emptySearchExResult();
    }
    try {
      const answer = this.mixedSearch(context, personal, args);
      // The time limit applies only when the device could answer equally well. Otherwise a slow
      // answer from the service is still better than an incomplete one.
      return await (this.knowsAsMuch(args) ? inTime(answer) : answer);
    } catch (error) {
      // Called for its checks, its watching and its errors; the device it returns isn't needed,
      // because offlineSearchEx reads the current one.
      await this.inPlaceOfService(context, error, getSearchString(args));
      return this.offlineSearchEx(personal, args);
    }
  }

  /**
   * Lets the device answer if the service can't be reached, unless the search contains filters that only the service
   * knows, or the index can't be loaded: "nothing found" would be wrong.
   */
  private async inPlaceOfService(
    context: ResolverContext,
    error: unknown,
    text: string,
  ): Promise<DeviceSearch> {
    // Errors other than RetryError don't mean that the service is out of reach, so they go on to
    // the caller.
    if (!(error instanceof RetryError)) throw error;
    followDevice(context);
    // Set before the checks below, so that the query is tried again even if the device can't
    // answer and the error is thrown.
    context.watcher?.triggerAfterTime(SERVICE_RETRY_MS);
    // Keeps the device of this moment for the comparison after the wait.
    const { device } = this;
    if (!device || device.engine.isForServiceAlone(text)) throw error;
    const canAnswer = await device.processor.prepareSearch(context.trc);
    // Another account may have become the current one meanwhile.
    if (!canAnswer || device !== this.device) throw error;
    return device;
  }
  /**
   * True if indexing has finished, and the search neither asks for similar things nor needs the
   * service. Without a device the first comparison is already false.
   */
  private knowsAsMuch(args: SearchExArgs): boolean {
    return (
      this.device?.processor.isInitialIndexationFinished() === true &&
      !args.queryContext &&
      !this.device.engine.isForServiceAlone(getSearchString(args))
    );
  }
  /**
   * Collects one search for the general groups and one for messages, which run side by side, and
   * lets combineResults join them. A failure of the service rejects here and is handled in
   * searchEx.
   */
  private async mixedSearch(
    context: ResolverContext,
    personal: AuthData,
    args: SearchExArgs,
  ): Promise<SearchExResult> {
    const { trc, thriftComm, watcher } = context;
    // Used for the general groups and for similar things. The online search for messages below
    // gets the personal data instead.
    const auth = serviceAuth(personal);
    const { text, url, noteID } = args.queryContext ?? {};
    // A search for similar things is answered by the service alone, and the other groups aren't
    // looked at. A queryContext with nothing in it continues as an ordinary search.
    if (text || url || noteID) return onlineRelatedWithExArgs(trc, thriftComm, auth, args);
    const { device } = this;
    const searches: Promise<SearchExResult>[] = [];
    const first = selectResultGroups(args, onlineGroups);
    if (first) {
      // What isMetadataQuery accepts is answered by the device even when the service can be
      // reached, but not before the first indexation is done. That state is read after the wait,
      // so it is current.
      if (
        device &&
        (await device.searcher.isMetadataQuery(first)) &&
        device.processor.isInitialIndexationFinished()
      ) {
        followDevice(context);
        searches.push(device.searcher.searchExOneType(first, NOTE));
      } else {
        watcher?.dependOn(dependencyKey.serviceSearch);
        // Local changes are in the index first, and the service finds them once they have been sent.
        const isIndexed = device?.processor.isInitialIndexationFinished() === true;
        // With a complete index, changes on the device start the search again. Without one, the
        // timer does it, and with no device neither is needed.
        if (isIndexed) followDevice(context);
        // While a long indexation is running, following each of its steps would ask the service several times a second.
        else if (device) watcher?.triggerAfterTime(INDEXATION_RETRY_MS);
        // Follows the sending of local changes if some are waiting, or if the index can't yet show
        // them. Once they are sent, the service's answer may differ.
        if (!isIndexed || context.db?.unsentChanges(null).length) watcher?.dependOn(dependencyKey.unsent);
        const found = onlineSearchEx(trc, thriftComm, auth, first, recordShareAcceptMetadata);
        // A search that must go to the service alone keeps its notes from the trash. Without a
        // device this is undefined, so the trash is filtered out.
        const wantsTrash = device?.engine.isForServiceAlone(getSearchString(args));
        const living = wantsTrash ? found : withoutTrash(context, found);
        // Adding unsent notes needs a finished index, since they are looked up there. It works on
        // the list from which the trash has already been taken.
        searches.push(device && isIndexed ? this.withUnsent(context, device, first, living) : living);
      }
    }
    const messages = selectResultGroup(args, MESSAGE);
    // With a device, messages are searched there even when the service can be reached.
    if (messages && device) {
      followDevice(context);
      // Not awaited here, so the message search doesn't hold up the return of the other searches.
      // The search follows whether or not prepareSearch reports that the index can answer.
      const isReady = device.processor.prepareSearch(trc);
      searches.push(isReady.then(() => device.searcher.searchExOneType(messages, MESSAGE)));
    } else if (messages) searches.push(onlineMessageSearch(trc, thriftComm, personal, messages));
    return combineResults(args, searches);
  }

  /** Adds local changes that haven't reached the service yet, which may take a while. */
  private async withUnsent(
    { db }: ResolverContext,
    { searcher }: DeviceSearch,
    args: SearchExArgs,
    search: Promise<SearchExResult>,
  ): Promise<SearchExResult> {
    // Read before waiting for the service. A change that is sent during the wait may be missing
    // from the answer, and would be lost here if the set were read afterwards.
    const unsent = new Set(db?.unsentChanges(null).flatMap(({ nodes }) => nodes));
    const found = await search;
    const group = found.results.find(({ type }) => type === NOTE);
    // Without a group for notes there is no place to add them, and without unsent changes the
    // second search can be spared.
    if (!group || unsent.size === 0) return found;
    const [here] = (await searcher.searchExOneType(args, NOTE)).results;
    const known = new Set(group.results.map(({ id }) => id));
    // Takes notes that match on the device, have unsent changes and aren't in the service's list,
    // which prevents duplicates.
    const missing = here?.results.filter(({ id }) => unsent.has(id) && !known.has(id)) ?? [];
    // Puts them in front. If the service gave 10 of 25 notes and 2 are missing, the list grows to
    // 12 and the total to 27.
    group.results.unshift(...missing);
    group.totalResultCount += missing.length;
    return found;
  }

  /**
   * Runs up to three searches on the device: one for names in the suggestion groups, and one each
   * for the contents of notes and messages. combineResults joins them.
   */
  private async offlineSearchEx(personal: AuthData, args: SearchExArgs): Promise<SearchExResult> {
    if (!this.device) throw new InternalError('Offline search is not available');
    const { searcher } = this.device;
    // Changes args in place, so it has to come before the groups are selected from them.
    setDefaults(args);
    const names = selectResultGroups(args, offlineSuggestGroups, SearchExTextField.NAME);
    const searches = names ? [searcher.suggest(names, personal)] : [];
    for (const type of [NOTE, MESSAGE]) {
      const ofType = selectResultGroup(args, type, SearchExTextField.ALL);
      if (ofType) searches.push(searcher.searchExOneType(ofType, type));
    }
    return combineResults(args, searches);
  }

  /**
   * There is no fallback on the device: if the service can't be reached, the error goes to the
   * caller.
   */
  async sendLogRequest(context: ResolverContext, args: LogRequest | null): Promise<{ success: boolean }> {
    if (!args) throw new InternalError('Missing args for send log operation');
    const auth = serviceAuth(await personalAuth(context));
    return { success: await sendLogRequest(context.trc, context.thriftComm, auth, args) };
  }

  /**
   * Detaches the indexation first, so that no new run can begin through it, then stops the
   * processor and lets go of the device. Can be called when nothing has been set up.
   */
  reset(): void {
    OfflineSearchIndexActivity.setupIndexation(null);
    this.device?.processor.stop();
    this.device = null;
    forgetShareAcceptMetadata();
  }
}

/**
 * Returns a copy with the fitted text and leaves the argument alone. A missing or empty searchStr
 * is passed on, so that search can still tell the two apart.
 */
const fitting = <T extends { searchStr?: string | null }>(asked: T): T =>
  asked.searchStr ? { ...asked, searchStr: fittingSearch(asked.searchStr) } : asked;

const queriesOf = (resolvers: SearchResolvers): Record<string, ResolverEntry> => ({
  Search: {
    ...always,
    ...operation(SearchSchema, SearchSchemaArgs, (args, context) => resolvers.search(context, fitting(args))),
  },
  Suggest: {
    ...always,
    ...operation(SuggestSchema, SuggestSchemaArgs, (args, context) =>
      resolvers.suggest(context, fitting(args)),
    ),
  },
  SearchEx: {
    type: SearchExSchema,
    args: SearchExSchemaArgs,
    extensions: { ...always.extensions, possibleTypes: searchExItemTypes },
    // The text lies one level deeper here, in query, so the arguments are copied around it. A
    // missing query stays missing.
    resolve: (_parent, args: SearchExArgs, context) =>
      resolvers.searchEx(context, { ...args, query: args.query && fitting(args.query) }),
  },
});

type SearchEngineProvider = (logger: Logger) => QDSearchEngineNative;
/**
 * Takes the native engine now and the logger later, so that a new QDSearchEngineNative is made
 * each time storage is set up.
 */
export const provideNativeSearchEngine =
  (native: NativeSearchEngine): SearchEngineProvider =>
  (engineLogger) =>
    new QDSearchEngineNative(native, engineLogger);
/**
 * Gives each user a folder of their own: for the directory /docs and user 42 it is
 * /docs/search-42.
 */
export const searchFolderOf = ({ documentsDir }: Files, userID: number): string =>
  `${documentsDir}/search-${userID}`;

interface SearchPluginDeps {
  files: Files;
  emitEvent(event: VelloraEvent): void;
}

/** Without an engine, the service answers all searches. */
export function getQDSearchPlugin(provideEngine: SearchEngineProvider | null, di: SearchPluginDeps): Plugin {
  // Shared by the queries, the mutation and the storage setup below. The queries can be defined
  // before there is a device, because they look it up when they run.
  const resolvers = new SearchResolvers();
  return {
    name: 'QDSearch',
    defineQueries: () => queriesOf(resolvers),
    defineMutators: () => ({
      SendLogRequest: {
        type: GenericMutationResult,
        args: LogRequestArgs,
        resolve: (_parent, args, context) => resolvers.sendLogRequest(context, args),
      },
    }),
    async defineStorageAccess(access) {
      // Stops the work for the previous account and drops its index before anything is made for
      // the new one.
      resolvers.reset();
      if (provideEngine) {
        const engine = provideEngine(logger);
        logger.debug(`SearchEngine: type:${engine.getEngineType()}; version:${engine.getVersion()}`);
        const processor = new SearchProcessor({
          userID: access.userID,
          graph: access.graph,
          // Passed as functions, so that they reach into access when they are called and not while
          // the processor is being built.
          tellChanges: () => access.tellChanges(),
          storage: () => access.getLocalKeyValStorage(),
          engine,
          folderOf: (userID) => searchFolderOf(di.files, userID),
        });
        // Searcher and processor get the same engine, so searches see what the processor has
        // indexed.
        resolvers.device = { engine, searcher: new Searcher(engine), processor };
        OfflineSearchIndexActivity.setupIndexation((trc, syncDI, params) =>
          processor.process(trc, syncDI, params),
        );
        // Passes storage changes to the processor, and is therefore added only if there is an
        // engine.
        access.addChangeHandler(new SearchStorageChangeReceiver(processor));
      }
      // Added with or without an engine, as it needs nothing but the plugin's own dependencies.
      access.addChangeHandler(new SearchIndexNotificationChangeReceiver(di));
    },
    // Ends like a change of account, but without a new setup afterwards.
    destructor: async () => resolvers.reset(),
  };
}
