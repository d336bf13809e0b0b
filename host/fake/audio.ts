/*
 * Imitates a recorder and a player with one shared object that holds what is being recorded or
 * played. The app's calls change this object and then send the matching event, if there is one.
 * Time doesn't pass by itself: the position changes when playing starts, when the app seeks or
 * when a test sets it. Tests can also send events themselves and set the level.
 */
import { Emitter, Signal } from '../events';
import type { AudioEvents, AudioManager } from '../types';

/** Records and plays nothing, but sends the same events as a device. */
export function fakeAudio() {
  const events = new Emitter();
  const emit = <E extends keyof AudioEvents>(event: E, payload?: AudioEvents[E]): void =>
    events.emit(event, payload);
  const sound = {
    emit,
    level: new Signal(0),
    /** What the recorder gives. */
    file: { filename: 'sound.m4a', mime: 'audio/mp4', path: 'cache/sound.m4a' },
    /** Left over from the last run. */
    unfinished: [] as AudioEvents['AudioManagerRecorderEventDidStop'][],
    recording: null as string | null,
    playing: null as string | null,
    isPaused: false,
    duration: 60,
    seconds: 0,
  };
  const audio: AudioManager = {
    canRecord: true,
    on: (event, listener) => events.on(event, listener),
    record(identifier) {
      sound.recording = identifier;
      emit('AudioManagerRecorderEventDidStart', { identifier });
    },
    stopRecording() {
      // Kept before it is cleared, since the event needs it. Listeners already find the recording
      // ended. Without a recording, no event is sent.
      const identifier = sound.recording;
      sound.recording = null;
      if (identifier) emit('AudioManagerRecorderEventDidStop', { identifier, ...sound.file });
    },
    cancelRecording() {
      // Unlike stopRecording, this sends no event, so no file is announced.
      sound.recording = null;
    },
    onLevel: sound.level.onChange,
    getUnfinished: async () => sound.unfinished,
    async forget(path) {
      sound.unfinished = sound.unfinished.filter((recording) => recording.path !== path);
    },
    play(path) {
      // Starts from the beginning, even if the same path was paused halfway.
      Object.assign(sound, { playing: path, isPaused: false, seconds: 0 });
      emit('AudioManagerPlayerEventDidStart');
    },
    togglePlayPause() {
      sound.isPaused = !sound.isPaused;
      // The state has been flipped by now, so it names the event that has just happened.
      emit(sound.isPaused ? 'AudioManagerPlayerEventDidPause' : 'AudioManagerPlayerEventDidResume');
    },
    stop() {
      sound.playing = null;
      emit('AudioManagerPlayerEventDidStop');
    },
    releasePlayer() {
      // Silent, while stop tells the listeners.
      sound.playing = null;
    },
    lengthOf: async () => sound.duration,
    getPlaybackDuration: (callback) => callback(null, sound.duration),
    // Gives the position as a share of the length and in seconds: 15 of 60 seconds are 0.25 and
    // 15.
    getPlaybackInfo: (callback) => callback(null, sound.seconds / sound.duration, sound.seconds),
    seekToNormalizedPlaybackPoint(value) {
      // The reverse of the share above: 0.25 of 60 seconds sets 15.
      sound.seconds = value * sound.duration;
    },
  };
  return { audio, sound };
}
