/**
 * The query surface, derived from the type definitions, index configurations, mutators and plugins; nothing is written
 * by hand for a type.
 */
import {
  GraphQLBoolean,
  type GraphQLFieldConfig,
  type GraphQLFieldConfigArgumentMap,
  type GraphQLFieldConfigMap,
  GraphQLFloat,
  GraphQLInputObjectType,
  GraphQLList,
  GraphQLNonNull,
  GraphQLObjectType,
  type GraphQLOutputType,
  type GraphQLResolveInfo,
  GraphQLSchema,
  GraphQLString,
} from 'graphql';
import { NotFoundError } from '../../../core/errors';
import { parseFieldType } from '../../../core/fieldTypes';
import { isRecord } from '../../../core/immutable';
import type { IndexValue, MutatorDefinition, NamedQuery, SortKey } from '../../contracts/graph';
import type {
  EntityTypeEntry,
  EntryOrFactory,
  Plugin,
  PluginContext,
  ResolverContext,
} from '../../contracts/plugins';
import type { Model } from '../graph/model';
import { listFilter, namedSelection, type PageInfo, pageOf, type Selection, select } from '../graph/query';
import type { GraphStore } from '../graph/store';
import { LazyNode } from './lazyNode';
import { DefinedNames } from './names';
import {
  always,
  capital,
  EntityRefInput,
  enumType,
  GraphNode,
  JSONValue,
  markOf,
  schemaToGraphQLArgs,
  schemaToGraphQLType,
} from './types';

/** What the engine adds to the context that resolvers receive. */
export interface RequestContext extends ResolverContext {
  /**
   * Null when there is no graph to read. The resolvers of nodes, edges and lists below then answer
   * null, while mutations throw.
   */
  readonly store: GraphStore | null;
  /** Call it when a value that is older than it should be goes into the answer. */
  markStale(): void;
  /** Reports a node that was asked for by id and doesn't exist. */
  addMissing(error: Error): void;
  /** The lists of this request that aren't divided into pages: their names by their place in the document. */
  readonly unpaged: Map<string, string>;
}
/**
 * Joins the keys from the root down to a field, with list positions among them: the label of the
 * fourth row of BoardList is at /BoardList/list/3/label. GraphQL puts a field's alias in the path,
 * so one query asked twice under two aliases has two places.
 */
const placeOf = (path: GraphQLResolveInfo['path'] | undefined): string =>
  path ? `${placeOf(path.prev)}/${path.key}` : '';
/** The name of the list without pages to which this field belongs, if there is one. */
export function getUnboundedQuery(context: ResolverContext, info?: GraphQLResolveInfo): string | null {
  const { unpaged } = context as RequestContext;
  // Climbs from the field towards the root, so the closest list without pages wins. For
  // /BoardList/list/3/label it tries that place, then /BoardList/list/3, /BoardList/list and
  // /BoardList, where answerList has left the name. With nothing registered, the climb is skipped.
  if (unpaged?.size)
    for (let path = info?.path; path; path = path.prev) {
      const name = unpaged.get(placeOf(path));
      if (name) return name;
    }
  return null;
}
type Field = GraphQLFieldConfig<LazyNode, RequestContext>;
type Fields = GraphQLFieldConfigMap<LazyNode, RequestContext>;

export const IndexOrder = enumType('IndexOrderType', ['ASC', 'DESC']);
const PageInfoInput = new GraphQLInputObjectType({
  name: 'IndexPageInfo',
  fields: { pageSize: { type: GraphQLFloat }, startKey: { type: GraphQLString } },
});
export const IndexMatch = new GraphQLInputObjectType({
  name: 'IndexMatch',
  fields: {
    string: { type: GraphQLString },
    boolean: { type: GraphQLBoolean },
    int: { type: GraphQLFloat },
    node: { type: EntityRefInput },
  },
});
/**
 * Float, because GraphQL's Int ends at 2147483647 and a time in milliseconds wouldn't fit.
 */
export const IndexRange = new GraphQLInputObjectType({
  name: 'IndexRange',
  fields: { int: { type: GraphQLFloat } },
});
const RangeInput = new GraphQLInputObjectType({
  name: 'IndexRangeInput',
  fields: { min: { type: IndexRange }, max: { type: IndexRange } },
});
const listArgs = { reverseOrder: { type: GraphQLBoolean }, pageInfo: { type: PageInfoInput } };

interface SurfaceInput {
  model: Model;
  types: readonly EntityTypeEntry[];
  mutatorDefs: Readonly<Record<string, MutatorDefinition>>;
  plugins: readonly Plugin[];
  pluginContext: PluginContext;
  names?: DefinedNames;
}

/** Derives the schema from the types, the mutators and what the plugins add. */
export const buildSurface = (input: SurfaceInput): GraphQLSchema => new Surface(input).build();

/**
 * Holds the maps that the steps of one build share. The node types refer to each other, so their
 * fields are functions that run only after all types are registered; plugin queries have to be
 * collected before that, because those functions read them.
 */
class Surface {
  private readonly input: SurfaceInput;
  private readonly names: DefinedNames;
  private readonly byName: ReadonlyMap<string, EntityTypeEntry>;
  /**
   * Filled by addNodeType and also handed to the plugins' factories as their registry. It is the
   * same object throughout, so a factory sees the types that are registered when it runs.
   */
  private readonly nodeTypes: Record<string, GraphQLObjectType> = {};
  private readonly listTypes: Record<string, GraphQLObjectType> = {};
  private readonly rootQueries: Record<string, EntryOrFactory> = {};
  /** By node type, the fields that plugins add. */
  private readonly computed = new Map<string, Record<string, EntryOrFactory>>();

  constructor(input: SurfaceInput) {
    this.input = input;
    this.names = input.names ?? new DefinedNames();
    this.byName = new Map(input.types.map((entry) => [entry.typeDef.name, entry]));
  }
  build(): GraphQLSchema {
    // The order matters: queries() reads the plugins' root queries and looks up node and list
    // types directly, so both must be there before it runs.
    this.collectQueries();
    for (const { typeDef } of this.input.types) this.addNodeType(typeDef.name);
    const query = this.queries();
    const mutation = this.mutations();
    // Types that documents name only in type conditions ("... on Type").
    const possibleTypes = Object.values(query).flatMap(
      ({ extensions }) => (extensions?.possibleTypes ?? []) as GraphQLObjectType[],
    );
    return new GraphQLSchema({
      query: new GraphQLObjectType({ name: 'Query', fields: query as never }),
      mutation: new GraphQLObjectType({ name: 'Mutation', fields: mutation as never }),
      types: [GraphNode, JSONValue, ...Object.values(this.nodeTypes), ...possibleTypes],
      // Validating the schema would take a tenth of the start. The test of the documents does it, with the generated
      // schema.graphql.
      assumeValid: true,
    });
  }

  /**
   * A plugin may give a finished field or a function that makes one from the node types. The
   * function is the way to refer to a node type, which doesn't exist yet when the plugin defines
   * its queries.
   */
  private made(entry: EntryOrFactory): Field {
    const registry = { NodeGraphQLTypes: this.nodeTypes };
    return (typeof entry === 'function' ? entry(registry) : entry) as never as Field;
  }
  private collectQueries(): void {
    const { plugins, pluginContext } = this.input;
    for (const plugin of plugins)
      for (const [key, entry] of Object.entries(plugin.defineQueries?.(pluginContext) ?? {})) {
        // A dot tells the two kinds apart: "Board.progress" adds the field progress to the type
        // Board, while "boardSearch" has no second part and becomes a root query.
        const [type, field] = key.split('.');
        this.names.claim(`the ${field ? 'field' : 'query'} ${key}`, plugin.name);
        // Copies what earlier plugins added to the type; setting only the new field would drop
        // theirs.
        if (type && field) this.computed.set(type, { ...this.computed.get(type), [field]: entry });
        else this.rootQueries[key] = entry;
      }
  }
  private queries(): Fields {
    const query: Fields = {};
    for (const entry of this.input.types) {
      const type = entry.typeDef.name;
      query[type] = this.nodeQuery(entry);
      // The sort and filter arguments list the index's fields as enums, which can't be empty, so a
      // type without index fields gets no list query.
      if (Object.keys(entry.indexConfig.indexResolvers).length) query[`${type}List`] = this.listQuery(entry);
      for (const [name, def] of Object.entries(entry.indexConfig.queries ?? {}))
        if (!def.internalOnly) query[name] = this.namedQuery(entry, name, def);
    }
    for (const [key, entry] of Object.entries(this.rootQueries)) {
      // The plugin claimed this key in collectQueries, so this second claim throws an error that
      // names both sides, instead of letting the plugin replace a query derived from a type.
      if (query[key]) this.names.claim(`the query ${key}`, 'a node type');
      query[key] = this.made(entry);
    }
    return query;
  }
  private mutations(): Fields {
    const { mutatorDefs, plugins, pluginContext } = this.input;
    const mutation: Fields = {};
    for (const [name, def] of Object.entries(mutatorDefs)) {
      if (def.isInternal) continue;
      const field = mutatorField(name, def);
      mutation[name] = field;
      // The alias shares the field object, so both names have one result type and run the mutator
      // under its real name.
      if (def.clientAlias) mutation[def.clientAlias] = field;
    }
    for (const plugin of plugins)
      for (const [name, entry] of Object.entries(plugin.defineMutators?.(pluginContext) ?? {})) {
        this.names.claim(`the mutation ${name}`, plugin.name);
        mutation[name] = this.made(entry);
      }
    return mutation;
  }

  // ------------------------------------------------------------------------------------------ nodes

  private addNodeType(type: string): void {
    this.nodeTypes[type] = new GraphQLObjectType<LazyNode, RequestContext>({
      name: type,
      interfaces: [GraphNode],
      // GraphQL compares a value with the expected type through this and reports an error if it
      // differs, for example when a data resolver returns a reference to a node of another type.
      isTypeOf: (value) => value.type === type,
      // A function, since the edges of a type may lead to types that are registered later, or back
      // to itself.
      fields: () => this.nodeFields(type),
    });
    this.listTypes[type] = new GraphQLObjectType({
      name: `${type}ListResult`,
      fields: () => ({
        count: { type: GraphQLFloat, ...always },
        list: { type: new GraphQLList(this.nodeTypes[type]!), ...always },
        nextPageKey: { type: GraphQLString },
        prevPageKey: { type: GraphQLString },
        numPriorItems: { type: GraphQLFloat, ...always },
        numRemainingItems: { type: GraphQLFloat, ...always },
        updateNumber: { type: GraphQLFloat, ...always },
      }),
    });
  }
  private nodeQuery(entry: EntityTypeEntry): Field {
    const type = entry.typeDef.name;
    return {
      type: this.nodeTypes[type]!,
      // Though it may be null: then the answer has an error that says so.
      ...always,
      args: { id: { type: new GraphQLNonNull(GraphQLString) } },
      // Without a data resolver, the node is returned if it exists. With one, the resolver
      // decides: it gets the node, or just id and type when there is none, and may return a
      // different reference. If nothing is found either way, the answer is null and the context
      // gets an error for the id. Without a store, null goes out with no such error.
      resolve: async (_parent, { id }, context) => {
        if (!context.store) return null;
        const node = new LazyNode(context.store.combined, context.watcher, { id: id as string, type });
        if (entry.dataResolver) {
          const found = await entry.dataResolver(
            context,
            node.exists ? node : { id: node.id, type },
            context.querySelectionFields[type] ?? {},
          );
          if (found) return new LazyNode(context.store.combined, context.watcher, found);
        } else if (node.exists) return node;
        context.addMissing(new NotFoundError(id as string, `Missing ${type} ${id}`));
        return null;
      },
    };
  }
  private nodeFields(type: string): Fields {
    const { typeDef, indexConfig } = this.byName.get(type)!;
    const fields: Fields = {
      id: { type: GraphQLString, ...always },
      type: { type: GraphQLString, ...always },
      label: { type: GraphQLString, ...always },
      version: { type: GraphQLFloat, ...always },
      localChangeTimestamp: { type: GraphQLFloat, ...always },
      owner: { type: GraphQLFloat, ...always },
      syncContexts: { type: new GraphQLList(GraphQLString), ...always },
      unindexed: { type: this.nodeTypes[type]!, ...always, resolve: (node) => node },
    };
    // Fields are added in a deliberate order, because a later step may meet a name that is taken.
    // Foreign ports and index fields leave an existing field alone; schema fields, cached fields,
    // traversals and plugin fields replace it.
    for (const own of this.input.model.ownPorts(type)) {
      const isList = own.def.constraint === 'MANY';
      fields[own.port] = this.edgeField(own.peerTypes, own.dir, own.port, isList);
    }
    // Edges that other types define and that touch this type. The type's own port keeps the name
    // if both use it.
    for (const { dir, port, types: others, isSingle } of this.input.model.foreignPorts(type))
      fields[port] ??= this.edgeField(others, dir, port, !isSingle);
    for (const [name, resolver] of Object.entries(indexConfig.indexResolvers)) {
      // An index field is visible under its graphqlPath, and an edge count without one under its
      // own name. Other index fields without a path serve only for sorting and filtering.
      const path = resolver.graphqlPath ?? (resolver.edgeCount ? name : undefined);
      if (!path || fields[path]) continue;
      fields[path] = {
        type: schemaToGraphQLType(resolver.schemaType, `${type}${capital(path)}`),
        ...markOf(resolver.schemaType),
        // A node that came from a list has its row at hand, so the value costs nothing more.
        // Otherwise, as for a node asked for by id, rowValue looks up the row and registers what
        // the value depends on.
        resolve: (node, _args, context) => {
          const known = node.indexed(name);
          if (known !== undefined) return known;
          return context.store && rowValue(context, node, name);
        },
      };
    }
    for (const [name, schema] of Object.entries(typeDef.schema)) {
      // Cache paths below this field: for a field named file, the path "file.data" counts and
      // "filename" doesn't, thanks to the dot.
      const cached = Object.keys(typeDef.cache ?? {}).filter((path) => path.startsWith(`${name}.`));
      // The index may stand in for the node only if it exposes this very field. An index field of
      // the same name with another graphqlPath can hold a different value.
      const isIndexed = indexConfig.indexResolvers[name]?.graphqlPath === name;
      fields[name] = {
        type: cached.length
          ? this.blobType(type, name, cached)
          : schemaToGraphQLType(schema, `${type}${capital(name)}`),
        ...markOf(schema),
        resolve: (node) => {
          const known = isIndexed ? node.indexed(name) : undefined;
          if (known !== undefined) return known;
          const value = node.NodeFields[name] ?? null;
          // The blob's own fields get only the blob as their parent, yet its cached ones must be
          // read by node. So a copy carries the node along under $node; the stored record stays
          // unchanged.
          return cached.length && isRecord(value) ? { ...value, $node: node } : value;
        },
      };
    }
    for (const [path, rule] of Object.entries(typeDef.cache ?? {}))
      if (!path.includes('.'))
        fields[path] = {
          type: schemaToGraphQLType(rule.type, `${type}${capital(path)}`),
          resolve: (node, _args, context) => cachedValue(context, node, path),
        };
    // Turns queries of any type into fields of this one. If a query for tasks has a parameter that
    // matches an edge to a Board, Board gets a field named by traversalName that runs the query
    // with the parameter set to the board's id.
    for (const other of this.input.types)
      for (const [query, def] of Object.entries(other.indexConfig.queries ?? {})) {
        const parent = this.parentParam(other, def);
        if (parent?.types.includes(type))
          fields[def.traversalName!] = this.namedQuery(other, query, def, (node) => ({
            [parent.param]: node.id,
          }));
      }
    for (const [name, entry] of Object.entries(this.computed.get(type) ?? {}))
      fields[name] = this.made(entry);
    return fields;
  }

  /** A blob's hash and size are part of the node, its data is a cached field. */
  private blobType(type: string, name: string, cached: readonly string[]): GraphQLOutputType {
    const { typeDef } = this.byName.get(type)!;
    const schema = parseFieldType(typeDef.schema[name]!);
    // Only a record has parts to list. For another kind of schema, the type consists of the cached
    // fields alone.
    const plain = schema.kind === 'record' ? schema.fields : {};
    return new GraphQLObjectType<Record<string, unknown>, RequestContext>({
      name: `${type}${capital(name)}`,
      fields: {
        ...Object.fromEntries(
          Object.entries(plain).map(([field, t]) => [field, { type: schemaToGraphQLType(t), ...markOf(t) }]),
        ),
        ...Object.fromEntries(
          cached.map((path) => [
            path.slice(name.length + 1),
            {
              type: schemaToGraphQLType(typeDef.cache![path]!.type),
              // The blob here is the copy made in nodeFields, so $node is present.
              resolve: (blob: Record<string, unknown>, _args: unknown, context: RequestContext) =>
                cachedValue(context, blob.$node as LazyNode, path),
            },
          ]),
        ),
      },
    });
  }

  private edgeField(
    peers: readonly string[],
    dir: 'inputs' | 'outputs',
    port: string,
    isList: boolean,
  ): Field {
    const known = peers.filter((peer) => this.nodeTypes[peer]);
    // With exactly one known peer type, documents can select its fields directly. With several or
    // none, the field has the common type GraphNode, and the peers are kept in the extensions.
    const one = known.length === 1 ? this.nodeTypes[known[0]!]! : GraphNode;
    return {
      type: isList ? new GraphQLList(one) : one,
      extensions: { ...(isList && always.extensions), ...(one === GraphNode && { peers: known }) },
      resolve: (node, _args, { store, watcher }) => {
        if (!store) return null;
        // A single port takes the first edge and drops the rest, and gives null when there is
        // none; a list port gives an empty list. The nodes are lazy, so following an edge doesn't
        // yet read the node behind it.
        const hits = store.combined.readEdges(watcher, node, dir, port);
        const nodes = (isList ? hits : hits.slice(0, 1)).map(
          (hit) => new LazyNode(store.combined, watcher, hit),
        );
        return isList ? nodes : (nodes[0] ?? null);
      },
    };
  }

  /**
   * Finds the parameter through which a query can hang on a parent node: the first one that
   * matches an index field holding edges. Null if the query has no traversalName or no such
   * parameter.
   */
  private parentParam(
    entry: EntityTypeEntry,
    def: NamedQuery,
  ): { param: string; types: readonly string[] } | null {
    if (!def.traversalName) return null;
    for (const [param, rule] of Object.entries(def.params ?? {})) {
      const resolver = 'match' in rule ? entry.indexConfig.indexResolvers[rule.match.field] : undefined;
      if (resolver?.edgeTypes) return { param, types: resolver.edgeTypes };
    }
    return null;
  }

  private namedQuery(
    entry: EntityTypeEntry,
    name: string,
    def: NamedQuery,
    given: (node: LazyNode) => Record<string, unknown> = () => ({}),
  ): Field {
    // Known for root queries too, but there the parameter stays an ordinary argument.
    const fixed = def.traversalName && this.parentParam(entry, def)?.param;
    const args: GraphQLFieldConfigArgumentMap = { ...listArgs };
    for (const [param, rule] of Object.entries(def.params ?? {})) {
      if ('sort' in rule)
        args[param] = { type: enumType(`${name}${capital(param)}`, Object.keys(rule.sort)) };
      else if ('range' in rule) args[param] = { type: RangeInput };
      else {
        const { schemaType, edgeTypes } = entry.indexConfig.indexResolvers[rule.match.field]!;
        // An edge is matched by the id of the node at its other end, so the argument is a plain
        // string.
        args[param] = { type: edgeTypes ? GraphQLString : schemaToGraphQLType(schemaType, '', true, true) };
      }
    }
    // The length of a function is the number of its declared parameters. The default takes none,
    // so 0 marks a root query; the function from nodeFields takes the node, so 1 marks a
    // traversal. A replacement for it must keep its parameter, even if unused.
    const isTraversal = given.length > 0;
    if (isTraversal && fixed) delete args[fixed];
    return {
      type: this.listTypes[entry.typeDef.name]!,
      ...always,
      args,
      resolve: (node, values, context, info) => {
        // The parent's id comes last, so it wins over an argument of the same name.
        const all = { ...values, ...(isTraversal ? given(node) : {}) };
        const selection = namedSelection(entry.indexConfig, name, all);
        return answerList(context, info, entry.typeDef.name, selection, values.pageInfo as PageInfo);
      },
    };
  }

  private listQuery(entry: EntityTypeEntry): Field {
    const type = entry.typeDef.name;
    const names = Object.keys(entry.indexConfig.indexResolvers);
    const field = (kind: string) => new GraphQLNonNull(enumType(`${type}${kind}Field`, names));
    const sort = new GraphQLInputObjectType({
      name: `${type}Sort`,
      fields: { field: { type: field('Sort') }, order: { type: IndexOrder } },
    });
    const filter = new GraphQLInputObjectType({
      name: `${type}Filter`,
      fields: {
        field: { type: field('Filter') },
        match: { type: IndexMatch },
        prefix: { type: GraphQLString },
        min: { type: IndexRange },
        max: { type: IndexRange },
      },
    });
    return {
      type: this.listTypes[type]!,
      ...always,
      args: {
        sorts: { type: new GraphQLList(sort) },
        filters: { type: new GraphQLList(filter) },
        pageInfo: { type: PageInfoInput },
      },
      resolve: (_parent, args, context, info) => {
        // A sort without an order is ascending. The keys keep the order in which the document
        // gives them.
        const sorts = ((args.sorts ?? []) as SortKey[]).map(({ field: f, order }) => ({
          field: f,
          order: order ?? 'ASC',
        }));
        // The filters that the index configuration prescribes always apply; those of the document
        // can only be added to them.
        const filters = [
          ...(entry.indexConfig.listed ?? []).map(({ field: f, value }) => ({ field: f, equals: value })),
          ...((args.filters ?? []) as Record<string, unknown>[]).map(listFilter),
        ];
        return answerList(context, info, type, { filters, sorts }, args.pageInfo as PageInfo);
      },
    };
  }
}

/** Some commands return a reference where the document expects the node's id. */
const idOrText = (value: unknown): unknown => (isRecord(value) && 'id' in value ? value.id : value);

/** Every mutation has a field `result`, since documents select it even where a mutator declares none. */
function mutatorField(name: string, def: MutatorDefinition): Field {
  // The mutator's own types come second, so a declared result replaces the optional string.
  const results = { result: 'string?', ...def.resultTypes };
  return {
    type: new GraphQLObjectType<Record<string, unknown>>({
      name: `${capital(name)}Result`,
      fields: {
        success: { type: GraphQLBoolean, ...always, resolve: () => true },
        ...Object.fromEntries(
          Object.entries(results)
            .filter(([field]) => field !== 'success')
            .map(([field, schema]) => {
              const type = schemaToGraphQLType(schema, `${capital(name)}Result${capital(field)}`);
              return [
                field,
                {
                  type,
                  // The answer of the service to a command may be null.
                  ...(def.execute && markOf(schema)),
                  ...(type === GraphQLString && { resolve: (results) => idOrText(results[field]) }),
                } satisfies GraphQLFieldConfig<Record<string, unknown>, RequestContext>,
              ];
            }),
        ),
      },
    }),
    ...always,
    args: schemaToGraphQLArgs({ ...def.requiredParams, ...def.optionalParams }, name),
    // Throws without an account instead of answering null like the queries, so a change that
    // didn't happen can't look like one that did.
    resolve: async (_parent, args, context) => {
      if (!context.db) throw new NotFoundError('No signed-in account');
      return (await context.db.runMutator(context.trc, name, args)).results;
    },
  };
}

/**
 * Shared by root lists, named queries and traversals. It selects the matching rows, makes the
 * watcher depend on that selection, and cuts out the page. The rows go into the nodes, which is
 * what lets indexed fields be answered without a read.
 */
function answerList(
  { store, watcher, unpaged }: RequestContext,
  info: GraphQLResolveInfo,
  type: string,
  selection: Selection,
  pageInfo: PageInfo | undefined,
) {
  if (!store) return null;
  // A missing page size and a size of 0 both count as no pages. GraphQL resolves the rows' fields
  // after this, so getUnboundedQuery finds the entry when one of them asks. The place contains the
  // alias, the stored name is the field's real one.
  if (!pageInfo?.pageSize) unpaged.set(placeOf(info.path), info.fieldName);
  const rows = store.rowsOf(type);
  const { found, compare, dependency } = select(rows, selection);
  // Registered even when no row matches.
  watcher?.dependOn(dependency);
  const page = pageOf(found, compare, selection.isReversed === true, pageInfo);
  return {
    ...page,
    updateNumber: store.updateNumber,
    list: page.rows.map((row) => new LazyNode(store.combined, watcher, { id: row.id, type }, rows, row)),
  };
}

/**
 * Reads an index value for a node that doesn't carry its row. The value comes straight from the
 * rows, past the watcher, so the dependency has to be registered separately. Callers must make
 * sure that there is a store.
 */
function rowValue({ store, watcher }: RequestContext, node: LazyNode, field: string): IndexValue {
  const rows = store!.rowsOf(node.type);
  const row = rows.get(store!.space.slots.get(node.type, node.id));
  const resolver = rows.field(field)?.resolver;
  // Picks what the value is derived from: a count hangs on the edges of its port, and a value that
  // uses lookups on the whole list of the type, selected without filters or sorts. For the rest,
  // asking for the version makes the lazy node read itself with its watcher; the number is thrown
  // away.
  if (resolver?.edgeCount)
    store!.combined.readEdgesKey(watcher, node, resolver.edgeCount.direction, resolver.edgeCount.port);
  else if (resolver?.usesLookups) watcher?.dependOn(rows.select([], []).dependency);
  else void node.version;
  // A node without a row gives null, after the dependency has been registered.
  return row ? rows.value(row, field) : null;
}

/**
 * A stale value still goes into the answer, and the context is told, so that the answer as a whole
 * is marked stale. Null if there is no store or nothing is cached for the path.
 */
function cachedValue(context: RequestContext, node: LazyNode, path: string): unknown {
  const cached = context.store?.combined.readCached(context.watcher, node, path);
  if (cached?.isStale) context.markStale();
  return cached?.values[path] ?? null;
}
