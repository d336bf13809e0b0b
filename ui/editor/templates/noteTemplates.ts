import { toError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import type { NoteTaskGroup, TemplatePayload } from '../../../pages/editor/protocol';
import { qdmlToOutline } from '../../../qdml';
import { nameAbovePreview, nameBefore } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import { host, showAlert } from '../../kit';
import { fetchFiles } from '../../notes/attachments';
import { tellOf } from '../../notes/options/tellOf';
import { fullMicrotemplateData } from '../../onboarding/microtemplates/microtemplates';
import { remember } from '../attachments/chosenFiles';
import type { AttachmentRecord } from '../attachments/documents';
import { openPage, uploadResources } from '../attachments/insertFiles';
import { describe } from '../attachments/NoteEditorResourceManager';
import { tellOfRefused } from '../attachments/refusedFiles';
import type { Editor } from '../screen/Editor';
import { getTaskGroupInputFromTaskGroups } from '../tasks/taskGroups';
import { createTemplateMutation, templateQuery } from './documents';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');
export const OUTLINE_LENGTH = 80;

/** What a note can begin with. */
export interface NoteTemplate extends Omit<TemplatePayload, 'resources'> {
  id: string;
  files?: readonly AttachmentRecord[];
}

interface TemplateName {
  label: string;
  outline: string;
}
/** A template of a note without a title is named after its first line, like that note. */
export function withName<T extends TemplateName>(template: T): T {
  const { label, outline } = template;
  const { title, snippet } = nameAbovePreview({ label, isUntitled: !nameBefore(label), snippet: outline });
  return { ...template, label: title, outline: snippet };
}

/** One of those that come with the app, or of the person's own. */
export async function findTemplate(id: string): Promise<NoteTemplate> {
  const common = fullMicrotemplateData[id];
  if (common) return { id, title: common.title(), qdml: common.content() };
  const { label, content, taskGroups, files } = await templateQuery.execute({ id });
  return {
    id,
    title: nameBefore(label),
    qdml: content,
    taskGroups: (taskGroups ?? []) as NoteTaskGroup[],
    files,
  };
}

/** Fetches the files, so that the template works offline. Those that fail are fetched when the template is used. */
export function fetchAhead(files: readonly { data: { url: string | null } }[]): void {
  fetchFiles(files.flatMap(({ data: { url } }) => url ?? [])).catch((error) =>
    logger.info('A template still lacks a file', error),
  );
}

/** The text is in the note at once. Files are added when they arrive. */
export async function applyTemplate(
  editor: Editor,
  { files = [], ...template }: Omit<NoteTemplate, 'id'>,
): Promise<void> {
  const at = openPage(editor);
  const { page, session } = at;
  const places = files.map((file) => ({ ...describe(file), reference: uuid() }));
  const resources = places.map(({ url: _, ...place }) => ({ ...place, state: 'loading' as const }));
  const { resourceCache } = host();
  const requests = await Promise.all(
    places.map(async ({ url = '', hash: _, ...file }) => {
      const isHere = url !== '' && (await resourceCache.isItemCachedForURL(url));
      return { ...file, path: isHere ? await resourceCache.resolvedPathForURL(url) : url };
    }),
  );
  // The files must be noted before the text is there. If the app ends in between, the next start adds them.
  const choice = files.length ? remember(editor.manager.owner, session, requests) : undefined;
  await choice?.isNoted.catch(() => {});
  page.send('setViewMode', false, true);
  await page.ask('activatePayload', { ...template, resources });
  await session.save();
  if (!files.length) return;
  // While files are being stored, the note can't be left. So fetch them before that, since it takes longest.
  const areHere = await fetchFiles(places.map(({ url = '' }) => url)).then(
    () => true,
    () => false,
  );
  // Placeholders that were deleted or undone meanwhile don't come back.
  const refused = await uploadResources(editor, requests, at, choice);
  // If the account is full, the user has been told already.
  if (!areHere && refused.length) tellOfRefused(refused);
}

export function tellFailedTemplate(error: unknown): void {
  logger.error('Could not use the template', toError(error));
  showAlert(text('templateFailed'));
}

export async function isSaveAsTemplateDisabled({ page }: Editor): Promise<boolean> {
  const can = await page?.ask('queryCreateTemplateAvailability').catch(() => undefined);
  return !(can?.featureEnabled && can.hasNoteGuid && can.hasValidContent);
}
/** Saves the present text of the page, with its title. */
export async function saveAsTemplate(editor: Editor): Promise<void> {
  const { page, state, titleInPage } = editor;
  const { noteID: note } = state;
  if (!page || !note) return;
  // A list offers this for any note, since it doesn't know whether the note is empty.
  if (await isSaveAsTemplateDisabled(editor)) return showAlert(text('templateNotSaved'));
  const label = titleInPage.trim() || text('untitledNoteLabel');
  try {
    const { qdml: content, taskGroups } = await page.readNote();
    const tasks = getTaskGroupInputFromTaskGroups(taskGroups);
    await createTemplateMutation.execute({ note, label, content, taskGroups: tasks });
    fetchAhead(state.note?.attachments ?? []);
    const name = withName({ label, outline: qdmlToOutline(content, OUTLINE_LENGTH) }).label;
    tellOf(name, (NOTE_TITLE) => text('templateSaved', { NOTE_TITLE }));
  } catch (error) {
    logger.error(`Could not make a template of [${note}]:`, toError(error));
    showAlert(text('templateNotSaved'));
  }
}
