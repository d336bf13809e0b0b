/** All notebooks in one list, where each stack is followed by its notebooks. */
import {
  GraphQLInputObjectType,
  GraphQLList,
  GraphQLNonNull,
  GraphQLObjectType,
  GraphQLUnionType,
} from 'graphql';
import { CoreEntityTypes } from '../../contracts/constants';
import type { IndexOrderType } from '../../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { validateDB } from '../../engine/surface/requestContext';
import { IndexOrder } from '../../engine/surface/schema';
import { always, enumType, schemaToGraphQLType } from '../../engine/surface/types';
import { containerLastUpdated } from '../fields/lastUpdated';
import { readRows } from '../lists';
import { reportSlowQuery } from '../slowQueries';

/**
 * Reads stacks and notebooks separately from the index and joins them in memory. The notebooks get
 * their final order first and are then dealt out to their stacks or to the top level, so each
 * stack inherits that order and can take its times from its first notebook. Only then is the top
 * level sorted and flattened. The GraphQL types at the end tell the two kinds of entry apart by
 * their type field.
 */
const { Notebook, Stack } = CoreEntityTypes;
type SortField = 'label' | 'created' | 'updated';

interface Listed {
  id: string;
  type: string;
  label: string;
  created?: number;
  updated?: number;
  lastUpdated?: number;
  stackID?: string | null;
  notebooksCount?: number;
}

export function stackedNotebookList(
  _parent: unknown,
  args: { sort?: { field: SortField; order?: IndexOrderType | null } | null },
  context: ResolverContext,
): { count: number; list: Listed[] } {
  const start = Date.now();
  // Called for its check alone; the rows are read through the context.
  validateDB(context, 'Invalid DB in stackedNotebookList');
  const field = args.sort?.field ?? 'label';
  const order = args.sort?.order ?? 'ASC';
  const sign = order === 'DESC' ? -1 : 1;

  const stacks = new Map<string, Listed & { notebooks: Listed[] }>();
  const stackRows = readRows(context, Stack, { filters: [], sorts: [{ field: 'label', order }] });
  for (const row of stackRows.found) {
    const label = String(stackRows.rows.value(row, 'label') ?? '');
    stacks.set(row.id, { id: row.id, type: Stack, label, notebooks: [] });
  }

  // Notebooks with equal times follow each other by label, ascending even if the times descend.
  const { rows, found } = readRows(context, Notebook, {
    filters: [],
    sorts: [
      { field, order },
      { field: 'label', order: field === 'label' ? order : 'ASC' },
    ],
  });
  const notebooks = found.map((row): Listed => {
    const entry: Listed = {
      id: row.id,
      type: Notebook,
      label: String(rows.value(row, 'label') ?? ''),
      stackID: rows.value(row, 'stack') as string | null,
    };
    // A time is filled in only if the list is sorted by it, so a list by label carries none.
    if (field === 'created') entry.created = Number(rows.value(row, 'created') ?? 0);
    if (field === 'updated') {
      const own = Number(rows.value(row, 'updated') ?? 0);
      // The time of its newest note counts, too, so the order of the notebooks themselves isn't enough.
      [entry.lastUpdated] = containerLastUpdated(context, entry, [own, entry]);
      entry.updated = entry.lastUpdated;
    }
    return entry;
  });
  // The index went by each notebook's own time, which can differ from lastUpdated. The sort is
  // stable, so equal times keep the order of the index.
  if (field === 'updated') notebooks.sort((a, b) => (a.updated! - b.updated!) * sign);

  const top: Listed[] = [];
  for (const notebook of notebooks) {
    // A notebook whose stack isn't among those read appears neither in the list nor in the count.
    if (!notebook.stackID) top.push(notebook);
    else stacks.get(notebook.stackID)?.notebooks.push(notebook);
  }
  for (const { notebooks: own, ...stack } of stacks.values()) {
    // The first notebook in the requested order stands for the stack. With updated times 5 and 9,
    // the stack counts as 9 if descending and as 5 if ascending. An empty stack has no times and
    // is compared as 0.
    const { created, updated, lastUpdated } = own[0] ?? {};
    top.push({ ...stack, notebooksCount: own.length, created, updated, lastUpdated } as Listed);
  }
  // Stacks are sorted in among the notebooks without one.
  const byLabel = rows.compareText;
  top.sort((a, b) => {
    const difference = field === 'label' ? 0 : (a[field] ?? 0) - (b[field] ?? 0);
    // Descending, times 3 and 8 give -5 * -1 = 5, so 8 comes first. Equal times fall back to the
    // label, and equal labels to the id, which ascends in both directions and keeps the result
    // definite.
    return (difference || byLabel(a.label, b.label)) * sign || (a.id < b.id ? -1 : 1);
  });
  // The id of a notebook isn't a key of the map, so only stacks bring further entries along.
  const list = top.flatMap((entry) => [entry, ...(stacks.get(entry.id)?.notebooks ?? [])]);
  reportSlowQuery('StackedNotebookList', start);
  // Stacks count as well: one loose notebook and a stack of two make 4.
  return { count: list.length, list };
}

const time = { created: 'number?', updated: 'number?', lastUpdated: 'number?' } as const;
const entryType = (name: string, schema: Parameters<typeof schemaToGraphQLType>[0]) =>
  schemaToGraphQLType(schema, name) as GraphQLObjectType;
const StackEntry = entryType('StackedNotebookListStack', {
  id: 'ID',
  type: 'string',
  notebooksCount: 'number',
  label: 'string',
  ...time,
});
const NotebookEntry = entryType('StackedNotebookListNotebook', {
  id: 'ID',
  type: 'string',
  label: 'string',
  ...time,
  stackID: 'ID?',
});
const Result = new GraphQLUnionType({
  name: 'StackedNotebookListResult',
  types: [StackEntry, NotebookEntry],
  // Has to match the type set above: whatever isn't a notebook is taken for a stack.
  resolveType: (entry: Listed) => (entry.type === Notebook ? NotebookEntry : StackEntry).name,
});
const Sort = new GraphQLInputObjectType({
  name: 'StackedNotebookSort',
  fields: {
    field: {
      type: new GraphQLNonNull(enumType('StackedNotebookSortField', ['label', 'created', 'updated'])),
    },
    order: { type: IndexOrder },
  },
});
export const stackedNotebookListPlugin: ResolverEntry = {
  type: new GraphQLNonNull(
    new GraphQLObjectType({
      name: 'StackedNotebookList',
      fields: {
        count: { type: schemaToGraphQLType('number'), ...always },
        list: { type: new GraphQLNonNull(new GraphQLList(new GraphQLNonNull(Result))) },
      },
    }),
  ),
  args: { sort: { type: Sort } },
  resolve: stackedNotebookList as ResolverEntry['resolve'],
};
