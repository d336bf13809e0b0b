import { toError } from '../../../../core/errors';
import { uuid } from '../../../../core/ids';
import { createLogger } from '../../../../core/logger';
import { host } from '../../../kit';
import type { NoteEditorManager } from '../../session/NoteEditorManager';
import { attachWithoutPage } from '../attachWithoutPage';
import { forgetRecording, type Recording, requestOf, rescue } from './recordings';

const logger = createLogger('editor');

function stopRecording(): Promise<Recording> {
  const { audio } = host();
  return new Promise((resolve, reject) => {
    const stops = [
      audio.on('AudioManagerRecorderEventDidStop', (recording) => {
        end();
        resolve(recording);
      }),
      audio.on('AudioManagerRecorderEventDidErrorOccur', () => {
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

/** Puts the recording at the end of a note that no editor shows. */
export async function attachRecording(
  manager: NoteEditorManager,
  noteID: string,
  title: string,
  recording: Recording,
): Promise<void> {
  const { refused } = await attachWithoutPage(manager, noteID, title, [requestOf(recording, uuid())]);
  if (refused.length) throw new Error('Resource upload failed');
  logger.info(`Note saved audio attachment: [${noteID}] ${title}`);
  await forgetRecording(recording);
}

/** For an editor that goes away while it records: what was recorded comes to the end of the note. */
export async function manuallyAttachCurrentAudioRecordingToNote(
  manager: NoteEditorManager,
  noteID: string,
  title: string,
): Promise<void> {
  let recording: Recording | undefined;
  try {
    recording = await stopRecording();
    await attachRecording(manager, noteID, title, recording);
  } catch (error) {
    logger.error(`Failed to attach audio resource to note off editor: [${noteID}] ${title}`, toError(error));
    if (recording) await rescue(recording);
  }
}
