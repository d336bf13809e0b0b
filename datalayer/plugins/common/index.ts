import { GraphQLInputObjectType, GraphQLList, GraphQLNonNull, GraphQLObjectType } from 'graphql';
import { MissingParameterError, NotFoundError, NoUserError } from '../../../core/errors';
import type { Schema } from '../../../core/fieldTypes';
import { CoreEntityTypes } from '../../contracts/constants';
import type { IndexOrderType } from '../../contracts/graph';
import type { Plugin, ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { convertProfileGuidFromService } from '../../convert/profileIds';
import { workspaceAccessStatus, workspaceTypeFromService } from '../../convert/workspace';
import { validateDB } from '../../engine/surface/requestContext';
import { IndexOrder } from '../../engine/surface/schema';
import { always, enumType, operation, schemaToGraphQLType } from '../../engine/surface/types';
import {
  ceDataForTemplatesPlugin,
  dashboardsDataPlugin,
  sendMarketingEmailPlugin,
  sendVerificationEmailPlugin,
} from '../../service/account/queries';
import { readRows } from '../lists';
import { fetchPublicSpaces } from '../thrift';
import { getNoteLockPlugin } from './noteLock';
import { getPublishedNotebookPlugin } from './publishedNotebooks';
import { sharedWithMePlugin } from './sharedWithMe';
import { stackedNotebookListPlugin } from './stackedNotebooks';
import { tagHierarchyPlugin } from './tagHierarchy';

const listOf = (name: string, schema: Schema) =>
  new GraphQLNonNull(
    new GraphQLObjectType({
      name,
      fields: {
        list: { type: new GraphQLList(schemaToGraphQLType(schema, `${name}Entry`, false)), ...always },
      },
    }),
  );

const DataForQualtrics: ResolverEntry = {
  type: schemaToGraphQLType({ userId: 'string' }, 'DataForQualtrics'),
  ...always,
  args: {},
  async resolve(_parent, _args, { trc, watcher, multiUserProvider }) {
    const userID = await multiUserProvider.getCurrentUserID(trc, watcher);
    if (userID === null) throw new NoUserError('Not logged in');
    return { userId: String(userID) };
  },
};

/** A note can only have tags of its own account. */
const TagsAllowed: ResolverEntry = operation(
  listOf('TagsAllowed', { id: 'ID', label: 'string' }),
  { id: 'ID' },
  async ({ id }, context) => {
    if (!id) throw new MissingParameterError('Missing note ID');
    const note = { id, type: CoreEntityTypes.Note };
    const { node, syncContext } = await validateDB(context).getNodeWithContext(context, note);
    if (!node || !syncContext) throw new NotFoundError(id, 'Note not found');
    const { rows, found } = readRows(context, CoreEntityTypes.Tag, {
      filters: [{ field: 'syncContext', equals: syncContext }],
      sorts: [{ field: 'label', order: 'ASC' }],
    });
    return { list: found.map((row) => ({ id: row.id, label: rows.value(row, 'label') })) };
  },
);

interface DirectorySort {
  field: 'label' | 'created' | 'updated';
  order?: IndexOrderType | null;
}
const WorkspaceDirectory: ResolverEntry = {
  type: listOf('WorkspaceDirectory', {
    id: 'ID',
    label: 'string',
    description: 'string?',
    workspaceType: 'string',
    accessStatus: 'string',
    created: 'number',
    updated: 'number',
    manager: { label: 'string?' },
  }),
  args: {
    sort: {
      type: new GraphQLInputObjectType({
        name: 'WorkspaceDirectorySort',
        fields: {
          field: {
            type: new GraphQLNonNull(
              enumType('WorkspaceDirectorySortField', ['label', 'created', 'updated']),
            ),
          },
          order: { type: IndexOrder },
        },
      }),
    },
  },
  async resolve(_parent, { sort }: { sort?: DirectorySort | null }, context: ResolverContext) {
    const filter = { includeDiscoverableWorkspaces: true, includeOpenWorkspaces: true };
    const spaces = await fetchPublicSpaces(context.trc, context, filter);
    const { field, order } = sort ?? { field: 'label' };
    const db = validateDB(context);
    const list = await Promise.all(
      spaces.map(async (response) => {
        const { workspace: space } = response;
        const workspaceType = workspaceTypeFromService(space.workspaceType);
        const id = space.contactId && convertProfileGuidFromService('USR', space.contactId);
        const manager = id ? await db.getNode(context, { id, type: CoreEntityTypes.Profile }) : null;
        return {
          id: space.guid ?? '',
          label: space.name ?? '',
          description: space.descriptionText ?? null,
          workspaceType,
          accessStatus: workspaceAccessStatus(response, workspaceType),
          created: space.serviceCreated ?? 0,
          updated: space.serviceUpdated ?? 0,
          manager: { label: manager?.label ?? null },
        };
      }),
    );
    const sign = order === 'DESC' ? -1 : 1;
    list.sort((a, b) => (field === 'label' ? a.label.localeCompare(b.label) : a[field] - b[field]) * sign);
    return { list };
  },
};

/** Queries that belong to no particular type. */
export function getCommonQueryPlugin(): Plugin {
  const lock = getNoteLockPlugin();
  const published = getPublishedNotebookPlugin();
  return {
    name: 'CommonQueries',
    defineMutators: () => ({
      ...lock.mutators,
      ...published.mutations,
      sendMarketingEmail: sendMarketingEmailPlugin,
      sendVerificationEmail: sendVerificationEmailPlugin,
    }),
    defineQueries: () => ({
      AllTagsWithHierarchy: tagHierarchyPlugin,
      CEDataForTemplates: ceDataForTemplatesPlugin,
      DashboardsData: dashboardsDataPlugin,
      DataForQualtrics,
      ...lock.queries,
      ...published.queries,
      SharedWithMe: sharedWithMePlugin,
      StackedNotebookList: stackedNotebookListPlugin,
      TagsAllowed,
      WorkspaceDirectory,
    }),
  };
}
