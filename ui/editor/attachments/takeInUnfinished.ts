import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { host } from '../../kit';
import { noteHeadQuery } from '../documents';
import type { NoteEditorManager } from '../session/NoteEditorManager';
import { takeInContacts } from '../session/unfinishedContacts';
import { attachRecording } from './audio/attachOffEditor';
import { noteOf } from './audio/recordings';
import { takeInChosen } from './chosenFiles';

const logger = createLogger('editor');

/** Gives the notes what was being taken in, recorded or written into a contact when the app ended. */
export async function takeInUnfinished(manager: NoteEditorManager): Promise<void> {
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
}
