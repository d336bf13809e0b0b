/** Tells the service which search results were opened. */
import type { Trace } from '../../../core/trace';
import type { AuthData } from '../../contracts/auth';
import type { ThriftComm } from '../../contracts/stores';
import { objectIDToServiceGuid, type SearchLogInfo, TSearchResultType } from '../requests';
import { searchLogInfoEncodeBase64 } from './logInfo';

export interface LogRequestArgs {
  eventType?: string | null;
  searchLogInfo?: Partial<SearchLogInfo> | null;
  selectedObjectType?: TSearchResultType | null;
  selectedObjectID?: string | null;
  selectTime?: number | null;
  exitTime?: number | null;
  autoSelected?: boolean | null;
  noteRank?: number | null;
}

/**
 * Drops null, undefined, empty text and 0, and writes the rest as text. false is kept: an
 * autoSelected of false is sent as "false", while a noteRank of 0 isn't sent.
 */
const filled = (values: Readonly<Record<string, unknown>>) =>
  Object.entries(values).flatMap(([name, value]) =>
    value === null || value === undefined || value === '' || value === 0
      ? []
      : [{ name, value: String(value) }],
  );

/**
 * Sends one event. An opened object without a type is taken for a note when its id is converted,
 * and without searchLogInfo the search_context is null, which filled then leaves out.
 */
export async function sendLogRequest(
  trc: Trace,
  thriftComm: ThriftComm,
  { token, urls }: AuthData,
  args: LogRequestArgs,
): Promise<true> {
  const { eventType, searchLogInfo, selectedObjectType, selectedObjectID } = args;
  // These defaults replace undefined, so a partial searchLogInfo still gives both texts for the
  // encoding below.
  const { searchGuid = '', searchStr = '' } = searchLogInfo ?? {};
  await thriftComm.getNoteStore(urls.noteStoreUrl).sendLogRequest(trc, token, {
    logRequestEvent: {
      eventType: eventType ?? null,
      properties: filled({
        client_time: args.selectTime,
        exit_time: args.exitTime,
        auto_selected: args.autoSelected,
        search_guid: searchGuid,
        rank: args.noteRank,
        item_guid:
          selectedObjectID &&
          objectIDToServiceGuid(selectedObjectID, selectedObjectType ?? TSearchResultType.NOTE),
        search_context: searchLogInfo && searchLogInfoEncodeBase64({ searchGuid, searchStr }),
      }),
      sensitiveProperties: filled({ query: searchStr }),
    },
  });
  // Reached once the service has accepted the call. A failure rejects instead, so false is not a
  // possible answer.
  return true;
}
