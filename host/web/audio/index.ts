/*
 * Joins the recorder and the player into one audio manager. Both report through the same emitter,
 * so a listener added with `on` can hear the events of either.
 */
import { Emitter } from '../../events';
import type { AudioEvents, AudioManager, Files } from '../../types';
import { audioPlayer } from './player';
import { audioRecorder } from './recorder';

export type TellAudio = <E extends keyof AudioEvents>(
  event: E,
  ...payload: AudioEvents[E] extends undefined ? [] : [AudioEvents[E]]
) => void;

export function audioManager(files: Files): AudioManager {
  const events = new Emitter();
  const tell: TellAudio = (event, payload?) => events.emit(event, payload);
  return {
    on: (event, listener) => events.on(event, listener),
    ...audioRecorder(files, tell),
    ...audioPlayer(files, tell),
  };
}
