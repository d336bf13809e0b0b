/**
 * Templates, from which users create notes. A template has its own copy of everything, so the note that it was made
 * from may be deleted.
 */
import { GraphQLList } from 'graphql';
import { keyStringForUserID } from '../../core/ids';
import { extractResourceHashes, qdmlToOutline } from '../../qdml';
import { CoreEntityTypes } from '../contracts/constants';
import { type NodeIndexConfig, type NodeTypeDef, SyncSource } from '../contracts/graph';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import { validateDB } from '../engine/surface/requestContext';
import { always, schemaToGraphQLType } from '../engine/surface/types';
import { buildNodeIndexConfiguration, getIndexByResolverForPrimitives, sortKeys } from '../model/indexing';
import { GenericMutatorResultsSchema, mutator, need, ref } from '../model/mutators/common';
import { ClientVantleTypes, TEMPLATE } from '../model/vantle';
import { urlToNativeCache } from '../service/resources/cacheUrl';
import { createInitialNode, upsert } from '../sync/stream/records';
import type { DocumentConverter } from '../sync/stream/types';

const { Attachment, Note } = CoreEntityTypes;

/**
 * "as const" keeps the literal types from which FieldsOf derives the fields below, and "satisfies"
 * still checks the definition against NodeTypeDef.
 */
const templateTypeDef = {
  name: TEMPLATE,
  syncSource: SyncSource.VANTLE,
  schema: {
    created: 'timestamp',
    updated: 'timestamp',
    content: 'string',
    /** The tasks of the groups that the content names. */
    taskGroups: 'unknown[]',
    files: 'unknown[]',
  },
} as const satisfies NodeTypeDef;
/**
 * Merges the template's fields into the shared interface, so that code which looks up fields by
 * node type knows them too. The path must lead to the module that declares FieldsByType.
 */
declare module '../contracts/graph' {
  interface FieldsByType extends FieldsOf<typeof templateTypeDef> {}
}
const templateIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(templateTypeDef, {
  indexResolvers: { label: getIndexByResolverForPrimitives(templateTypeDef, ['label']) },
  queries: { Templates: { sort: sortKeys('label') } },
});

/** What a template stores about an attachment of its original note. */
const fileSchema = {
  id: 'ID',
  mime: 'string',
  filename: 'string',
  width: 'number',
  height: 'number',
  applicationDataKeys: 'string[]',
  data: { url: 'url?', hash: 'string', size: 'number' },
} as const;
/**
 * The part of a stored file that filesResolver needs. The schema holds files as unknown[], so this
 * type is applied by a cast and nothing checks it at run time. Here note is the ID of the original
 * note.
 */
interface TemplateFile {
  note: string;
  data: { url: string | null; hash: string };
}

/**
 * The caller gives the note, the texts and perhaps the task groups, but not the files. Those are
 * worked out by init, which puts them into stored, and execute then receives them beside the other
 * arguments.
 */
const templateCreate = mutator({
  type: 'CommandService',
  standsAlone: true,
  needs: { note: 'ID', label: 'string', content: 'string' },
  takes: { taskGroups: 'unknown[]' },
  derives: { files: 'unknown[]' },
  words: ['label', 'content'],
  answers: GenericMutatorResultsSchema,
  async init(trc, ctx, { note, content }, stored) {
    await need(trc, ctx, ref(Note, note));
    // An attachment is copied only if the content still names its hash. If the note has
    // attachments with the hashes h1 and h2 and the content shows h1 alone, the template gets one
    // file.
    const shown = extractResourceHashes(content);
    const path = [{ edge: ['outputs', 'attachments'] as ['outputs', string], type: Attachment }];
    const ids = (await ctx.traverseGraph(trc, ref(Note, note), path)).map(({ id }) => id);
    stored.files = (await ctx.fetchEntities(trc, Attachment, ids)).flatMap((attachment) => {
      // An attachment that can't be fetched comes back empty, and one may lack data or a hash. The
      // defaults keep the destructuring from throwing, and the check below then drops such an
      // entry by returning an empty list to flatMap.
      const { mime, filename, width, height, applicationDataKeys, data } = attachment?.NodeFields ?? {};
      const { url, hash, size } = (data ?? {}) as { url?: string; hash?: string; size?: number };
      if (!attachment || !hash || !shown.has(hash)) return [];
      const about = { mime, filename, width, height, applicationDataKeys };
      // The IDs of the attachment and of its note are stored as well: execute fetches the
      // attachments by the first, and filesResolver builds the addresses from the second.
      return { id: attachment.id, note, ...about, data: { url, hash, size } };
    });
  },
  async execute(trc, ctx, { label, content, taskGroups = [], files = [] }) {
    const { timestamp, userID } = ctx;
    // What has been read comes first: the service can only keep files that it has.
    await ctx.fetchEntities(
      trc,
      Attachment,
      (files as { id: string }[]).map((file) => file.id),
    );
    // The generated ID has several parts. Its second one names the node and is returned to the
    // caller, while the operation carries the whole ID.
    const id = await ctx.generateID(trc, userID, TEMPLATE);
    const fields = { label, content, taskGroups, files, created: timestamp, updated: timestamp };
    const node = ctx.createEntity(ref(TEMPLATE, id[1]), fields, userID);
    return { results: { result: id[1] }, ops: [{ changeType: 'Node:CREATE', node, id }] };
  },
});

/**
 * Turns a template from the service into a node, or into null if no initial node can be made from
 * it. NodeFields replaces whatever the initial node has under that name, so a field added to the
 * schema must be added here too, or it won't arrive.
 */
const getTemplateNode: DocumentConverter = async (_trc, instance) => {
  const initial = createInitialNode(instance);
  if (!initial) return null;
  const { created, updated, content, taskGroups, files } = instance;
  const NodeFields = { created, updated, content, taskGroups, files };
  return upsert({ ...initial, type: TEMPLATE, NodeFields });
};

/** The files have the addresses of the note's attachments, so those on the device needn't be fetched again. */
const filesResolver: ResolverEntry = {
  type: new GraphQLList(schemaToGraphQLType(fileSchema, 'TemplateFile')),
  ...always,
  args: {},
  async resolve({ id }: { id: string }, _args: never, context) {
    const node = await validateDB(context).getNode(context, ref(TEMPLATE, id));
    const userID = await context.multiUserProvider.getCurrentUserID(context.trc, context.watcher);
    // The addresses depend on the user, so without one there are no files to show rather than
    // files with unusable addresses.
    if (userID === null) return [];
    // A file without a url keeps its empty value, since there is nothing to build an address from.
    // The note passed on is the original one and not the template, because the address is made
    // from it.
    const addressOf = ({ note, data: { hash, url } }: TemplateFile) =>
      url && urlToNativeCache(note, hash, url, keyStringForUserID(userID));
    // Each file is copied before its url is exchanged, so the stored node keeps the plain one. A
    // template that is missing or has no files gives an empty list.
    return ((node?.NodeFields.files ?? []) as TemplateFile[]).map((file) => ({
      ...file,
      data: { ...file.data, url: addressOf(file) },
    }));
  },
};

const OUTLINE_LENGTH = 80;
const outlineResolver: ResolverEntry = {
  type: schemaToGraphQLType('string'),
  ...always,
  args: {},
  async resolve({ id }: { id: string }, _args: never, context) {
    const node = await validateDB(context).getNode(context, ref(TEMPLATE, id));
    // A missing template or missing content is outlined as an empty text, so this doesn't throw
    // for an unknown ID.
    return qdmlToOutline(String(node?.NodeFields.content ?? ''), OUTLINE_LENGTH);
  },
};

export const templatesPlugin: Plugin = {
  name: 'Templates',
  // Both resolvers start from the ID of the parent template and read the node anew, so addresses
  // and outlines are computed on reading and aren't stored.
  defineQueries: () => ({ 'Template.files': filesResolver, 'Template.outline': outlineResolver }),
  entityTypes: () => ({
    [TEMPLATE]: {
      typeDef: templateTypeDef,
      indexConfig: templateIndexConfig,
      vantleConverters: { [ClientVantleTypes.EntityType.TEMPLATE]: getTemplateNode },
    },
  }),
  mutatorDefs: () => ({ templateCreate }),
};
