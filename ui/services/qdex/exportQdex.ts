/*
 * Writes notes as XML into a file, bit by bit, so that no more than one note's text or one piece
 * of an attachment has to be turned into XML at a time. `exportQdex` writes the head, then for
 * each note its text and attributes, its attachments through `writeFile`, and the closing tag. All
 * of them append to the same file, so every write has to be awaited before the next. A note whose
 * text or tasks aren't on the device makes the export fail, while an attachment that isn't there
 * is left out.
 */
import { encodeBase64 } from '../../../core/base64';
import { fromHex } from '../../../core/hex';
import { attributesFromGraph, type GivenAttributes, noteAttributes } from '../../../protocol/noteAttributes';
import {
  escapeAttribute,
  escapeText,
  replaceTaskGroups,
  taskGroupsIn,
  withoutForbidden,
} from '../../../qdml';
import { gql, TaskStatus } from '../../data';
import { host, isAndroid } from '../../kit';

/** Names the format; it is never fetched. */
const DTD = 'https://xml.quilldex.com/pub/qd-export3.dtd';
/** Three bytes are four letters, so that the pieces join without a gap. */
const PIECE = 3 * 2 ** 18;

const noteExportQuery = gql(`query NoteExport($id: String!) {
  Note(id: $id) {
    label
    isUntitled
    created
    updated
    content { content size }
    tags { ... on Tag { label } }
    Attributes {
      subjectDate
      contentClass
      Location { latitude longitude altitude placeName }
      Editor { author }
      Source { source sourceURL sourceApplication }
      Reminder { reminderOrder reminderDoneTime reminderTime }
    }
    attachments { id mime width height filename applicationDataKeys data { url } recognition { content } }
  }
}`);
const noteTasksQuery = gql(`query NoteTasks($id: String!) {
  Note(id: $id) { taskGroups { noteLevelID tasks { label status sortWeight noteLevelID } } }
}`);
const applicationDataQuery = gql(
  'query ($id: String!, $key: String!) { attachmentGetApplicationDataEntry(id: $id, key: $key) { value } }',
);

/** "20201231T235959Z" */
const dateForm = (time: number): string => new Date(time).toISOString().replace(/[-:]|\.\d+/g, '');
/**
 * Escapes the text but not the name, so names must be valid XML names already.
 */
const element = (name: string, text: string): string => `<${name}>${escapeText(text)}</${name}>`;
/** "source-url" for `sourceUrl` */
export const elementOf = (param: string): string =>
  param.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
/** Nothing for a value that isn't set. */
const optional = (name: string, value: string | number | null | undefined): string =>
  value ? element(name, String(value)) : '';
/** One forbidden character would make the whole file unreadable. */
const cdata = (name: string, text: string): string =>
  text && `<${name}><![CDATA[${withoutForbidden(text).replaceAll(']]>', ']]]]><![CDATA[>')}]]></${name}>`;

/**
 * Both types follow from the query: a field taken out of it no longer compiles where it is used
 * below.
 */
type ExportedNote = Awaited<ReturnType<typeof noteExportQuery.execute>>;
type ExportedFile = ExportedNote['attachments'][number];

function attributesOf({ Attributes }: ExportedNote): string {
  const values = attributesFromGraph(Attributes satisfies GivenAttributes);
  return noteAttributes
    .map(({ name, param, isDate }) => {
      // Attributes without a value or without a `param` are left out. A `param` such as
      // `sourceUrl` becomes the element `source-url`, and dates go from milliseconds to the form
      // of `dateForm`.
      const value = values[name];
      return param && value
        ? element(elementOf(param), isDate ? dateForm(Number(value)) : String(value))
        : '';
    })
    .join('');
}

/** Tasks are no part of a note's text, and the format has no place for them: they go along as to-dos. */
async function withToDos(id: string, content: string): Promise<string> {
  // Spares notes without task groups the second query.
  if (!taskGroupsIn(content).length) return content;
  const groups = await noteTasksQuery.execute({ id });
  // Failing is better than a file in which the tasks are silently missing.
  if (!groups) throw new Error('The tasks of the note are not on this device yet');
  // A group in the text that the query doesn't know is replaced by nothing.
  return replaceTaskGroups(content, (groupID) => {
    const tasks = groups.find(({ noteLevelID }) => noteLevelID === groupID)?.tasks ?? [];
    // The order comes from `sortWeight`; for equal weights the ID decides, so that repeated
    // exports give the same order.
    return tasks
      .toSorted(
        (a, b) => compareTexts(a.sortWeight, b.sortWeight) || compareTexts(a.noteLevelID, b.noteLevelID),
      )
      .map(
        ({ label, status }) =>
          `<div><qd-todo checked="${status === TaskStatus.Completed}"/>${escapeText(label)}</div>`,
      )
      .join('');
  });
}
/**
 * Compares by code units and not by the rules of a language, so "B" comes before "a" whatever the
 * device is set to.
 */
const compareTexts = (a: string | null, b: string | null): number => {
  const [first, second] = [a ?? '', b ?? ''];
  return first < second ? -1 : first > second ? 1 : 0;
};

type Write = (text: string) => Promise<void>;

/** Only what is on the device. */
async function writeFile(write: Write, file: ExportedFile): Promise<void> {
  const { resourceCache } = host();
  const { url } = file.data;
  // Nothing has been written yet at this point, so a skipped attachment leaves no half element
  // behind.
  if (!url || !(await resourceCache.isItemCachedForURL(url))) return;
  const blob = await resourceCache.getBlob(url);
  await write('<resource><data encoding="base64">');
  // A blob of 1,000,000 bytes is read as 786,432 and then 213,568 bytes. The first piece divides
  // by three and has no padding; only the last one may end in "=", where base64 allows it.
  for (let at = 0; at < blob.size; at += PIECE)
    await write(encodeBase64(new Uint8Array(await blob.slice(at, at + PIECE).arrayBuffer())));
  const entries: string[] = [];
  for (const key of file.applicationDataKeys) {
    const value = await applicationDataQuery.execute({ id: file.id, key });
    if (value)
      entries.push(`<application-data key="${escapeAttribute(key)}">${escapeText(value)}</application-data>`);
  }
  // The recognition data comes as hex digits of UTF-8 text. Without any, `cdata` gives nothing and
  // the element is left out.
  const recognized = new TextDecoder().decode(fromHex(file.recognition.content ?? ''));
  await write(
    [
      '</data>',
      element('mime', file.mime),
      optional('width', file.width),
      optional('height', file.height),
      cdata('recognition', recognized),
      `<resource-attributes>${optional('file-name', file.filename)}${entries.join('')}</resource-attributes>`,
      '</resource>',
    ].join(''),
  );
}

/**
 * Without `appVersion` the head has no version attribute, and tags are left out unless asked for.
 */
interface QdexExport {
  appVersion?: string;
  exportTags?: boolean;
}
/** Writes the notes into one file, from which `importQdex` makes them again. */
export async function exportQdex(
  noteIDs: readonly string[],
  path: string,
  { appVersion, exportTags = false }: QdexExport = {},
): Promise<void> {
  const { files } = host();
  const write: Write = (text) => files.append(path, text);
  const version = appVersion && ` version="Quilldex ${isAndroid() ? 'Android' : 'iOS'} ${appVersion}"`;
  // Has to come before the first `write`, which only appends to `path`.
  await files.write(
    path,
    `<?xml version="1.0" encoding="UTF-8"?><!DOCTYPE qd-export SYSTEM "${DTD}">` +
      `<qd-export export-date="${dateForm(Date.now())}" application="Quilldex"${version ?? ''}>`,
  );
  for (const id of noteIDs) {
    const note = await noteExportQuery.execute({ id });
    const { content, size } = note.content;
    // A size without content means that the text exists but hasn't been loaded. Without this check
    // the note would be exported as an empty one.
    if (!content && size) throw new Error('The text of the note is not on this device yet');
    // Leaves `<note>` open, because the attachments belong inside it; it is closed after the loop
    // over them.
    await write(
      [
        '<note>',
        // The words that stand in for a title differ from language to language.
        element('title', note.isUntitled ? '' : note.label),
        cdata('content', await withToDos(id, content ?? '')),
        ...(exportTags ? note.tags.map(({ label }) => element('tag', label)) : []),
        element('created', dateForm(note.created)),
        element('updated', dateForm(note.updated)),
        `<note-attributes>${attributesOf(note)}</note-attributes>`,
      ].join(''),
    );
    // One after the other: attachments written at the same time would mix their pieces in the
    // file.
    for (const file of note.attachments) await writeFile(write, file);
    await write('</note>');
  }
  // Comes last, so a file whose export has failed on the way lacks this tag and isn't well-formed
  // XML.
  await write('</qd-export>');
}
