/** Suggestions while the user is typing, and the searches of the app's screens, which use the same call. */
import { safeParse } from '../../core/json';
import {
  foldWords,
  holdsWords,
  plainWordsOf,
  searchFilterFor,
  TSearchResultType,
  termsOf,
  writeToken,
} from '../../protocol/search';
import {
  faultIn,
  NoteFilter,
  type TRelatedResult,
  type TRelatedResultSpec,
  type TSearchSuggestionQuery,
  type TSearchSuggestionResult,
  type TTag,
} from '../../protocol/service';
import { SHARD } from '../accounts/sessions';
import type { Desk } from '../desk';
import { badData } from '../failures';
import { snippetOf } from '../pages/noteNames';
import type { Service } from '../service';
import { correctionOf } from './corrections';
import { documentOf, taskContentsOf } from './documents';
import { latestSearches, rememberSearch } from './history';
import { findNotes, type Hit, newSearchInfo } from './notes';

const { NOTE, NOTEBOOK, WORKSPACE, TAG, AUTHOR, STACK, HISTORY, CONTAINS } = TSearchResultType;
type Type = TSearchResultType;
interface Candidate {
  type: Type;
  /**
   * Only notebooks, workspaces, tags and notes carry a real guid here. A stack and an earlier
   * search use their own name, an author the user id as text, and a kind of content the name of
   * the kind.
   */
  guid: string;
  name: string;
  /** The number of notes in which it occurs. */
  score: number;
}

/** The notebooks, stacks, spaces, tags and authors of the notes. */
function aroundNotes(hits: readonly Hit[]): Candidate[] {
  // Keyed by type and guid, so a thing met again raises the score of its one candidate: three
  // notes in the same notebook give one entry with score 3.
  const found = new Map<string, Candidate>();
  const add = (type: Type, guid: string | null | undefined, name: string | null | undefined) => {
    // Notes without a stack or space end here, and so do tags whose guid isn't in the library's
    // table, as they have no name to show.
    if (!guid || !name) return;
    const known = found.get(type + guid);
    if (known) known.score++;
    else found.set(type + guid, { type, guid, name, score: 1 });
  };
  for (const { desk, note } of hits) {
    const { library, people, guest } = desk;
    const { notebook, stack, space } = desk.placeOf(note);
    // For a guest's desk the notebook, the stack and, further down, the tags are left out. The
    // space is still offered.
    if (!guest) {
      add(NOTEBOOK, notebook?.guid, notebook?.name);
      add(STACK, stack, stack);
    }
    add(WORKSPACE, space?.guid, space?.name);
    if (!guest) for (const guid of note.tagGuids) add(TAG, guid, library.table<TTag>('tag').get(guid)?.name);
    const { creatorId } = note.attributes;
    // Authors are offered for business desks only. The numeric id becomes text to fit the guid
    // field, and relatedTo turns it back with Number.
    if (desk.isBusiness && creatorId) add(AUTHOR, String(creatorId), people.user(creatorId)?.name);
  }
  return [...found.values()];
}
/** Kinds of content are found by the words of their names: "file Pdf". */
function contentsIn(service: Service, hits: readonly Hit[]): Candidate[] {
  const counts = new Map<string, number>();
  for (const { desk, note } of hits)
    for (const kind of [...documentOf(desk.library, note).contents, ...taskContentsOf(service, note)])
      counts.set(kind, (counts.get(kind) ?? 0) + 1);
  // Each capital gets a space before it, so the kind "filePdf" is named "file Pdf" and fits can
  // match either word. The guid keeps the unspaced form.
  return Array.from(counts, ([guid, score]) => ({
    type: CONTAINS,
    guid,
    name: guid.replace(/[A-Z]/g, ' $&'),
    score,
  }));
}
/**
 * The score is the one findNotes gave the hit, not a count of notes as for the other candidates.
 */
const titlesOf = (hits: readonly Hit[]): Candidate[] =>
  hits.map(({ desk, note, score }) => ({
    type: NOTE,
    guid: note.guid,
    name: documentOf(desk.library, note).name,
    score,
  }));

/** Whether every typed word begins a word of the name. */
const fits = (name: string, words: readonly string[]): boolean => {
  const folded = foldWords(name);
  // With no words this is true for any name, so as long as nothing is typed nothing is filtered
  // out.
  return words.every((word) => holdsWords(folded, word, true));
};
const byScore = (a: Candidate, b: Candidate) => b.score - a.score || a.name.localeCompare(b.name);

/** Separates the plain words of a search from the rest. */
function takeApart(text: string): { words: string[]; filter: string } {
  // For a text with a plain word, a prefixed term and an excluded word, only the first goes into
  // words. The other two are written back as text, the excluded one with its minus, so that
  // findNotes can read the filter like a typed search.
  const { terms } = termsOf(text);
  const isWord = ({ prefix, isExcluded }: (typeof terms)[number]) => !prefix && !isExcluded;
  return {
    words: plainWordsOf(text),
    filter: terms
      .filter((term) => !isWord(term))
      .map(({ isExcluded, ...token }) => `${isExcluded ? '-' : ''}${writeToken(token)}`)
      .join(' '),
  };
}
const attributeOf = ({ customAttributes }: TSearchSuggestionQuery, name: string) =>
  customAttributes?.find((one) => one.name === name)?.value;

/** A search within JSON, where its length hasn't been checked yet. */
function readSearch(given: unknown): string {
  // Anything but a string counts as an empty search, so badly formed JSON doesn't fail here. Only
  // a string that breaks the rules for NoteFilter is refused.
  const words = typeof given === 'string' ? given : '';
  const fault = faultIn({ struct: NoteFilter }, { words });
  if (fault) throw badData(fault);
  return words;
}

/**
 * The typed text is used in two ways: its prefixed and excluded terms choose the notes, while its
 * plain words only choose among the names found around those notes. A query with a SearchExQuery
 * attribute takes the other path, through answerSearchEx.
 */
export function suggest(
  service: Service,
  desks: readonly Desk[],
  query: TSearchSuggestionQuery,
): TSearchSuggestionResult {
  const searchEx = attributeOf(query, 'SearchExQuery');
  if (searchEx) return answerSearchEx(service, desks, safeParse<SearchExQuery>(searchEx) ?? {});
  const asked = safeParse<{ query?: string; filters?: { value?: string }[] }>(query.query ?? '') ?? {};
  const typed = readSearch(asked.query);
  const { words, filter } = takeApart(typed);
  // The joined text is checked once more, because parts that are each short enough can be too long
  // together.
  const applied = readSearch([filter, ...(asked.filters ?? []).map(({ value }) => value ?? '')].join(' '));
  const hits = findNotes(service, desks, { words: applied });
  // Titles are offered only once a plain word is typed; before that, only places, tags and authors
  // appear. A maxResults of 0 counts as not given and means 30.
  const found = [...aroundNotes(hits), ...(words.length ? titlesOf(hits) : [])]
    .filter(({ name }) => fits(name, words))
    .sort(byScore)
    .slice(0, query.maxResults || 30);
  const { searchGuid, searchStr } = newSearchInfo(typed);
  return {
    suggestions: found.map(({ type, guid, name, score }) => ({
      objectGuid: guid,
      type,
      displayValue: name,
      score,
      value: JSON.stringify({
        filters: [searchFilterFor(type, guid) || writeToken({ prefix: 'intitle', value: name }, true)],
      }),
    })),
    customAttributes: [
      { name: 'searchQuery', value: searchStr },
      { name: 'searchGuid', value: searchGuid },
    ],
  };
}

/** The most similar notes, and what most of them have in common. */
export function relatedTo(hits: readonly Hit[], spec: TRelatedResultSpec): TRelatedResult {
  // Only the first 25 hits are counted, so the order of the hits decides what counts as common.
  const common = aroundNotes(hits.slice(0, 25)).sort(byScore);
  const most = (type: Type, max: number | null | undefined) =>
    common.filter((one) => one.type === type).slice(0, max ?? 0);
  // A maximum that is absent or 0 leaves its key out of the answer altogether, instead of giving
  // an empty list.
  return {
    ...(spec.maxNotes && {
      notes: hits.slice(0, spec.maxNotes).map(({ desk, note }) => desk.showNote(note)),
    }),
    ...(spec.maxNotebooks && {
      notebooks: most(NOTEBOOK, spec.maxNotebooks).map(({ guid, name }) => ({ guid, name })),
    }),
    ...(spec.maxTags && { tags: most(TAG, spec.maxTags).map(({ guid, name }) => ({ guid, name })) }),
    ...(spec.maxExperts && {
      experts: most(AUTHOR, spec.maxExperts).map(({ guid, name }) => ({ id: Number(guid), name })),
    }),
  };
}

// ---------------------------------------------------------------------------------------------- the app's own search

interface ResultSpec {
  /**
   * These fields come from parsed JSON that nothing has checked against this type, so type is
   * tested before use and the others get defaults.
   */
  type?: Type;
  maxResults?: number | null;
  startIndex?: number | null;
  sort?: number | null;
  ascending?: boolean | null;
  /** 1 searches only names. */
  textSearchField?: number | null;
}
interface SearchExQuery {
  query?: { searchStr?: string | null } | null;
  param?: { resultSpec?: ResultSpec[] | null } | null;
}

/** Answers as apps expect it: the groups in an attribute, the results as suggestions. */
function answerSearchEx(
  service: Service,
  desks: readonly Desk[],
  { query, param }: SearchExQuery,
): TSearchSuggestionResult {
  const text = readSearch(query?.searchStr);
  const { words, filter } = takeApart(text);
  // There must be at least one desk. The user of the first one owns the search history that is
  // read and added to below.
  const user = desks[0]!.actor.id;
  const suggestions: NonNullable<TSearchSuggestionResult['suggestions']> = [];
  const filtered = findNotes(service, desks, { words: filter });
  const latest = latestSearches(service, user, words);
  // Gathered once for all the result specs, which then pick their type from it. Earlier searches
  // are scored by position, so three of them get 3, 2 and 1 and the sorting keeps the order of
  // latestSearches.
  const around = [
    ...aroundNotes(filtered),
    ...(words.length ? contentsIn(service, filtered) : []),
    ...latest.map((name, i) => ({ type: HISTORY, guid: name, name, score: latest.length - i })),
  ]
    .filter(({ name }) => fits(name, words))
    .sort(byScore);
  let lastRelevantSuggestion: string | null = null;
  /** Each is a search of its own, so a kind is searched once by its names and once by all words. The first counts, as offline. */
  const searched = new Set<string>();

  const results = (param?.resultSpec ?? []).flatMap((spec) => {
    const { type, sort, ascending, textSearchField } = spec;
    const search = `${type} ${textSearchField === 1}`;
    // A spec without a type, with an unknown one, or repeating a search already made gives no
    // group at all, as flatMap drops the empty list.
    if (!type || !Object.hasOwn(TSearchResultType, type) || searched.has(search)) return [];
    searched.add(search);
    const startIndex = Math.max(0, spec.startIndex ?? 0);
    // A start of 20 with 10 results gives the items 20 to 29. A start beyond the end gives an
    // empty page, while totalResultCount still tells the full number.
    const page = <T>(all: readonly T[]) => all.slice(startIndex, startIndex + (spec.maxResults || 128));
    // The results of all groups go into one shared list, in the order of the specs, and are told
    // apart by their type. The value repeats the item as JSON, with what only notes have in
    // "more".
    const put = (guid: string, label: string, score: number, more = {}) => {
      const searchFilter = searchFilterFor(type, guid) || null;
      const item = { type, label, score, searchFilter, highlight: null, ...more };
      suggestions.push({ objectGuid: guid, type, displayValue: label, score, value: JSON.stringify(item) });
    };
    let totalResultCount = 0;
    if (type === NOTE) {
      const order = { order: sort ?? 3, ascending: ascending ?? false };
      // A search of names lets the filter choose the notes and compares the words with the names
      // only. A full search passes on the whole text, and finds nothing when nothing was typed.
      const hits =
        textSearchField === 1
          ? findNotes(service, desks, { words: filter, ...order }, (note, { library }) =>
              fits(documentOf(library, note).name, words),
            )
          : words.length || filter
            ? findNotes(service, desks, { words: text, ...order })
            : [];
      totalResultCount = hits.length;
      // Only full searches that found something are remembered, and only their plain words,
      // without the filter.
      if (textSearchField !== 1 && words.length && hits.length)
        rememberSearch(service, user, words.map((value) => writeToken({ prefix: '', value })).join(' '));
      else if (textSearchField !== 1 && words.length) {
        // A correction is offered only if it finds at least one note together with the same
        // filter, so following it never leads to an empty list.
        const correction = correctionOf(desks, words);
        if (correction && findNotes(service, desks, { words: `${correction} ${filter}` }).length)
          lastRelevantSuggestion = correction;
      }
      for (const { desk, note, score } of page(hits))
        put(note.guid, documentOf(desk.library, note).name, score, {
          updated: note.updated,
          snippet: snippetOf(note),
          ...(desk.guest && { isShared: true, shardId: SHARD.slice(1), containerId: note.notebookGuid }),
        });
    } else {
      const named = around.filter((one) => one.type === type);
      totalResultCount = named.length;
      for (const { guid, name, score } of page(named)) put(guid, name, score);
    }
    // The group holds just the counts; its results stay empty because they travel as suggestions.
    return [{ type, results: [], totalResultCount, startIndex, highlight: null }];
  });
  const answer = {
    results,
    meta: { searchLogInfo: newSearchInfo(text) },
    custom: lastRelevantSuggestion && { lastRelevantSuggestion },
  };
  return { suggestions, customAttributes: [{ name: 'SearchExResult', value: JSON.stringify(answer) }] };
}
