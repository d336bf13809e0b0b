import { createLogger } from '../../../core/logger';
import { sleep } from '../../../core/promises';
import type { AudioManager, Files } from '../../types';
import { openFile } from '../localFiles';
import type { TellAudio } from './index';

const logger = createLogger('host.audio');

type Player = Pick<
  AudioManager,
  | 'play'
  | 'togglePlayPause'
  | 'stop'
  | 'releasePlayer'
  | 'lengthOf'
  | 'getPlaybackDuration'
  | 'getPlaybackInfo'
  | 'seekToNormalizedPlaybackPoint'
>;

/** Resolves when the browser knows what is in the file. */
const metadataOf = (audio: HTMLAudioElement): Promise<unknown> =>
  new Promise((resolve, reject) => {
    audio.onloadedmetadata = resolve;
    audio.onerror = () => reject(audio.error);
  });

const LONGEST_SEARCH_MS = 10_000;
/**
 * Recordings made by browsers don't contain their length. The browser finds it out by looking for the end, but not in "webm"
 * files made by Firefox, nor in a recording without any sound: there, the length stays infinite.
 */
async function findDuration(audio: HTMLAudioElement): Promise<void> {
  if (Number.isFinite(audio.duration) || !audio.seekable.length) return;
  const isOver = new Promise((resolve) => {
    for (const event of ['durationchange', 'seeked', 'error']) audio.addEventListener(event, resolve);
  });
  audio.currentTime = Number.MAX_SAFE_INTEGER;
  await Promise.race([isOver, sleep(LONGEST_SEARCH_MS)]);
  if (Number.isFinite(audio.duration)) audio.currentTime = 0;
  else {
    // Chromium plays nothing after that, unless it begins anew.
    audio.load();
    await metadataOf(audio);
  }
}

/** Resolves when the length is known, or can't be found. */
async function load(audio: HTMLAudioElement, file: File): Promise<void> {
  audio.src = URL.createObjectURL(file);
  await metadataOf(audio);
  await findDuration(audio);
}

/** In seconds; 0 if the length couldn't be found. */
const durationOf = ({ duration }: HTMLAudioElement): number => (Number.isFinite(duration) ? duration : 0);

export function audioPlayer(files: Files, tell: TellAudio): Player {
  let audio: HTMLAudioElement | null = null;
  const release = () => {
    if (!audio) return;
    const { src } = audio;
    audio.onpause = null;
    audio.pause();
    audio.removeAttribute('src');
    URL.revokeObjectURL(src);
    audio = null;
  };
  const start = async (player: HTMLAudioElement, path: string) => {
    const file = await openFile(files, path);
    if (audio !== player) return;
    await load(player, file);
    // It was closed meanwhile. Nothing could stop it any more if it was played now.
    if (audio !== player) return;
    await player.play();
    if (audio !== player) return;
    tell('AudioManagerPlayerEventDidStart');
    player.onended = () => tell('AudioManagerPlayerEventDidFinish');
    player.onerror = () => tell('AudioManagerPlayerEventDidErrorOccur');
    // The system may pause it as well, for a call.
    player.onpause = () => player.ended || tell('AudioManagerPlayerEventDidPause');
    player.onplay = () => tell('AudioManagerPlayerEventDidResume');
  };

  const nothing = () => new Error('Nothing is played');
  return {
    play(path) {
      release();
      const player = new Audio();
      audio = player;
      start(player, path).catch((error) => {
        // It was closed, or plays another file.
        if (audio !== player) return;
        logger.error('The file can’t be played', error);
        tell('AudioManagerPlayerEventDidErrorOccur');
      });
    },
    togglePlayPause() {
      // What can't be played has said so by an event.
      if (audio?.paused) audio.play().catch(() => {});
      else audio?.pause();
    },
    stop() {
      release();
      tell('AudioManagerPlayerEventDidStop');
    },
    releasePlayer: release,
    async lengthOf(path) {
      const sound = new Audio();
      sound.preload = 'metadata';
      try {
        await load(sound, await openFile(files, path));
        return durationOf(sound);
      } finally {
        URL.revokeObjectURL(sound.src);
      }
    },
    getPlaybackDuration: (callback) => (audio ? callback(null, durationOf(audio)) : callback(nothing(), 0)),
    getPlaybackInfo(callback) {
      if (!audio) return callback(nothing(), 0, 0);
      const { currentTime, duration } = audio;
      callback(null, duration > 0 ? currentTime / duration : 0, currentTime);
    },
    seekToNormalizedPlaybackPoint(value) {
      if (audio && durationOf(audio)) audio.currentTime = value * audio.duration;
    },
  };
}
