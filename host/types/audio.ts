import type { Listeners } from './listeners';

export interface AudioEvents {
  AudioManagerRecorderEventDidStart: { identifier: string };
  AudioManagerRecorderEventDidStop: { identifier: string; filename: string; mime: string; path: string };
  /** Also if it was stopped before the first sound. There is no file then. */
  AudioManagerRecorderEventDidErrorOccur: { identifier: string };
  /** The disk is full. The recording is kept in memory and written as soon as there is room. */
  AudioManagerRecorderEventDidFindNoRoom: { identifier: string; isOver: boolean };
  AudioManagerPlayerEventDidStart: undefined;
  AudioManagerPlayerEventDidFinish: undefined;
  AudioManagerPlayerEventDidPause: undefined;
  AudioManagerPlayerEventDidResume: undefined;
  AudioManagerPlayerEventDidStop: undefined;
  AudioManagerPlayerEventDidErrorOccur: undefined;
}

/** One recorder and one player for the whole app. Events tell what becomes of a call. */
export interface AudioManager {
  /** False where nothing can be recorded; buttons for it stay hidden. */
  readonly canRecord: boolean;
  on<E extends keyof AudioEvents>(event: E, listener: (payload: AudioEvents[E]) => void): () => void;
  /** The recording ends by itself after `limit` seconds. */
  record(identifier: string, limit: number): void;
  stopRecording(): void;
  /** Ends the recording and deletes it. No event follows. */
  cancelRecording(): void;
  /** How loud it is, from 0 to 1, several times a second while something is recorded. */
  onLevel: Listeners<number>;
  /** Recordings that weren't taken into a note when the app ended. They are returned until `forget` is called. */
  getUnfinished(): Promise<AudioEvents['AudioManagerRecorderEventDidStop'][]>;
  /** Deletes a recording. Call it when the recording is kept elsewhere. */
  forget(path: string): Promise<void>;
  play(path: string): void;
  togglePlayPause(): void;
  stop(): void;
  releasePlayer(): void;
  /** The length of a sound file in seconds, or 0 if it can't be found. */
  lengthOf(path: string): Promise<number>;
  getPlaybackDuration(callback: (error: Error | null, seconds: number) => void): void;
  getPlaybackInfo(callback: (error: Error | null, progress: number, seconds: number) => void): void;
  seekToNormalizedPlaybackPoint(value: number): void;
}
