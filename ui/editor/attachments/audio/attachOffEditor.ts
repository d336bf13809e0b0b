import { toError } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import { escapeAttribute } from '../../../../qdml';
import { host } from '../../../kit';
import type { NoteEditorManager } from '../../session/NoteEditorManager';
import { uploadResource } from '../insertFiles';
import { rescue } from './EditorAudio';
import type { Recording } from './RecorderBar';

const logger = createLogger('editor');
const END = '</qd-note>';

function appendMedia(content: string, { mime, hash }: { mime: string; hash: string }): string {
  const media = `<qd-media type="${escapeAttribute(mime)}" hash="${escapeAttribute(hash)}" />`;
  const end = content.lastIndexOf(END);
  if (end < 0) throw new Error('The note’s text has no end');
  return content.slice(0, end) + media + content.slice(end);
}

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

/** For an editor that goes away while it records: what was recorded comes to the end of the note. */
export async function manuallyAttachCurrentAudioRecordingToNote(
  manager: NoteEditorManager,
  noteID: string,
  title: string,
): Promise<void> {
  let recording: Recording | undefined;
  try {
    const file = await stopRecording();
    recording = file;
    const { text, hash } = await manager.changeText(noteID, async (content) => {
      const { made } = await uploadResource(noteID, file);
      return appendMedia(content, { mime: made.mime, hash: made.data.hash });
    });
    logger.info(`Note saved audio attachment: ${text.length} characters, ${hash} hash, [${noteID}] ${title}`);
  } catch (error) {
    logger.error(`Failed to attach audio resource to note off editor: [${noteID}] ${title}`, toError(error));
    if (recording) await rescue(recording);
  }
}
