/** Notebooks that are published to a whole business. All members can find and join them here. */
import { GraphQLEnumType, GraphQLInputObjectType, GraphQLList, GraphQLNonNull } from 'graphql';
import { InvalidOperationError, MissingParameterError, NotFoundError } from '../../../core/errors';
import { type TNotebook, TRecipientStatus } from '../../../protocol/service';
import type { AuthData } from '../../contracts/auth';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../../contracts/constants';
import type { IndexOrderType } from '../../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { notebookObjectFromService, updateNotebook } from '../../convert/notebook';
import { convertProfileGuidFromService } from '../../convert/profileIds';
import { validateDB } from '../../engine/surface/requestContext';
import { GenericMutationResult } from '../../engine/surface/results';
import { IndexOrder } from '../../engine/surface/schema';
import { enumType, operation, schemaToGraphQLArgs, schemaToGraphQLType } from '../../engine/surface/types';
import { decodeAuthData } from '../../service/auth/authData';

export const PublishedNotebookAccessStatusEnum = { OPEN: 'OPEN', MEMBER: 'MEMBER' } as const;
export const PublishedNotebookAccessStatusEnumSchema = ['OPEN', 'MEMBER'] as const;

async function connect(context: ResolverContext, syncContext: string) {
  const metadata = await validateDB(context).getSyncContextMetadata(context, syncContext);
  if (!metadata?.authToken) throw new InvalidOperationError('not authorized');
  const auth: AuthData = decodeAuthData(metadata.authToken);
  const noteStore = context.thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  return { token: auth.token, noteStore, userID: metadata.userID };
}

interface PublishedNotebook {
  id: string;
  label: string;
  description: string;
  workspaceID: string | null;
  created: number;
  updated: number;
  accessStatus: keyof typeof PublishedNotebookAccessStatusEnum;
  membersCount: number;
  ownerID: string | null;
  notesCount: number;
}
function entryOf(
  notebook: TNotebook,
  userID: number,
  notes: Readonly<Record<string, number>>,
): PublishedNotebook {
  const { id, label } = notebookObjectFromService(VAULT_USER_CONTEXT, notebook, null);
  const isOutside = notebook.recipientSettings?.recipientStatus === TRecipientStatus.NOT_IN_MY_LIST;
  const ownerID = notebook.contact?.id || userID;
  return {
    id,
    label,
    description: notebook.businessNotebook?.notebookDescription ?? '',
    workspaceID: notebook.workspaceGuid ?? null,
    created: notebook.serviceCreated ?? 0,
    updated: notebook.serviceUpdated ?? 0,
    accessStatus: isOutside ? 'OPEN' : 'MEMBER',
    membersCount: notebook.sharedNotebookIds?.length ?? 0,
    ownerID: ownerID ? convertProfileGuidFromService('USR', ownerID) : null,
    notesCount: notes[notebook.guid ?? ''] ?? 0,
  };
}

const LONGEST_SEARCH = 100;
/** People may search with a regular expression. An invalid one is searched for literally. */
function matcher(search: string): (text: string) => boolean {
  const wanted = search.slice(0, LONGEST_SEARCH);
  try {
    const pattern = new RegExp(wanted, 'i');
    return (text) => pattern.test(text);
  } catch {
    return (text) => text.toLowerCase().includes(wanted.toLowerCase());
  }
}

interface ListArgs {
  limit?: number | null;
  filters?: readonly { field: 'label' | 'description'; search: string }[] | null;
  sort?: { field: 'label' | 'created' | 'updated' | 'accessStatus'; order?: IndexOrderType | null } | null;
}
const fieldOf = (name: string, fields: readonly string[]) => ({
  field: { type: new GraphQLNonNull(enumType(name, fields)) },
});

const PublishedNotebookList: ResolverEntry = {
  type: new GraphQLList(
    schemaToGraphQLType(
      {
        id: 'ID',
        label: 'string',
        description: 'string',
        workspaceID: 'ID?',
        created: 'number',
        updated: 'number',
        accessStatus: PublishedNotebookAccessStatusEnumSchema,
        membersCount: 'number',
        ownerID: 'ID?',
        notesCount: 'number',
      },
      'PublishedNotebookList',
      true,
      false,
      { accessStatus: 'accessStatus' },
    ),
  ),
  args: {
    ...schemaToGraphQLArgs({ limit: 'number?' }),
    filters: {
      type: new GraphQLList(
        new GraphQLInputObjectType({
          name: 'PublishedNotebookFilter',
          fields: {
            ...fieldOf('PublishedNotebooksFilterField', ['label', 'description']),
            search: { type: schemaToGraphQLType('string') },
          },
        }),
      ),
    },
    sort: {
      type: new GraphQLInputObjectType({
        name: 'PublishedNotebookSort',
        fields: {
          ...fieldOf('PublishedNotebooksSortField', ['label', 'created', 'updated', 'accessStatus']),
          order: { type: IndexOrder },
        },
      }),
    },
  },
  async resolve(_parent, { limit, filters, sort }: ListArgs, context) {
    const { trc } = context;
    const { noteStore, token, userID } = await connect(context, VAULT_USER_CONTEXT);
    const [notebooks, counts] = await Promise.all([
      noteStore.listPublishedBusinessNotebooks(trc, token),
      noteStore.findInBusiness(trc, token, { includeNotebooks: false, includeNotesCounts: true, filter: {} }),
    ]);
    let found = notebooks.map((notebook) => entryOf(notebook, userID, counts.totalNotesByNotebook ?? {}));
    if (filters?.length) {
      const matches = (['label', 'description'] as const).flatMap((field) => {
        const filter = filters.find((one) => one.field === field);
        const isMatch = filter && matcher(filter.search ?? '');
        return isMatch ? (entry: PublishedNotebook) => isMatch(entry[field]) : [];
      });
      found = found.filter((entry) => matches.some((isMatch) => isMatch(entry)));
    }
    if (limit) found = found.slice(0, limit);
    if (!sort) return found;
    const sign = sort.order === 'ASC' ? 1 : -1;
    const { field } = sort;
    return found.sort((a, b) =>
      field === 'created' || field === 'updated'
        ? (a[field] - b[field]) * sign
        : a[field].localeCompare(b[field]) * sign,
    );
  },
};

const privilegeLevel = new GraphQLEnumType({
  name: 'privilegeLevel',
  values: {
    READ_NOTEBOOK: { value: 0 },
    MODIFY_NOTEBOOK_PLUS_ACTIVITY: { value: 1 },
    READ_NOTEBOOK_PLUS_ACTIVITY: { value: 2 },
    GROUP: { value: 3 },
    FULL_ACCESS: { value: 4 },
  },
});
interface PublishArgs {
  notebook?: string | null;
  description: string;
  recommended?: boolean | null;
  privilegeLevel: number;
}
const notebookPublish: ResolverEntry = {
  type: GenericMutationResult,
  args: {
    ...schemaToGraphQLArgs({ notebook: 'string', description: 'string', recommended: 'boolean?' }),
    privilegeLevel: { type: new GraphQLNonNull(privilegeLevel) },
  },
  async resolve(_parent, { notebook: id, ...args }: PublishArgs, context) {
    const db = validateDB(context);
    if (!id) throw new MissingParameterError('missing notebook id');
    if (!(await db.getNode(context, { id, type: CoreEntityTypes.Notebook })))
      throw new NotFoundError(id, 'Notebook not found');
    const connection = await connect(context, VAULT_USER_CONTEXT);
    const businessNotebook = {
      privilege: args.privilegeLevel,
      recommended: Boolean(args.recommended),
      notebookDescription: args.description,
    };
    await updateNotebook(context.trc, connection, { guid: id, published: true, businessNotebook });
    return { success: true };
  },
};

/** The notebook comes with the next synchronization. */
const notebookJoin: ResolverEntry = operation(
  GenericMutationResult,
  { notebook: 'string' },
  async ({ notebook }, context) => {
    validateDB(context);
    if (!notebook) throw new MissingParameterError('missing notebook id');
    const { noteStore, token } = await connect(context, PERSONAL_USER_CONTEXT);
    const settings = { recipientStatus: TRecipientStatus.IN_MY_LIST };
    await noteStore.setNotebookRecipientSettings(context.trc, token, notebook, settings);
    return { success: true };
  },
);

export const getPublishedNotebookPlugin = () => ({
  queries: { PublishedNotebookList },
  mutations: { notebookPublish, notebookJoin },
});
