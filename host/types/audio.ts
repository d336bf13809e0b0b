import type { Listeners } from './listeners';

export interface AudioEvents {
  AudioManagerRecorderEventDidStart: { identifier: string };
  AudioManagerRecorderEventDidStop: { identifier: string; filename: string; mime: string; path: string };
  AudioManagerRecorderEventDidErrorOccur: { identifier: string };
  /** The disk is full. What is recorded is kept in memory, and written as soon as there is room. */
  AudioManagerRecorderEventDidFindNoRoom: { identifier: string; isOver: boolean };
  AudioManagerPlayerEventDidStart: undefined;
  AudioManagerPlayerEventDidFinish: undefined;
  AudioManagerPlayerEventDidPause: undefined;
  AudioManagerPlayerEventDidResume: undefined;
  AudioManagerPlayerEventDidStop: undefined;
  AudioManagerPlayerEventDidErrorOccur: undefined;
}

/** One recorder and one player for the whole app. What becomes of a call is told by events. */
export interface AudioManager {
  /** False where nothing can be recorded; buttons for it stay hidden. */
  readonly canRecord: boolean;
  on<E extends keyof AudioEvents>(event: E, listener: (payload: AudioEvents[E]) => void): () => void;
  /** Ends by itself after so many seconds. */
  record(identifier: string, limit: number): void;
  stopRecording(): void;
  /** Nothing is kept, and no event follows. */
  cancelRecording(): void;
  /** How loud it is, from 0 to 1, several times a second while something is recorded. */
  onLevel: Listeners<number>;
  /** What was being recorded, or had been and wasn't taken in, when the app ended; told of until it is forgotten. */
  getUnfinished(): Promise<AudioEvents['AudioManagerRecorderEventDidStop'][]>;
  /** Deletes a recording that is kept elsewhere by now. */
  forget(path: string): Promise<void>;
  play(path: string): void;
  togglePlayPause(): void;
  stop(): void;
  releasePlayer(): void;
  /** How many seconds the sound in a file lasts; it isn't played. */
  lengthOf(path: string): Promise<number>;
  getPlaybackDuration(callback: (error: Error | null, seconds: number) => void): void;
  getPlaybackInfo(callback: (error: Error | null, progress: number, seconds: number) => void): void;
  seekToNormalizedPlaybackPoint(value: number): void;
}
