/**
 * What other apps share lies in the host until the user has said where it belongs. Then it becomes an addition with the same
 * id, and only after that it is removed from the host, so it is never lost and never there twice. A stranger may have sent it,
 * so nothing begins by itself.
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

/** What the user hasn’t decided on yet, the newest first. From now on it is theirs, whoever signs in after them. */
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
    // The app has ended after it was saved and before it left the queue.
    if (kept.has(id) || (await isAdditionDone(id))) {
      await sharedIn.remove(id);
      continue;
    }
    if (owner && !thing.owner) await sharedIn.mark(id, { owner });
    waiting.push(thing);
  }
  return waiting;
}

/** A page or markup that has still to become the text of a note. The addition has what the note says if that fails. */
export interface PendingClip {
  id: string;
  addition: Addition;
  clip: NonNullable<SharedContent['clip']>;
  info: SharedEventInfo;
  /** It goes by the name of its site, since the page couldn’t be asked for its title. */
  isUntitled?: boolean;
  /** More was shared than the address and the title: all of it stands above the page. */
  isBelow?: boolean;
}
export const pendingClips = async (): Promise<PendingClip[]> =>
  (await unfinishedAdditions(CLIP_MAKER)).map(({ id, addition }) => ({
    id,
    addition,
    ...(addition.work as Pick<PendingClip, 'clip' | 'info' | 'isUntitled' | 'isBelow'>),
  }));

/** Brings it into its note, which is made only now. Answers what it lacks. */
async function bringIn(id: string, info: SharedEventInfo): Promise<AdditionResult> {
  const time = new TimeInterval();
  try {
    const result = await finishAddition(id);
    if (!result.note) return result;
    recordClipImported(info, result.note, time.getDuration());
    for (const { mime } of result.refused) recordPartRefused(info, result.note, mime, false);
    return result;
  } catch (error) {
    recordClipRefused(info);
    throw error;
  }
}

/** The note gets the page, or what was shared alone if the page is not to be had. */
export async function finishClip(
  { id, addition, info, isUntitled, isBelow }: PendingClip,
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
  // It was read before another run had brought it in.
  if (await keepAddition(id, whole, owner)) return;
  const result = await bringIn(id, info);
  if (clip.error && result.note) recordPartRefused(info, result.note, info.details[0] ?? '', true);
}

/** Done when it is safe, and no longer in the queue. Answers the files that the note couldn't take. */
export async function saveShared(
  thing: SharedThing,
  { title, container, isSpace, tags }: Choice,
  owner: number | undefined,
): Promise<AdditionResult | null> {
  const time = new TimeInterval();
  const { files, sharedIn } = host();
  const { id } = thing;
  const { markup, url, clip, title: proposed, isUntitled = false } = contentOf(thing);
  // Another window may have saved it, and taken its files with it.
  if (await isAdditionDone(id)) {
    await sharedIn.remove(id).catch(() => {});
    return null;
  }
  const added: AddedFile[] = [];
  for (const [i, { path, name, mime }] of thing.files.entries()) {
    const copy = `${files.cacheDir}/picked/${id}-${i}`;
    await files.copy(path, copy);
    if (isExport(name)) {
      await importShared({ id: `${id}-${i}`, path: copy, name }, container, owner);
      continue;
    }
    const type = mime.split(';')[0]!.trim();
    added.push({ path: copy, mime: type || 'application/octet-stream', filename: name });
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
  // From here on the data layer has it, even if the app ends now.
  await sharedIn.remove(id);
  recordClipKept(info, time.getDuration());
  return clip ? null : bringIn(id, info);
}
