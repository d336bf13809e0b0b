import { createLogger } from '../../../core/logger';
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

/** Recordings made by browsers don't contain their length. The browser finds it out by looking for the end. */
async function findDuration(audio: HTMLAudioElement): Promise<void> {
  if (Number.isFinite(audio.duration)) return;
  const found = new Promise((resolve) => audio.addEventListener('durationchange', resolve, { once: true }));
  audio.currentTime = Number.MAX_SAFE_INTEGER;
  await found;
  audio.currentTime = 0;
}

/** Resolves when the length is known. */
async function load(audio: HTMLAudioElement, file: File): Promise<void> {
  audio.src = URL.createObjectURL(file);
  await new Promise((resolve, reject) => {
    audio.onloadedmetadata = resolve;
    audio.onerror = () => reject(audio.error);
  });
  await findDuration(audio);
}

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
        return sound.duration;
      } finally {
        URL.revokeObjectURL(sound.src);
      }
    },
    getPlaybackDuration: (callback) => (audio ? callback(null, audio.duration) : callback(nothing(), 0)),
    getPlaybackInfo(callback) {
      if (!audio) return callback(nothing(), 0, 0);
      const { currentTime, duration } = audio;
      callback(null, duration > 0 ? currentTime / duration : 0, currentTime);
    },
    seekToNormalizedPlaybackPoint(value) {
      if (audio) audio.currentTime = value * audio.duration;
    },
  };
}
