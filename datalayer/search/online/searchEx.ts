/** Searches for several kinds of things at once, and for similar things, on the service. */
import { InternalError } from '../../../core/errors';
import { isRecord } from '../../../core/immutable';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import { type AuthData, AuthServiceLevel } from '../../contracts/auth';
import { CoreEntityTypes } from '../../contracts/constants';
import type { ThriftComm } from '../../contracts/stores';
import { convertGuidToService } from '../../convert/registry';
import type { ShareAcceptMetadata } from '../../plugins/noteFetch/shareMetadata';
import {
  composeSearchFilterString,
  emptySearchExResult,
  getSearchString,
  type SearchExArgs,
  type SearchExItem,
  type SearchExResult,
  serviceGuidToObjectID,
  TSearchResultType,
} from '../requests';

const logger = createLogger('search');
const { NOTE, NOTEBOOK, TAG, AUTHOR } = TSearchResultType;

/** For a shared note, what is needed to join it. */
interface SharedNote extends SearchExItem {
  /**
   * These come from the JSON of a suggestion, so any of them may be missing. The shard may be a
   * number or a text.
   */
  isShared?: boolean;
  shardId?: string | number | null;
  containerId?: string | null;
}

/** The service puts the groups into an attribute of its answer, and their contents into the suggestions. */
export async function onlineSearchEx(
  trc: Trace,
  thriftComm: ThriftComm,
  { token, urls }: AuthData,
  args: SearchExArgs,
  storeShareAcceptMetadata: (noteID: string, metadata: ShareAcceptMetadata) => void,
): Promise<SearchExResult> {
  // The complete arguments travel as JSON in an attribute, while query holds just the text of the
  // search.
  const answer = await thriftComm.getNoteStore(urls.noteStoreUrl).findSearchSuggestionsV2(trc, token, {
    query: getSearchString(args),
    contextFilter: { includeAllReadableWorkspaces: true },
    customAttributes: [{ name: 'SearchExQuery', value: JSON.stringify(args) }],
  });
  // Starts from an empty result and replaces the parts that the answer has. If the attribute is
  // missing or can't be parsed, there are no groups, and the suggestions below find no place.
  const result = emptySearchExResult();
  const attribute = answer.customAttributes?.find(({ name }) => name === 'SearchExResult')?.value;
  const { results, meta, custom } = safeParse<Partial<SearchExResult>>(attribute) ?? {};
  if (results) result.results = results;
  if (meta) result.meta = meta;
  if (custom) result.custom = custom;

  // Goes through the suggestions in the service's order, which becomes the order within each
  // group. A single invalid one fails the whole search.
  for (const { objectGuid, type, value } of answer.suggestions ?? []) {
    if (!objectGuid) throw new InternalError('Invalid serverSuggestion.objectGuid in searchEx response');
    if (!type) throw new InternalError('Invalid serverSuggestion.type in searchEx response');
    const item = safeParse<SharedNote>(value);
    if (!isRecord(item)) throw new InternalError('Invalid serverSuggestion.value in searchEx response');
    // Replaces any id from the JSON. This has to happen before the metadata is stored, which uses
    // the converted id as its key.
    item.id = serviceGuidToObjectID(objectGuid, type as TSearchResultType);
    // Stores what joining needs if name, shard and container are all there; a shardId of 7 is
    // stored as "s7". If one is missing, that is logged and the note still appears in the results.
    if (type === NOTE && item.isShared) {
      const { id, label: shareName, shardId, containerId: nbGuid } = item;
      if (shareName && shardId && nbGuid)
        storeShareAcceptMetadata(id, { shareName, shardId: `s${shardId}`, nbGuid });
      else logger.debug('Search share accept metadata missing for note:', item.id);
    }
    // An item whose type has no group is dropped. The total of the group isn't raised, since it
    // came with the group from the service.
    result.results.find((group) => group.type === type)?.results.push(item);
  }
  return result;
}

/**
 * Finds things similar to a note, a text or a page. It turns the wanted groups into limits for the
 * service, then builds the groups itself from the separate lists of the answer.
 */
export async function onlineRelatedWithExArgs(
  trc: Trace,
  thriftComm: ThriftComm,
  { token, urls, serviceLevel }: AuthData,
  { queryContext, param }: SearchExArgs,
): Promise<SearchExResult> {
  // The wanted types with their limits, where a missing limit or 0 counts as 5. If a type occurs
  // twice, the later limit wins. Without a resultSpec the map is empty.
  const most = new Map(param?.resultSpec?.map(({ type, maxResults }) => [type, maxResults || 5]));
  // Gives an object to spread: notes with a limit of 10 give { maxNotes: 10 }. A type that wasn't
  // asked for gives an empty object, so its limit is absent from the request. Experts are asked
  // for at the business level alone.
  const max = <Name extends string>(name: Name, type: TSearchResultType) =>
    most.has(type) ? ({ [name]: most.get(type) } as Record<Name, number>) : {};
  const { noteID, text, url } = queryContext ?? {};
  const answer = await thriftComm.getNoteStore(urls.noteStoreUrl).findRelated(
    trc,
    token,
    {
      noteGuid: noteID ? convertGuidToService(noteID, CoreEntityTypes.Note) : null,
      plainText: text || null,
      filter: { order: null, includeAllReadableWorkspaces: true, rawWords: '', words: '' },
      referenceUri: url || null,
    },
    {
      includeContainingNotebooks: true,
      includeDebugInfo: false,
      ...max('maxNotes', NOTE),
      ...max('maxNotebooks', NOTEBOOK),
      ...max('maxTags', TAG),
      ...(serviceLevel === AuthServiceLevel.BUSINESS && max('maxExperts', AUTHOR)),
    },
  );
  const result = emptySearchExResult();
  // Adds a group for one list. A missing list adds no group, but an empty list adds an empty one.
  // Entries without a guid are left out, and the total counts what remains.
  const add = (
    type: TSearchResultType,
    found: readonly { guid?: string | null; label?: string | null }[] | null | undefined,
  ) => {
    if (!found) return;
    const results = found.flatMap(({ guid, label }): SearchExItem[] =>
      guid
        ? [
            {
              type,
              id: serviceGuidToObjectID(guid, type),
              label: label ?? null,
              score: null,
              searchFilter: composeSearchFilterString(type, guid) || null,
              highlight: null,
            },
          ]
        : [],
    );
    result.results.push({
      type,
      results,
      totalResultCount: results.length,
      startIndex: 0,
      highlight: null,
    });
  };
  // Brings things with a name into the form that add expects. A missing list stays missing, so
  // that add can skip it.
  const named = (found: readonly { guid?: string | null; name?: string | null }[] | null | undefined) =>
    found?.map(({ guid, name }) => ({ guid: guid ?? null, label: name ?? null }));
  // The order of these calls is the order of the groups in the result.
  add(
    NOTE,
    answer.notes?.map(({ guid, title }) => ({ guid: guid ?? null, label: title ?? null })),
  );
  add(NOTEBOOK, named(answer.notebooks));
  add(TAG, named(answer.tags));
  // The ids of experts are made into text first, and an expert without an id gets null, which add
  // leaves out.
  add(
    AUTHOR,
    answer.experts?.map(({ id, name }) => ({ guid: id ? String(id) : null, label: name ?? null })),
  );
  return result;
}
