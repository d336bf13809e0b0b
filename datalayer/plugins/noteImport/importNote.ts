/** Creates a note from something from outside: another program's export, something shared, a web page. */
import { GraphQLInputObjectType, GraphQLList, GraphQLNonNull } from 'graphql';
import { exportedTaskFields } from '../../../protocol/tasks';
import { showAllMedia } from '../../../qdml';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { FileInfo, ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { validateDB } from '../../engine/surface/requestContext';
import { schemaToGraphQLArgs, schemaToGraphQLType } from '../../engine/surface/types';
import type { AttachmentCreateData } from '../../model/newAttachment';
import { noteCreationParams } from '../../model/newNote';
import { findTarget, newNoteID } from './containers';
import { stageAttachment } from './staging';
import type { TasksExportData } from './tasks';

/**
 * Marks each field type as optional: { title: 'string' } becomes { title: 'string?' }. The cast
 * repeats this for the types, which Object.fromEntries would lose.
 */
const optional = <const T extends Record<string, string>>(fields: T) =>
  Object.fromEntries(Object.entries(fields).map(([name, type]) => [name, `${type}?`])) as {
    [K in keyof T]: `${T[K]}?`;
  };
/**
 * Takes out the parameters that an import must not accept from its caller, such as the owner, the
 * id and the orders to delete or trash other notes. untitledNoteLabel is taken out for another
 * reason: it is put back below as it is, while the remaining attributes become optional.
 */
const {
  attachmentHashes: _hashes,
  noteGenID: _id,
  owner: _owner,
  sourceNoteID: _source,
  deleteSourceNote: _delete,
  notesToTrash: _trash,
  untitledNoteLabel,
  ...attributes
} = noteCreationParams;

const AttachmentImportInfo = schemaToGraphQLType(
  {
    path: 'string',
    takeFileOwnership: 'boolean?',
    filename: 'string',
    mime: 'string',
    applicationData: 'map<string>?',
    placeholderHash: 'string?',
  },
  'AttachmentImportInfo',
  false,
  true,
);
const TaskCreateSchema = schemaToGraphQLType(exportedTaskFields, 'TaskCreateSchema', false, true);
const TasksExportDataInput = new GraphQLInputObjectType({
  name: 'TasksExportData',
  fields: {
    tasks: { type: new GraphQLNonNull(new GraphQLList(TaskCreateSchema)) },
    taskGroupNoteLevelIDs: { type: schemaToGraphQLType('string[]', '', false, true) },
  },
});

interface ImportedFile {
  path: string;
  takeFileOwnership?: boolean | null;
  filename: string;
  mime: string;
  applicationData?: Record<string, string> | null;
  /** What the text has in place of the file's own hash. */
  placeholderHash?: string | null;
}
/**
 * The fields named here are those that the resolver handles itself. The other attributes come in
 * through the Record and are passed on unread.
 */
interface ImportArgs extends Record<string, unknown> {
  noteContent: string;
  container?: string | null;
  noteSeed?: string | null;
  attachments?: readonly ImportedFile[] | null;
  tasksData?: TasksExportData | null;
}

/** Other programs may give types that would break the markup. */
const MIME_TYPE = /^[\w.+-]+\/[\w.+-]+$/;
/**
 * The whole string must be a bare type: 'image/png' stays, but 'text/html; charset=utf-8' has a
 * semicolon and a space and becomes 'application/octet-stream'.
 */
const safeMime = (mime: string): string => (MIME_TYPE.test(mime) ? mime : 'application/octet-stream');

/**
 * Files whose nodes aren't here are left out, so there may be fewer hashes than attachments.
 */
async function hashesOf(context: ResolverContext, note: NodeRecord): Promise<string[]> {
  const ids = Object.values(note.outputs.attachments ?? {}).map(({ dstID }) => dstID);
  if (!ids.length) return [];
  const files = await validateDB(context).batchGetNodes(context, CoreEntityTypes.Attachment, ids);
  return files.flatMap((file) => (file ? [file.NodeFields.data.hash] : []));
}

/** With a `noteSeed`, a note that an earlier try has made stays as it is, with what was written into it since. */
export const noteImport: ResolverEntry = {
  type: schemaToGraphQLType({ noteID: 'ID', attachmentHashes: 'string[]' }, 'noteImportResult'),
  args: {
    ...schemaToGraphQLArgs({ noteContent: 'string', untitledNoteLabel, ...optional(attributes) }),
    attachments: { type: new GraphQLList(AttachmentImportInfo) },
    tasksData: { type: TasksExportDataInput },
  },
  // Settles the target and id, stages each file under its real hash, corrects the text to match,
  // and then creates the note in one mutation. Until that last step no note exists, so an error in
  // a file leaves none behind.
  async resolve(_parent, args: ImportArgs, context) {
    const db = validateDB(context);
    const { trc } = context;
    const { attachments, tasksData, noteContent, noteSeed, ...given } = args;
    const target = await findTarget(context, args.container);
    // The id is needed before the note exists, because the staged files name it as their parent.
    const noteGenID = newNoteID(target, noteSeed);
    const noteID = noteGenID[1];
    // Without a seed the id is new, so there is nothing to look for. With one, a note found here
    // ends the import before any file is staged again.
    const made = noteSeed && (await db.getNode(context, { id: noteID, type: CoreEntityTypes.Note }));
    if (made) return { noteID, attachmentHashes: await hashesOf(context, made) };
    const uploader = db.getFileUploader(CoreEntityTypes.Note);
    const staged = new Map<string, AttachmentCreateData>();
    let content = noteContent;
    for (const { placeholderHash, applicationData, ...entry } of attachments ?? []) {
      const file: FileInfo = {
        ...entry,
        mime: safeMime(entry.mime),
        parentID: noteID,
        parentType: CoreEntityTypes.Note,
      };
      // The hash is worked out first because it decides whether the file is staged at all, and
      // because the text refers to files by it.
      const { hash, size } = await uploader.getHashAndSize(trc, file);
      // The same file given twice is staged once, with the name and application data of the first.
      if (!staged.has(hash)) {
        staged.set(hash, {
          ...(await stageAttachment(trc, uploader, file, target, { hash, size })),
          ...(applicationData && { applicationData }),
        });
      }
      // Outside the check for duplicates on purpose: if placeholders p1 and p2 both turn out to be
      // file h, both hash="p1" and hash="p2" must become hash="h".
      if (placeholderHash) content = content.replaceAll(`hash="${placeholderHash}"`, `hash="${hash}"`);
    }
    // A Map keeps the order of insertion, so the files and the returned hashes follow the given
    // attachments, with repeats left out.
    const files = [...staged.values()];
    // The target's container overrides the one in given, which may be missing. showAllMedia has to
    // see the text after all placeholders were replaced, since it is matched with the staged
    // files.
    await db.runMutator(trc, 'noteImportInternal', {
      ...given,
      container: target.container,
      noteGenID,
      noteContent: showAllMedia(content, files),
      attachments: JSON.stringify(files),
      ...(tasksData && { tasksData: JSON.stringify(tasksData) }),
    });
    return { noteID, attachmentHashes: files.map(({ hash }) => hash) };
  },
};
