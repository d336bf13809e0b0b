/** The GraphQL types of searches and their results. */
import {
  GraphQLEnumType,
  GraphQLFloat,
  GraphQLInputObjectType,
  GraphQLInterfaceType,
  GraphQLList,
  GraphQLNonNull,
  GraphQLObjectType,
  GraphQLString,
} from 'graphql';
import { always, JSONValue, schemaToGraphQLArgs, schemaToGraphQLType } from '../engine/surface/types';
import { LocalSearchMode, SearchExSortOrder, SearchExTextField, TSearchResultType } from './requests';

/**
 * Clients write the member's name, and the code gets its value: `sort: CREATED` arrives as 1. In
 * results it goes the other way, and GraphQL reports an error for a value that isn't listed.
 */
const enumOf = (name: string, members: Readonly<Record<string, string | number>>) =>
  new GraphQLEnumType({
    name,
    values: Object.fromEntries(Object.entries(members).map(([member, value]) => [member, { value }])),
  });
const text = schemaToGraphQLType('string');
const number = schemaToGraphQLType('number');
const boolean = schemaToGraphQLType('boolean');
/**
 * One instance serves arguments and results alike, which GraphQL allows for enums. A second one
 * with the same name would make the schema invalid, so it is shared rather than built again where
 * it is needed.
 */
const SearchExResultType = enumOf('SearchExResultType', TSearchResultType);

// ---------------------------------------------------------------------------------------------- notes, by words alone

const searchLogInfo = { searchGuid: 'string?', searchStr: 'string?' } as const;
/**
 * Shared by the results of all three searches, again because a schema takes only one type of each
 * name. The input type at the end is made from the same fields under another name, since an object
 * type can't be used as an argument.
 */
const SearchLogInfo = schemaToGraphQLType(searchLogInfo, 'SearchLogInfo');

/**
 * A question mark means that the argument may be left out. Only searchStr lacks it, so a Search
 * without it is refused.
 */
export const SearchSchemaArgs = {
  searchStr: 'string',
  offset: 'int?',
  maxNotes: 'int?',
  order: 'int?',
} as const;
/**
 * The fields match what Searcher.search() returns. It gives null for searchLogInfo, which is why
 * that field has no `always`, unlike the list and the two numbers.
 */
export const SearchSchema = new GraphQLObjectType({
  name: 'SearchResult',
  fields: {
    results: {
      type: new GraphQLList(
        schemaToGraphQLType(
          {
            noteID: 'string?',
            containerID: 'string?',
            score: 'number?',
            label: 'string?',
            updated: 'timestamp?',
          },
          'SearchResultNote',
        ),
      ),
      ...always,
    },
    resultCount: { type: number, ...always },
    startIndex: { type: number, ...always },
    searchLogInfo: { type: SearchLogInfo },
  },
});

// ---------------------------------------------------------------------------------------------- names while one types

export const SuggestSchemaArgs = {
  searchStr: 'string?',
  filters: 'string[]?',
  maxResults: 'int?',
  locale: 'string?',
} as const;
/**
 * A flat list in which kinds are mixed, so each suggestion carries its own type, here as a plain
 * string such as NOTEBOOK and not as the enum. The searchFilter is what a client can search with
 * after picking the suggestion, for example nbGuid: followed by the notebook's id.
 */
export const SuggestSchema = new GraphQLObjectType({
  name: 'SuggestResult',
  fields: {
    results: {
      type: new GraphQLList(
        schemaToGraphQLType(
          {
            displayValue: 'string?',
            objectGuid: 'string',
            score: 'number?',
            type: 'string',
            searchFilter: 'string',
          },
          'Suggestion',
        ),
      ),
      ...always,
    },
    searchLogInfo: { type: SearchLogInfo },
  },
});

// ---------------------------------------------------------------------------------------------- several kinds at once

export const SearchExSchemaArgs = {
  query: {
    type: new GraphQLInputObjectType({ name: 'SearchExQueryInput', fields: { searchStr: { type: text } } }),
  },
  param: {
    type: new GraphQLInputObjectType({
      name: 'SearchExParamInput',
      fields: {
        resultSpec: {
          type: new GraphQLList(
            new GraphQLNonNull(
              new GraphQLInputObjectType({
                name: 'SearchExResultSpecInput',
                fields: {
                  type: { type: new GraphQLNonNull(SearchExResultType) },
                  maxResults: { type: GraphQLFloat },
                  startIndex: { type: GraphQLFloat },
                  sort: { type: enumOf('SearchExSortOrder', SearchExSortOrder) },
                  ascending: { type: boolean },
                  textSearchField: { type: enumOf('SearchExTextField', SearchExTextField) },
                },
              }),
            ),
          ),
        },
      },
    }),
  },
  queryContext: {
    type: new GraphQLInputObjectType({
      name: 'SearchExQueryContextInput',
      fields: { text: { type: text }, url: { type: text }, noteID: { type: text } },
    }),
  },
  localSearchMode: { type: enumOf('LocalSearchMode', LocalSearchMode) },
};

/**
 * Used by the interface and by both types that implement it. GraphQL demands that an implementing
 * type has every field of its interface with a fitting type, and sharing the object guarantees
 * that: a field added here appears in all three.
 */
const itemFields = {
  type: { type: SearchExResultType, ...always },
  /** The id in the graph. */
  id: { type: GraphQLString, ...always },
  label: { type: text },
  score: { type: number },
  /** The search token that finds what is in the object, or carries it. */
  searchFilter: { type: text },
  highlight: { type: JSONValue },
};
/**
 * The type of the items in a group. Through it a client can ask for the common fields of any kind
 * without knowing which kind it will get.
 */
const SearchExBaseResult = new GraphQLInterfaceType({
  name: 'SearchExBaseResult',
  fields: itemFields,
  // Items are plain objects, so their concrete type is told by their `type` value: NOTE leads to
  // SearchExNote, while TAG or NOTEBOOK leads to SearchExObject. GraphQL looks the returned name
  // up in the schema, so a new name here also needs its type in searchExItemTypes.
  resolveType: ({ type }: { type: string }) =>
    type === TSearchResultType.NOTE ? 'SearchExNote' : 'SearchExObject',
});
/**
 * The two additional fields can be asked for only inside `... on SearchExNote`, since the
 * interface lacks them. Both may be null, as they are for notes found on the device.
 */
const SearchExNote = new GraphQLObjectType({
  name: 'SearchExNote',
  interfaces: [SearchExBaseResult],
  fields: { ...itemFields, updated: { type: number }, snippet: { type: text } },
});
/**
 * Adds nothing to the interface, but is needed: an interface can't be the type of an actual value,
 * so items other than notes need an object type of their own.
 */
const SearchExObject = new GraphQLObjectType({
  name: 'SearchExObject',
  interfaces: [SearchExBaseResult],
  fields: itemFields,
});
/**
 * One page of results of one kind. totalResultCount is a separate number and can exceed the length
 * of `results`; startIndex tells where the page begins.
 */
const SearchExResultGroup = new GraphQLObjectType({
  name: 'SearchExResultGroup',
  fields: {
    type: { type: SearchExResultType, ...always },
    results: { type: new GraphQLList(SearchExBaseResult), ...always },
    totalResultCount: { type: number, ...always },
    startIndex: { type: number, ...always },
    highlight: { type: JSONValue },
  },
});
export const SearchExSchema = new GraphQLObjectType({
  name: 'SearchExResult',
  // As a function, this runs when GraphQL first needs the fields, and its outcome is kept.
  // SearchExMeta is thus created once, although it is defined inside.
  fields: () => ({
    results: { type: new GraphQLList(SearchExResultGroup), ...always },
    meta: {
      type: new GraphQLObjectType({
        name: 'SearchExMeta',
        fields: { searchLogInfo: { type: SearchLogInfo } },
      }),
    },
    custom: { type: JSONValue },
  }),
});
/** No field has these types: documents name them only in type conditions. */
export const searchExItemTypes = [SearchExNote, SearchExObject];

// ---------------------------------------------------------------------------------------------- what was picked

export const LogRequestArgs = {
  ...schemaToGraphQLArgs({
    eventType: 'string',
    selectedObjectID: 'string?',
    selectTime: 'timestamp?',
    exitTime: 'timestamp?',
    autoSelected: 'boolean?',
    noteRank: 'int?',
  }),
  searchLogInfo: { type: schemaToGraphQLType(searchLogInfo, 'SearchLogInfoInput', true, true) },
  selectedObjectType: { type: SearchExResultType },
};
