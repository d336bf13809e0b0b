/** When a container or one of its notes last changed, and who changed it. */
import type { GraphQLOutputType } from 'graphql';
import { NotFoundError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { firstStashEntry } from '../../../core/stash';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord, NodeRef } from '../../contracts/graph';
import type { EntryOrFactory, ResolverContext } from '../../contracts/plugins';
import type { Filter } from '../../engine/graph/query';
import { LazyNode } from '../../engine/surface/lazyNode';
import { validateDB } from '../../engine/surface/requestContext';
import type { RequestContext } from '../../engine/surface/schema';
import { schemaToGraphQLType } from '../../engine/surface/types';
import { readRows } from '../lists';

const logger = createLogger('vellora:lastUpdated');
const { Note, Notebook, Profile, Stack, Workspace } = CoreEntityTypes;
/**
 * The number of notebooks read at once. With 250 notebooks the batches hold 100, 100 and 50.
 */
const CHUNK = 100;

/** The time, and the note or container that it comes from. */
type LastUpdated = readonly [time: number, source: NodeRef | null];
/**
 * The starting point for a search for the maximum: any real time is later. It is also the result
 * if nothing is found, so a stack without notebooks answers 0.
 */
const NEVER: LastUpdated = [0, null];
/**
 * The node's own time, with the node as its source. A node without an updated time counts as 0.
 */
const own = (node: NodeRecord): LastUpdated => [Number(node.NodeFields.updated ?? 0), node];

/**
 * Matches the notes directly in the container. Notes in a workspace's notebooks have the notebook
 * as parent, so they have to be looked up for each notebook.
 */
export const getLastUpdatedNoteFilters = (container: NodeRef): Filter[] => [
  { field: 'inTrash', equals: false },
  { field: 'parent', equals: container.id },
];

/** The newest note that isn't in the trash comes first in the container's order, so no note has to be read. */
export function containerLastUpdated(
  context: ResolverContext,
  container: NodeRef,
  start: LastUpdated = NEVER,
): LastUpdated {
  // Descending order puts the newest note first, so only the first row is looked at.
  const { rows, found } = readRows(context, Note, {
    filters: getLastUpdatedNoteFilters(container),
    sorts: [{ field: 'updated', order: 'DESC' }],
  });
  const newest = found[0];
  const time = newest ? Number(rows.value(newest, 'updated') ?? 0) : 0;
  // The comparison is strict, so a tie keeps the start value: a notebook and a note both at 50
  // give the notebook. An empty container gives the start value too.
  return newest && time > start[0] ? [time, { id: newest.id, type: Note }] : start;
}

/**
 * Finds the latest of the start value, the notebooks on the given port, and the notes in those
 * notebooks.
 */
async function notebooksLastUpdated(
  context: ResolverContext,
  container: NodeRef,
  port: string,
  start: LastUpdated = NEVER,
): Promise<LastUpdated> {
  const db = validateDB(context);
  const hits = await db.traverseGraph(context, container, [{ edge: ['outputs', port], type: Notebook }]);
  // Only a warning. The loop then doesn't run, and the start value is returned.
  if (hits.length === 0) logger.warn('Oddly have no notebooks in resolving lastUpdated');
  let latest = start;
  for (let i = 0; i < hits.length; i += CHUNK) {
    const ids = hits.slice(i, i + CHUNK).map(({ id }) => id);
    for (const notebook of await db.batchGetNodes(context, Notebook, ids)) {
      if (!notebook) continue;
      // The notebook's own time is the start value for its notes. With 10 so far, a notebook at 20
      // and its newest note at 35, latest becomes 35 with the note as its source.
      const found = containerLastUpdated(context, notebook, own(notebook));
      if (found[0] > latest[0]) latest = found;
    }
  }
  return latest;
}

/**
 * Loads the whole node, since the callers need its own updated time as a start value. A missing
 * node is an error here and not a time of 0.
 */
async function stored(context: ResolverContext, { id }: { id: string }, type: string): Promise<NodeRecord> {
  const node = await validateDB(context).getNode(context, { id, type });
  if (!node)
    throw new NotFoundError(id, `Failed to get ${type === Notebook ? 'notebook' : type} for lastUpdated!`);
  return node;
}

/**
 * Ports are tried in order, so a note's creator counts only if it has no last editor. Types other
 * than notes and notebooks are asked for their manager. A null node leads to undefined.
 */
function editorOf(node: NodeRecord | null): string | undefined {
  const ports =
    node?.type === Note ? ['lastEditor', 'creator'] : node?.type === Notebook ? ['creator'] : ['manager'];
  for (const port of ports) {
    const edge = firstStashEntry(node?.outputs[port]);
    if (edge) return edge.dstID;
  }
  return undefined;
}
/**
 * Takes the editor of the newest note, or of the container itself if no note was found. If neither
 * names anybody, the current user's own profile is used.
 */
async function lastEditor(context: ResolverContext, container: NodeRef): Promise<LazyNode | null> {
  const db = validateDB(context);
  const [, note] = containerLastUpdated(context, container);
  const user = await db.getUserNode(context);
  const id =
    editorOf(await db.getNode(context, note ?? container)) ?? firstStashEntry(user?.outputs.profile)?.dstID;
  // The profile is handed on as a LazyNode made from its ID. Without an ID or a store the result
  // is null.
  const { store, watcher } = context as RequestContext;
  return id && store ? new LazyNode(store.combined, watcher, { id, type: Profile }) : null;
}

/**
 * Called by the resolvers and not at setup, so the log shows each use. Inside lastEditor the same
 * name stands for the newest note.
 */
const note = (field: string, type: string) =>
  logger.debug(`Querying ${field} on ${type}, very expensive, use with caution`);

export function LastUpdatedResolver(): Record<string, EntryOrFactory> {
  const time = (
    type: string,
    about: string,
    work: (context: ResolverContext, parent: { id: string }) => Promise<LastUpdated>,
  ): EntryOrFactory => ({
    type: schemaToGraphQLType('timestamp'),
    args: {},
    description: `[WARNING: EXPENSIVE] ${about}`,
    async resolve(parent: { id: string }, _args: never, context) {
      note('lastUpdated', type);
      // The work returns a time and its source, and only the time is given out.
      return (await work(context, parent))[0];
    },
  });
  // Makes a factory and not a finished entry, because the Profile type has to be taken from the
  // node types that are passed in when the schema is built.
  const editor =
    (type: string, about: string): EntryOrFactory =>
    ({ NodeGraphQLTypes }) => ({
      type: NodeGraphQLTypes[Profile] as GraphQLOutputType,
      args: {},
      description: `[WARNING: EXPENSIVE] ${about}`,
      resolve({ id }: { id: string }, _args: never, context) {
        note('lastEditor', type);
        return lastEditor(context, { id, type });
      },
    });
  return {
    'Workspace.lastUpdated': time(
      Workspace,
      "The max updated value between all Notes and Notebooks in the Workspace and the Workspace's own updated value.",
      async (context, parent) => {
        const space = await stored(context, parent, Workspace);
        // The time is handed from step to step: the workspace's own, then its notebooks with their
        // notes, then the notes directly in it. Own time 10, notebooks 40 and a direct note 30
        // give 40.
        return containerLastUpdated(
          context,
          space,
          await notebooksLastUpdated(context, space, 'children', own(space)),
        );
      },
    ),
    'Workspace.lastEditor': editor(
      Workspace,
      'The last Profile to edit a Note, Notebook, or any Workspace fields in the given Workspace.',
    ),
    'Stack.lastUpdated': time(
      Stack,
      'The max lastUpdated value of Notebooks in the Stack.',
      (context, { id }) => notebooksLastUpdated(context, { id, type: Stack }, 'notebooks'),
    ),
    'Notebook.lastUpdated': time(
      Notebook,
      "The max updated value between all Notes in the Notebook and the Notebook's own updated value",
      async (context, parent) => {
        const notebook = await stored(context, parent, Notebook);
        // Starts from the notebook's own time, so a notebook without notes answers with that.
        return containerLastUpdated(context, notebook, own(notebook));
      },
    ),
    'Notebook.lastEditor': editor(
      Notebook,
      'The last Profile to edit a Note or any Notebooks fields in the given Notebook.',
    ),
  };
}
