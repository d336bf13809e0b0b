import { decodeBase64 } from '../../../core/base64';
import { toError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { noteAttributes } from '../../../protocol/noteAttributes';
import { DEFAULT_NOTE_CONTENT, replaceTaskGroups } from '../../../qdml';
import {
  createTagMutation,
  defaultNotebookIDQuery,
  type NoteImport,
  noteImportMutation,
  tagsQueryForPrefix,
} from '../../data';
import { isTooLarge } from '../../editor/session/failures';
import { I18NTable, translate } from '../../i18n';
import { host } from '../../kit';
import { elementOf } from './exportQdex';

const logger = createLogger('ui');

const childrenOf = (element: Element | undefined, name: string): Element[] =>
  [...(element?.children ?? [])].filter(({ tagName }) => tagName === name);
const textOf = (element: Element | undefined, name: string): string | undefined =>
  childrenOf(element, name)[0]?.textContent || undefined;
const numberOf = (element: Element | undefined, name: string): number | undefined => {
  const number = Number(textOf(element, name));
  return Number.isFinite(number) ? number : undefined;
};
/** "20201231T235959Z"; a time that can't be read is left to the data layer. */
function timeOf(element: Element | undefined, name: string): number | undefined {
  const parts = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z$/.exec(textOf(element, name) ?? '');
  if (!parts) return undefined;
  const [year, month, day, hour, minute, second] = parts.slice(1).map(Number) as [number, ...number[]];
  return Date.UTC(year, month! - 1, day, hour, minute, second);
}

const flagOf = (element: Element | undefined, name: string): true | undefined =>
  textOf(element, name) === 'true' || undefined;
const readers = { string: textOf, number: numberOf, timestamp: numberOf, boolean: flagOf };
function attributesOf(element: Element | undefined): Partial<NoteImport> {
  const given = noteAttributes.flatMap(({ param, type, isDate }) =>
    param ? [[param, (isDate ? timeOf : readers[type])(element, elementOf(param))]] : [],
  );
  return { ...Object.fromEntries(given), ...locationOf(element) };
}
/** All three or none; a missing one is 0. */
function locationOf(attributes: Element | undefined) {
  const [latitude = 0, longitude = 0, altitude = 0] = ['latitude', 'longitude', 'altitude'].map((name) =>
    numberOf(attributes, name),
  );
  if (latitude || longitude || altitude) return { latitude, longitude, altitude };
  return { latitude: undefined, longitude: undefined, altitude: undefined };
}

interface Resource {
  bytes: Uint8Array;
  mime: string;
  filename: string;
  applicationData: Record<string, string>;
}
type ImportedFile = Omit<Resource, 'bytes'> & { path: string };

function bytesOf(data: Element): Uint8Array | null {
  const text = data.textContent ?? '';
  if (data.getAttribute('encoding') !== 'base64') return new TextEncoder().encode(text);
  try {
    return decodeBase64(text);
  } catch {
    return null;
  }
}
function resourceOf(element: Element, onLost: QdexImport['onLost']): Resource[] {
  const mime = textOf(element, 'mime');
  const [data] = childrenOf(element, 'data');
  if (!mime || !data?.textContent) return [];
  const [attributes] = childrenOf(element, 'resource-attributes');
  const entries = childrenOf(attributes, 'application-data').map((entry) => [
    entry.getAttribute('key') ?? '',
    entry.textContent ?? '',
  ]);
  const filename = textOf(attributes, 'file-name') ?? 'Attachment.dat';
  const bytes = bytesOf(data);
  if (bytes) return [{ bytes, mime, filename, applicationData: Object.fromEntries(entries) }];
  logger.error('A file in a Qdex file can’t be read, and is left out:', filename);
  onLost?.(filename);
  return [];
}

async function tagOf(label: string): Promise<string> {
  const known = await tagsQueryForPrefix.execute({ prefix: label });
  const id = known.find((tag) => tag.label === label)?.id;
  return id ?? createTagMutation.execute({ tagName: label, isForNote: true });
}

async function importNote(
  note: Element,
  container: string,
  { importTags = false, onLost, chosenTags = [], chosenTitle }: QdexImport,
  noteSeed?: string,
): Promise<string> {
  const [attributes] = childrenOf(note, 'note-attributes');
  const resources = childrenOf(note, 'resource').flatMap((element) => resourceOf(element, onLost));
  const tags = [...chosenTags];
  if (importTags)
    for (const { textContent } of childrenOf(note, 'tag'))
      if (textContent) tags.push(await tagOf(textContent));
  const { files, editorHelper } = host();
  const attachments: ImportedFile[] = [];
  try {
    for (const { bytes, ...resource } of resources) {
      const path = `${editorHelper.temporaryDirectory}/qdex-import-resource-${uuid()}.dat`;
      attachments.push({ ...resource, path });
      await files.write(path, bytes);
    }
    const { noteID } = await noteImportMutation.execute({
      // The file has no tasks, and their ids belong to the note that it was made from.
      noteContent: replaceTaskGroups(textOf(note, 'content') ?? DEFAULT_NOTE_CONTENT, () => ''),
      container,
      noteSeed,
      untitledNoteLabel: translate(I18NTable.NoteEditor, 'untitledNoteLabel'),
      label: chosenTitle ?? textOf(note, 'title'),
      ...(tags.length && { tags }),
      attachments,
      created: timeOf(note, 'created'),
      updated: timeOf(note, 'updated'),
      ...attributesOf(attributes),
    });
    return noteID;
  } finally {
    // The data layer has copies. What is left for want of room goes with the rest of the folder.
    for (const { path } of attachments) await files.unlink(path).catch(() => {});
  }
}

/** What the user has chosen for the notes of a file. */
export interface ImportChoice {
  /** The default notebook when absent. */
  targetNotebook?: string | undefined;
  chosenTags?: readonly string[];
  /** Replaces the title of a note that is alone in its file. */
  chosenTitle?: string | undefined;
}
interface QdexImport extends ImportChoice {
  importTags?: boolean;
  /**
   * Asked before each note for the seed of its id: the same one makes the same note again, not another beside it. Null
   * leaves the note out, since it is here already.
   */
  seedOf?(at: number): Promise<string | null>;
  /** Called for each file within a note that can't be read; the note comes without it. */
  onLost?(filename: string): void;
  /** Called for each note that is too large for this account. Without it, the import ends there. */
  onTooLarge?(title: string): void;
  /** Called after each note; answers whether to go on. */
  onNote?(at: number, id: string): Promise<boolean>;
}
/** Makes a note of each one in a Qdex file and answers their ids. */
export async function importQdex(path: string, options: QdexImport = {}): Promise<string[]> {
  const { targetNotebook, seedOf, onTooLarge, onNote } = options;
  const text = await host().files.readText(path);
  const root = new DOMParser().parseFromString(text, 'application/xml').documentElement;
  // The browser shows what it could read of a broken file: notes that end in the middle.
  if (root.tagName !== 'qd-export' || root.querySelector('parsererror'))
    throw new Error('This is no whole Qdex file');
  const container = targetNotebook ?? (await defaultNotebookIDQuery.execute());
  if (!container) throw new Error('The account has no default notebook yet');
  const ids: string[] = [];
  const notes = childrenOf(root, 'note');
  const chosenTitle = notes.length === 1 ? options.chosenTitle : undefined;
  for (const [at, note] of notes.entries()) {
    const seed = await seedOf?.(at);
    if (seed === null) continue;
    try {
      const id = await importNote(note, container, { ...options, chosenTitle }, seed);
      ids.push(id);
      if ((await onNote?.(at, id)) === false) break;
    } catch (error) {
      if (!onTooLarge || !isTooLarge(toError(error))) throw error;
      logger.error('A note in a Qdex file is too large, and is left out:', toError(error));
      onTooLarge(textOf(note, 'title') ?? translate(I18NTable.NoteEditor, 'untitledNoteLabel'));
    }
  }
  return ids;
}
