/** Searches for messages of the work chat on the service. */
import type { Trace } from '../../../core/trace';
import { termsOf, writeToken } from '../../../protocol/search';
import { fittingSearch } from '../../../protocol/service';
import type { AuthData } from '../../contracts/auth';
import { CoreEntityTypes } from '../../contracts/constants';
import type { ThriftComm } from '../../contracts/stores';
import { convertGuidFromService } from '../../convert/registry';
import {
  emptyResultGroup,
  emptySearchExResult,
  findResultSpec,
  getSearchString,
  type SearchExArgs,
  type SearchExResult,
  SearchExTextField,
  TSearchResultType,
} from '../requests';

const { MESSAGE } = TSearchResultType;

/** Messages have neither notebooks nor tags, so only the words of a search are used. All of them must occur. */
export class QDMessageQueryParser {
  /**
   * Drops terms with a prefix and marks excluded words with a minus: a term with a prefix, the
   * word plan and the excluded word draft leave plan and -draft, each written by writeToken. Gives
   * null if no words are left.
   */
  parse(text: string): string | null {
    const words = termsOf(text)
      .terms.filter(({ prefix }) => !prefix)
      .map(({ value, isExcluded }) => `${isExcluded ? '-' : ''}${writeToken({ prefix: '', value })}`);
    return fittingSearch(words.join(' ')) || null;
  }
}

/**
 * Gives a result without groups, and asks nothing of the service, if messages aren't wanted, if
 * just names are searched, or if the parser finds no usable words. Otherwise the result has
 * exactly one group, even if it is empty.
 */
export async function onlineMessageSearch(
  trc: Trace,
  thriftComm: ThriftComm,
  { token, urls }: AuthData,
  args: SearchExArgs,
): Promise<SearchExResult> {
  const result = emptySearchExResult();
  const spec = findResultSpec(args, MESSAGE);
  if (!spec || spec.textSearchField === SearchExTextField.NAME) return result;
  const query = new QDMessageQueryParser().parse(getSearchString(args));
  if (!query) return result;
  // Used both as the offset of the request and as the startIndex of the group, so that the two
  // agree.
  const afterOffset = spec.startIndex ?? 0;
  const { messages } = await thriftComm
    .getMessageStore(urls.messageStoreUrl)
    .findMessages(
      trc,
      token,
      { query, sortField: 'body', reverse: spec.ascending ?? false },
      { includeBody: false, includeAttachments: false, includeDestinationIdentityIds: false },
      spec.maxResults ?? 0,
      { afterOffset },
    );
  // Bodies aren't requested in full, so label may be empty. The check against null, not for
  // truthiness, lets an id of 0 be converted like others.
  const results = (messages ?? []).map(({ id, body }) => ({
    type: MESSAGE,
    id: id == null ? '' : convertGuidFromService(String(id), CoreEntityTypes.Message),
    label: body ?? '',
    score: null,
    searchFilter: null,
    highlight: null,
  }));
  // The total is the number of messages in this answer, not of all matches on the service.
  result.results.push({
    ...emptyResultGroup(MESSAGE),
    results,
    totalResultCount: results.length,
    startIndex: afterOffset,
  });
  return result;
}
