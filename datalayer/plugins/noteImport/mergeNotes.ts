/** Merges several notes into a new one. */
import { InvalidParameterError, NotFoundError, toError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { md5 } from '../../../core/md5';
import { firstStashEntry } from '../../../core/stash';
import { escapeAttribute, QDML_DOCTYPE } from '../../../qdml';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { validateDB } from '../../engine/surface/requestContext';
import { operation, schemaToGraphQLType } from '../../engine/surface/types';
import { findTarget, newNoteID, type Target } from './containers';
import { attributesOf, getInfoFromNote, type NoteMaterial } from './material';
import type { TasksExportData, TasksOfNotes } from './tasks';

const logger = createLogger('vellora:noteImport');
const { Note } = CoreEntityTypes;
const SEPARATOR = '<div><br /></div><hr />';
const ROOT = /<qd-note(?:\s+[^\s=>]+\s*=\s*(?:"[^"]*"|'[^']*'))*\s*(\/?)>/;

/** The contents of the root element. Null for a text without one. */
function bodyOf(content: string): string | null {
  const start = ROOT.exec(content);
  if (!start) return null;
  if (start[1]) return '';
  const from = start.index + start[0].length;
  const to = content.lastIndexOf('</qd-note>');
  return to < from ? null : content.slice(from, to);
}

async function chooseTarget(
  context: ResolverContext,
  notes: readonly (NodeRecord | null)[],
  container: string | null | undefined,
): Promise<Target> {
  const parents = notes.map((note) => firstStashEntry(note?.inputs.parent)?.srcID);
  for (const id of [container, ...parents])
    if (id) {
      const target = await findTarget(context, id).catch(() => null);
      if (target) return target;
    }
  return findTarget(context);
}

/**
 * Renames task groups and tasks that already occur in the new note: a note and its copy use the same names, but within
 * one note each must be unique.
 */
function renameTaken(
  { tasksData, noteContent }: Pick<NoteMaterial, 'tasksData' | 'noteContent'>,
  taken: Set<string>,
): { tasksData: TasksExportData | null; noteContent: string } {
  if (!tasksData) return { tasksData, noteContent };
  const fresh = new Map<string, string>();
  const nameOf = (id: string): string => fresh.get(id) ?? id;
  const claim = (id: string | undefined) => {
    if (id && taken.has(id)) fresh.set(id, uuid());
    if (id) taken.add(nameOf(id));
  };
  for (const id of new Set(tasksData.taskGroupNoteLevelIDs)) claim(id);
  for (const task of tasksData.tasks) claim(task.noteLevelID);
  return {
    tasksData: {
      taskGroupNoteLevelIDs: tasksData.taskGroupNoteLevelIDs.map(nameOf),
      tasks: tasksData.tasks.map((task) => ({
        ...task,
        taskGroupNoteLevelID: nameOf(task.taskGroupNoteLevelID),
        ...(task.noteLevelID && { noteLevelID: nameOf(task.noteLevelID) }),
      })),
    },
    noteContent: noteContent.replace(
      /(--qd-id:\s*)([^;"\s]+)/g,
      (_whole, name: string, id: string) => name + nameOf(id),
    ),
  };
}

const NoteMergeResult = schemaToGraphQLType(
  { mergedNoteID: 'string', failedNotes: 'ID[]' },
  'noteMergeResult',
);
const mergeArgs = {
  noteIDs: 'ID[]',
  container: 'ID?',
  label: 'string',
  separateContent: 'boolean',
  keepLabels: 'boolean',
  keepOriginalNotes: 'boolean',
} as const;

export const noteMerge = (tasks: TasksOfNotes): ResolverEntry =>
  operation(NoteMergeResult, mergeArgs, async (args, context) => {
    const db = validateDB(context);
    const { trc } = context;
    const { noteIDs, label } = args;
    if (noteIDs.length < 2) throw new InvalidParameterError('Need at least 2 notes for merge operation');
    const notes = await db.batchGetNodes(context, Note, noteIDs);
    const target = await chooseTarget(context, notes, args.container);
    const noteGenID = newNoteID(target);

    const read = async (note: NodeRecord) => {
      const syncContext = await db.getBestSyncContextForNode(trc, note);
      if (!syncContext || !(await db.getSyncContextMetadata(context, syncContext)))
        throw new NotFoundError(note.id, 'SyncContextMetadata not found');
      const info = await getInfoFromNote(context, tasks, {
        note,
        syncContext,
        target,
        newNoteID: noteGenID[1],
      });
      if (bodyOf(info.noteContent) === null) throw new Error('Note content in unexpected format');
      return info;
    };
    const failedNotes: string[] = [];
    const seen: Record<string, string> = {};
    const bodies: string[] = [];
    const tags = new Set<string>();
    const newTagLabels = new Set<string>();
    const attachments = new Map<string, NoteMaterial['attachmentDatas'][number]>();
    const groups = new Set<string>();
    const allTasks: TasksExportData['tasks'] = [];
    const takenIDs = new Set<string>();
    let lead: NodeRecord | null = null;
    for (const [i, id] of noteIDs.entries()) {
      const note = notes[i];
      let info: NoteMaterial;
      try {
        if (!note) throw new NotFoundError(id, 'Not in the graph');
        info = await read(note);
      } catch (error) {
        logger.warn(`noteMerge: note ${id} can't be read and stays as it is`, toError(error));
        failedNotes.push(id);
        continue;
      }
      lead ??= note;
      seen[id] = md5(info.noteContent);
      const { noteContent, tasksData } = renameTaken(info, takenIDs);
      const heading = args.keepLabels
        ? `<h1><b>${escapeAttribute(note.label)}</b></h1><div><br /></div>`
        : '';
      bodies.push(heading + bodyOf(noteContent));
      for (const tag of info.tags) tags.add(tag);
      for (const name of info.tagLabelsToCreate) newTagLabels.add(name);
      for (const file of info.attachmentDatas)
        if (!attachments.has(file.hash)) attachments.set(file.hash, file);
      for (const group of tasksData?.taskGroupNoteLevelIDs ?? []) groups.add(group);
      allTasks.push(...(tasksData?.tasks ?? []));
    }
    const body = bodies.join(args.separateContent ? SEPARATOR : '');
    const tasksData = { taskGroupNoteLevelIDs: [...groups], tasks: allTasks };
    const { results } = await db.runMutator(trc, 'noteImportInternal', {
      created: Date.now(),
      ...(lead && attributesOf(lead)),
      noteGenID,
      noteContent: `${QDML_DOCTYPE}<qd-note>${body}</qd-note>`,
      ...(allTasks.length > 0 && { tasksData: JSON.stringify(tasksData) }),
      untitledNoteLabel: label,
      label,
      attachments: JSON.stringify([...attachments.values()]),
      tags: [...tags],
      newTagLabels: [...newTagLabels],
      container: target.container,
      ...(!args.keepOriginalNotes && { notesToTrash: Object.keys(seen), seen }),
    });
    return { mergedNoteID: results.result, failedNotes };
  });
