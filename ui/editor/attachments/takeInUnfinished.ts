import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { host } from '../../kit';
import { noteHeadQuery } from '../documents';
import type { NoteEditorManager } from '../session/NoteEditorManager';
import { attachRecording } from './audio/attachOffEditor';
import { noteOf } from './audio/recordings';
import { takeInChosen } from './chosenFiles';
import { clearCopies } from './copies';
import { takeInContacts } from './unfinishedContacts';

const logger = createLogger('editor');

/** All that is written in a folder, and in those within it. */
async function textsIn(folder: string): Promise<string> {
  const { files } = host();
  const names = await files.list(folder).catch(() => []);
  // What somebody has just chosen may be through by now.
  const read = (path: string) => files.readText(path).catch(() => textsIn(path));
  return (await Promise.all(names.map((name) => read(`${folder}/${name}`)))).join();
}

/** Gives the notes what was being taken in, recorded or written into a contact when the app ended. */
export async function takeInUnfinished(manager: NoteEditorManager): Promise<void> {
  const { documentsDir } = host().files;
  // Before they are taken in: whatever fails then is offered for another try.
  const folders = ['chosen', 'contacts', 'camera'].map((name) => `${documentsDir}/${name}`);
  const wanted = await Promise.all(folders.map(textsIn));
  // First, for a recording may be among it, whose file goes once the note has it.
  await takeInChosen(manager);
  await takeInContacts(manager);
  for (const recording of await host().audio.getUnfinished())
    try {
      const noteID = await noteOf(recording);
      // It may be in another account, whose turn comes.
      const note = noteID && (await noteHeadQuery.execute({ id: noteID }).catch(() => null));
      if (note) await attachRecording(manager, note.id, note.label, recording);
    } catch (error) {
      logger.error('A recording is still without its note', toError(error));
    }
  await clearCopies(performance.timeOrigin, wanted.join());
}
