/**
 * Things that other apps share stay in the host until the user has said where they belong. Then each becomes an addition
 * with the same id, and is only removed from the host after that. So nothing is lost or added twice. Since a stranger may
 * have sent it, nothing happens without the user.
 */
import type { SharedThing } from '../../../host/types';
import {
  type AddedFile,
  type AddedNote,
  type Addition,
  type AdditionResult,
  finishAddition,
  isAdditionDone,
  keepAddition,
  SHARE_EXTENSION_SOURCE,
  sanitizeNoteLabel,
  TimeInterval,
  unfinishedAdditions,
} from '../../data';
import { mimeOfFile } from '../../editor/attachments/mimeTypes';
import { recordLimit } from '../../editor/attachments/NoteEditorResourceManager';
import { host } from '../../kit';
import { importShared, isExport } from '../../services/links/openFiles';
import type { ClipResult } from '../clipper/SnarferView';
import {
  recordClipImported,
  recordClipKept,
  recordClipRefused,
  recordPartRefused,
  type SharedEventInfo,
} from './events';
import { contentOf, type SharedContent } from './sharedContent';

/** Who keeps the pages that wait for a network to be clipped. */
const CLIP_MAKER = 'sharedPage';

export interface Choice {
  title: string;
  /** The default notebook if absent. */
  container?: string | undefined;
  isSpace?: boolean | undefined;
  tags: readonly string[];
}

/** The things that still need a decision, the newest first. From now on they belong to this user, whoever signs in later. */
export async function waitingThings(owner: number | undefined): Promise<SharedThing[]> {
  const { sharedIn } = host();
  const ids = await sharedIn.list();
  if (!ids.length) return [];
  const unfinished = await Promise.all([unfinishedAdditions(), unfinishedAdditions(CLIP_MAKER)]);
  const kept = new Set(unfinished.flat().map(({ id }) => id));
  const waiting: SharedThing[] = [];
  for (const id of ids.toReversed()) {
    const thing = await sharedIn.read(id);
    if (!thing || (thing.owner && thing.owner !== owner)) continue;
    // The app has ended after this was saved and before it was removed from the queue.
    if (kept.has(id) || (await isAdditionDone(id))) {
      await sharedIn.remove(id);
      continue;
    }
    if (owner && !thing.owner) await sharedIn.mark(id, { owner });
    waiting.push({
      ...thing,
      files: thing.files.map((file) => ({ ...file, mime: mimeOfFile(file.name, file.mime) })),
    });
  }
  return waiting;
}

/**
 * A page or markup that is still to be converted to the text of a note. The addition contains the text for the case that
 * this fails.
 */
export interface PendingClip {
  id: string;
  addition: Addition;
  clip: NonNullable<SharedContent['clip']>;
  info: SharedEventInfo;
  /** The note is named after the site, since the page's title isn't known yet. */
  isUntitled?: boolean;
  /** If more than the address and title was shared, all of it is above the page. */
  isBelow?: boolean;
}
export const pendingClips = async (): Promise<PendingClip[]> =>
  (await unfinishedAdditions(CLIP_MAKER)).map(({ id, addition }) => ({
    id,
    addition,
    ...(addition.work as Pick<PendingClip, 'clip' | 'info' | 'isUntitled' | 'isBelow'>),
  }));

/** Brings it into its note, which is only created now. Returns what couldn't be added. */
async function bringIn(
  id: string,
  info: SharedEventInfo,
  time = new TimeInterval(),
): Promise<AdditionResult> {
  try {
    const result = await finishAddition(id);
    if (result.limit) recordLimit(result.limit);
    if (!result.note) return result;
    recordClipImported(info, result.note, time.getDuration());
    for (const { mime } of result.refused) recordPartRefused(info, result.note, mime, false);
    return result;
  } catch (error) {
    recordClipRefused(info);
    throw error;
  }
}

/**
 * Clips the page into the note. If the page can't be fetched, the note only gets what was shared. `time` began when the page
 * was asked for.
 */
export async function finishClip(
  { id, addition, info, isUntitled, isBelow, time }: PendingClip & { time: TimeInterval },
  clip: ClipResult,
  pageTitle: string,
  owner: number | undefined,
): Promise<void> {
  const { maker: _, work: __, ...plain } = addition;
  const { source } = clip.attributes;
  const note = {
    ...(plain.note as AddedNote),
    ...(isUntitled && pageTitle && { label: sanitizeNoteLabel(pageTitle, '') }),
    ...(source && { source }),
  };
  const above = isBelow ? `${plain.markup}<div><br/></div>` : '';
  const whole = clip.error
    ? plain
    : { ...plain, note, files: clip.attachments, markup: above + clip.noteContent };
  // Another run has already brought it in.
  if (await keepAddition(id, whole, owner)) return;
  const result = await bringIn(id, info, time);
  if (clip.error && result.note) recordPartRefused(info, result.note, info.details[0] ?? '', true);
}

/** Resolves once it is stored and removed from the queue. Returns the files that the note couldn't take. */
export async function saveShared(
  thing: SharedThing,
  { title, container, isSpace, tags }: Choice,
  owner: number | undefined,
): Promise<AdditionResult | null> {
  const time = new TimeInterval();
  const { files, sharedIn } = host();
  const { id } = thing;
  const { markup, url, clip, title: proposed, isUntitled = false } = contentOf(thing);
  // Another window may have saved it already, together with its files.
  if (await isAdditionDone(id)) {
    await sharedIn.remove(id).catch(() => {});
    return null;
  }
  const added: AddedFile[] = [];
  /** Exported notes have titles of their own. */
  const chosenTitle = thing.files.length === 1 && title !== proposed ? title : undefined;
  for (const [i, { path, name, mime }] of thing.files.entries()) {
    const copy = `${files.cacheDir}/picked/${id}-${i}`;
    await files.copy(path, copy);
    if (isExport(name)) {
      const choice = { targetNotebook: container, chosenTags: tags, chosenTitle };
      await importShared({ id: `${id}-${i}`, path: copy, name }, choice, owner);
      continue;
    }
    added.push({ path: copy, mime, filename: name });
  }
  if (thing.files.length && !added.length && !markup) {
    await sharedIn.remove(id);
    return null;
  }
  const note = {
    untitledNoteLabel: title,
    label: title,
    source: SHARE_EXTENSION_SOURCE,
    tags,
    ...(container && { container }),
    ...(url && { sourceUrl: url }),
  };
  const details = [
    ...(markup ? [clip?.type === 'html' ? 'html' : (url ?? 'text')] : []),
    ...added.map(({ mime }) => mime),
  ];
  const info = { id, container, isSpace, tags, details };
  const work = clip && {
    maker: CLIP_MAKER,
    work: {
      clip,
      info,
      isUntitled: isUntitled && title === proposed,
      isBelow: clip.said !== undefined && clip.said !== title,
    },
  };
  await keepAddition(id, { note, files: added, markup, ...work }, owner);
  // The data layer has it now, even if the app ends.
  await sharedIn.remove(id);
  recordClipKept(info, time.getDuration());
  return clip ? null : bringIn(id, info);
}
