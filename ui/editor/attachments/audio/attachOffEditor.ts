import { toError } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import { keepAddition } from '../../../data/additions';
import { host } from '../../../kit';
import type { NoteEditorManager } from '../../session/NoteEditorManager';
import { forgetRecording, type Recording, rescue } from './recordings';

const logger = createLogger('editor');

/** If a recording waits for room on the disk, it may end after later ones. */
function stopRecording(identifier: string): Promise<Recording> {
  const { audio } = host();
  return new Promise((resolve, reject) => {
    const stops = [
      audio.on('AudioManagerRecorderEventDidStop', (recording) => {
        if (recording.identifier !== identifier) return;
        end();
        resolve(recording);
      }),
      audio.on('AudioManagerRecorderEventDidErrorOccur', (event) => {
        if (event.identifier !== identifier) return;
        end();
        reject(new Error('The recorder has failed'));
      }),
    ];
    const end = () => {
      for (const off of stops) off();
    };
    audio.stopRecording();
  });
}

/** Adds the recording to the end of a note that isn't open. */
export async function attachRecording(
  manager: NoteEditorManager,
  noteID: string,
  title: string,
  recording: Recording,
): Promise<void> {
  const { identifier, path, mime, filename } = recording;
  await keepAddition(identifier, { note: noteID, title, files: [{ path, mime, filename }] }, manager.owner);
  const { note, refused } = await manager.finishAddition(noteID, identifier);
  if (refused.length) throw new Error('Resource upload failed');
  // The data layer still needs the file. The next start deletes it.
  if (!note) return;
  logger.info(`Note saved audio attachment: [${noteID}] ${title}`);
  await forgetRecording(recording);
}

/** Called when an editor closes while it is recording. The recording is added to the end of the note. */
export async function manuallyAttachCurrentAudioRecordingToNote(
  identifier: string,
  manager: NoteEditorManager,
  noteID: string,
  title: string,
): Promise<void> {
  let recording: Recording | undefined;
  try {
    recording = await stopRecording(identifier);
    await attachRecording(manager, noteID, title, recording);
  } catch (error) {
    logger.error(`Failed to attach audio resource to note off editor: [${noteID}] ${title}`, toError(error));
    if (recording) await rescue(recording);
  }
}
