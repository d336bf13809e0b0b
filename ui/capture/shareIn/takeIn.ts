/** The road of what other apps share: it lies in the host until an addition has it, which the data layer makes a note of. */
import type { SharedThing } from '../../../host/types';
import type { AddedFile } from '../../data/additions';
import { finishAddition, isAdditionDone, keepAddition, unfinishedAdditions } from '../../data/additions';
import { host } from '../../kit';
import { contentOf } from './sharedContent';

/** Marks the notes that are made of what was shared. */
export const SHARE_EXTENSION_SOURCE = 'mobile.share.extension';

export interface Choice {
  title: string;
  /** The default notebook if absent. */
  container?: string | undefined;
  tags: readonly string[];
}

/** What nobody has decided on yet, the newest first. */
export async function waitingThings(): Promise<SharedThing[]> {
  const { sharedIn } = host();
  const ids = await sharedIn.list();
  if (!ids.length) return [];
  const kept = new Set((await unfinishedAdditions()).map(({ id }) => id));
  const waiting: SharedThing[] = [];
  // The app has ended after it was saved and before it left the queue.
  for (const id of ids.toReversed())
    if (kept.has(id) || (await isAdditionDone(id))) await sharedIn.remove(id);
    else {
      const thing = await sharedIn.read(id);
      if (thing) waiting.push(thing);
    }
  return waiting;
}

/** Done when it is safe, and no longer in the queue. Answers the files that the note couldn't take. */
export async function saveShared(thing: SharedThing, { title, container, tags }: Choice, owner?: number) {
  const { files, sharedIn } = host();
  const { id } = thing;
  const { markup, url } = contentOf(thing);
  // Another window may have saved it, and taken its files with it.
  if (await isAdditionDone(id)) {
    await sharedIn.remove(id).catch(() => {});
    return null;
  }
  const added: AddedFile[] = [];
  for (const [i, { path, name, mime }] of thing.files.entries()) {
    const copy = `${files.cacheDir}/picked/${id}-${i}`;
    await files.copy(path, copy);
    const type = mime.split(';')[0]!.trim();
    added.push({ path: copy, mime: type || 'application/octet-stream', filename: name });
  }
  const note = {
    untitledNoteLabel: title,
    label: title,
    source: SHARE_EXTENSION_SOURCE,
    tags,
    ...(container && { container }),
    ...(url && { sourceUrl: url }),
  };
  await keepAddition(id, { note, files: added, markup }, owner);
  // From here on the data layer has it, even if the app ends now.
  await sharedIn.remove(id);
  return finishAddition(id);
}
