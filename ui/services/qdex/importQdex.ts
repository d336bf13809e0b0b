import { uuid } from '../../../core/ids';
import { md5 } from '../../../core/md5';
import { DEFAULT_NOTE_CONTENT, showAllMedia } from '../../../qdml';
import {
  connector,
  createTagMutation,
  createWholeNoteMutation,
  defaultNotebookIDQuery,
  noteExpungeMutation,
  tagsQueryForPrefix,
  updateNoteContentMutation,
} from '../../data';
import { I18NTable, translate } from '../../i18n';
import { host } from '../../kit';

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

/** All three or none; a missing one is 0. */
function locationOf(attributes: Element | undefined) {
  const [latitude = 0, longitude = 0, altitude = 0] = ['latitude', 'longitude', 'altitude'].map((name) =>
    numberOf(attributes, name),
  );
  return latitude || longitude || altitude ? { latitude, longitude, altitude } : {};
}

interface Resource {
  bytes: Uint8Array;
  hash: string;
  mime: string;
  filename: string;
  applicationData: Record<string, string>;
}
function resourceOf(element: Element): Resource[] {
  const mime = textOf(element, 'mime');
  const [data] = childrenOf(element, 'data');
  if (!mime || !data?.textContent) return [];
  const bytes =
    data.getAttribute('encoding') === 'base64'
      ? Uint8Array.from(atob(data.textContent.replace(/\s/g, '')), (c) => c.charCodeAt(0))
      : new TextEncoder().encode(data.textContent);
  const [attributes] = childrenOf(element, 'resource-attributes');
  const entries = childrenOf(attributes, 'application-data').map((entry) => [
    entry.getAttribute('key') ?? '',
    entry.textContent ?? '',
  ]);
  const filename = textOf(attributes, 'file-name') ?? 'Attachment.dat';
  return [{ bytes, hash: md5(bytes), mime, filename, applicationData: Object.fromEntries(entries) }];
}

async function tagOf(label: string): Promise<string> {
  const known = await tagsQueryForPrefix.execute({ prefix: label });
  return known.find((tag) => tag.label === label)?.id ?? createTagMutation.execute({ tagName: label });
}

async function upload(noteID: string, resource: Resource): Promise<void> {
  const { bytes, mime, filename } = resource;
  const applicationData = JSON.stringify(resource.applicationData);
  const { files } = host();
  const path = `${files.cacheDir}/upload-${uuid()}`;
  await files.write(path, bytes);
  try {
    const parent = { parentID: noteID, parentType: 'Note' };
    await connector.uploadFile({ path, mime, filename, applicationData, ...parent });
  } finally {
    await files.unlink(path);
  }
}

async function importNote(
  note: Element,
  container: string,
  importTags: boolean,
  noteSeed?: string,
): Promise<string> {
  const [attributes] = childrenOf(note, 'note-attributes');
  const resources = childrenOf(note, 'resource').flatMap(resourceOf);
  const content = showAllMedia(textOf(note, 'content') ?? DEFAULT_NOTE_CONTENT, resources);
  const tags: string[] = [];
  if (importTags)
    for (const { textContent } of childrenOf(note, 'tag'))
      if (textContent) tags.push(await tagOf(textContent));
  const id = await createWholeNoteMutation.execute({
    // Files become part of a note when its text, written after them, shows them.
    noteContent: resources.length ? DEFAULT_NOTE_CONTENT : content,
    container,
    noteSeed,
    untitledNoteLabel: translate(I18NTable.NoteEditor, 'untitledNoteLabel'),
    label: textOf(note, 'title'),
    ...(tags.length && { tags }),
    created: timeOf(note, 'created'),
    updated: timeOf(note, 'updated'),
    subjectDate: numberOf(attributes, 'subject-date'),
    ...locationOf(attributes),
    placeName: textOf(attributes, 'place-name'),
    author: textOf(attributes, 'author'),
    source: textOf(attributes, 'source'),
    sourceUrl: textOf(attributes, 'source-url'),
    sourceApplication: textOf(attributes, 'source-application'),
    contentClass: textOf(attributes, 'content-class'),
    reminderOrder: numberOf(attributes, 'reminder-order'),
    reminderTime: timeOf(attributes, 'reminder-time'),
    reminderDoneTime: timeOf(attributes, 'reminder-done-time'),
  });
  try {
    for (const resource of resources) await upload(id, resource);
    if (resources.length) await updateNoteContentMutation.execute({ noteID: id, noteContent: content });
  } catch (error) {
    // It will be imported anew, and half a note is not to stay beside it.
    await noteExpungeMutation.execute({ noteID: id });
    throw error;
  }
  return id;
}

export interface QdexImport {
  /** The default notebook when absent. */
  targetNotebook?: string;
  importTags?: boolean;
  /** How many notes of the file are here already. */
  done?: number;
  /** The same seed makes the same notes again, not others beside them. */
  seed?: string;
  /** Called after each note; answers whether to go on. */
  onNote?(done: number): Promise<boolean>;
}
/** Makes a note of each one in a Qdex file and answers their ids. */
export async function importQdex(
  path: string,
  { targetNotebook, importTags = false, done = 0, seed, onNote }: QdexImport = {},
): Promise<string[]> {
  const text = await host().files.readText(path);
  const root = new DOMParser().parseFromString(text, 'application/xml').documentElement;
  // The browser shows what it could read of a broken file: notes that end in the middle.
  if (root.tagName !== 'qd-export' || root.querySelector('parsererror'))
    throw new Error('This is no whole Qdex file');
  const container = targetNotebook ?? (await defaultNotebookIDQuery.execute());
  if (!container) throw new Error('The account has no default notebook yet');
  const ids: string[] = [];
  for (const [at, note] of childrenOf(root, 'note').entries()) {
    if (at < done) continue;
    ids.push(await importNote(note, container, importTags, seed && `${seed}-${at}`));
    if ((await onNote?.(at + 1)) === false) break;
  }
  return ids;
}
