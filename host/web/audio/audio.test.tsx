/*
 * Runs the audio manager in a real browser, with an oscillator in place of the microphone and the
 * app's private files as its disk. The tests follow a recording from the first sound to playback,
 * and through its bad ends: refused, too short, cut off, or without room. Since the manager
 * answers by events, most steps wait for an event or poll the files.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { decodeBase64 } from '../../../core/base64';
import { privateFiles } from '../../browser/files';
import type { AudioEvents } from '../../types';
import { audioManager } from './index';

/** A microphone that hears a tone. */
function microphone() {
  const context = new AudioContext();
  const tone = context.createOscillator();
  const out = context.createMediaStreamDestination();
  tone.connect(out);
  tone.start();
  // Each call gets a clone with tracks of its own. The recorder stops its tracks at the end, which
  // would otherwise silence the tone for the next recording.
  const asked = vi
    .spyOn(navigator.mediaDevices, 'getUserMedia')
    .mockImplementation(async () => out.stream.clone());
  onTestFinished(() => {
    asked.mockRestore();
    void context.close();
  });
  return asked;
}
const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));

test('what was recorded can be played, and says how long it is', async () => {
  // Browsers make no sound before the page was touched.
  await userEvent.click(document.body);
  const asked = microphone();
  const audio = audioManager(privateFiles());
  const next = <E extends keyof AudioEvents>(event: E) =>
    new Promise<AudioEvents[E]>((heard) => audio.on(event, heard));
  let loudest = 0;
  audio.onLevel((level) => {
    loudest = Math.max(loudest, level);
  });

  const started = next('AudioManagerRecorderEventDidStart');
  const stopped = next('AudioManagerRecorderEventDidStop');
  // In milliseconds, this limit is far more than a timer can hold, and a timer that overflows
  // fires at once. The recorder cuts it to 2,147,483 seconds.
  audio.record('one', 2_147_483_647);
  expect(await started).toEqual({ identifier: 'one' });
  // Shorter than one piece of 2500 ms, so the sound is handed over only when the recording stops.
  await wait(1200);
  audio.stopRecording();
  const { identifier, path, mime, filename } = await stopped;
  expect([identifier, mime]).toEqual(['one', expect.stringMatching(/^audio\/\w+$/)]);
  expect(filename).toMatch(/^\d{4}-\d\d-\d\d \d\d\.\d\d\.\w+$/);
  // A full sine wave has a root mean square of about 0.7, and 0.25 already counts as the loudest,
  // so half is passed with ease.
  expect(loudest).toBeGreaterThan(0.5);

  const length = await audio.lengthOf(path);
  expect(length).toBeGreaterThan(0.8);
  expect(length).toBeLessThan(2.5);
  const playing = next('AudioManagerPlayerEventDidStart');
  const finished = next('AudioManagerPlayerEventDidFinish');
  audio.play(path);
  await playing;
  const duration = await new Promise<number>((answer) => audio.getPlaybackDuration((_, s) => answer(s)));
  expect(duration).toBeGreaterThan(0.8);
  expect(duration).toBeLessThan(2.5);
  audio.seekToNormalizedPlaybackPoint(0.7);
  await finished;

  // Closed while it was being read, it would play on where nothing can stop it.
  const begun = vi.fn();
  const offBegun = audio.on('AudioManagerPlayerEventDidStart', begun);
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
  const made = vi.spyOn(globalThis, 'Audio').mockImplementation(function make() {
    const element = document.createElement('audio');
    // Added before the player sets its own `onloadedmetadata`, so `stop` runs first and the player
    // finds itself closed when loading is done.
    element.addEventListener('loadedmetadata', () => audio.stop());
    return element;
  });
  const closed = next('AudioManagerPlayerEventDidStop');
  audio.play(path);
  await closed;
  await wait(300);
  expect([play.mock.calls, begun.mock.calls]).toEqual([[], []]);
  for (const spy of [play, made]) spy.mockRestore();
  offBegun();

  asked.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  const failed = next('AudioManagerRecorderEventDidErrorOccur');
  audio.record('two', 60);
  expect(await failed).toEqual({ identifier: 'two' });
});

test('a recording that is stopped before the first sound leaves no file', async () => {
  microphone();
  const files = privateFiles();
  const audio = audioManager(files);
  // Both events resolve this, but with different texts: a path if something was saved, the
  // identifier if it failed. Expecting `short` demands the failure.
  const ended = new Promise<string>((tell) => {
    audio.on('AudioManagerRecorderEventDidStop', ({ path }) => tell(path));
    audio.on('AudioManagerRecorderEventDidErrorOccur', ({ identifier }) => tell(identifier));
  });
  audio.record('short', 60);
  // The microphone hasn't been granted yet, so there is no recorder to stop. `start` sees later
  // that this is no longer the current recording, and stops it then.
  audio.stopRecording();
  expect(await ended).toBe('short');
  const left = async () =>
    (await files.list('documents/recordings')).filter((name) => name.startsWith('short.'));
  await expect.poll(left).toEqual([]);
});

test('a recording outlives an app that ends without a word', async () => {
  await userEvent.click(document.body);
  microphone();
  const files = privateFiles();
  const audio = audioManager(files);
  const folder = 'documents/recordings';
  // This one ended while the very first sounds were being written.
  await files.write(`${folder}/lost.a/000001.m4a`, '');
  // And this one before there was any sound behind the head of its file.
  await files.write(`${folder}/lost.b/000001.webm`, '\x1aE\xdf\xa3 webm');
  audio.record('lost', 60);
  // The size of the second piece, or 0 while it isn't there. Before there is a folder for the
  // recording, the result is `-Infinity`, and the poll goes on.
  const sizes = async () => {
    const names = (await files.list(folder)).filter((name) => name.startsWith('lost.'));
    // There is nothing to hear in the first piece.
    const pieces = names.map((name) => files.size(`${folder}/${name}/000002.m4a`).catch(() => 0));
    return Math.max(...(await Promise.all(pieces)));
  };
  // The second piece is due after about 5 seconds, twice 2500 ms.
  await expect.poll(sizes, { timeout: 10_000 }).toBeGreaterThan(0);
  const lost = async (manager: typeof audio) =>
    (await manager.getUnfinished()).filter(({ identifier }) => identifier === 'lost');
  // The one who records it knows that it isn't over.
  expect(await lost(audio)).toEqual([]);

  // A second manager on the same files knows nothing of the running recording, like an app that
  // starts again.
  const next = audioManager(files);
  const [found] = await lost(next);
  const playing = new Promise((heard) => next.on('AudioManagerPlayerEventDidStart', heard as () => void));
  next.play(found!.path);
  await playing;
  next.releasePlayer();
  // Playing it doesn't take it off the list, but `forget` does. The two broken recordings from
  // above aren't offered.
  expect(await lost(next)).toEqual([found]);
  await next.forget(found!.path);
  expect(await lost(next)).toEqual([]);
  audio.cancelRecording();
});

test('what is recorded on a full disk is kept until there is room', async () => {
  await userEvent.click(document.body);
  microphone();
  const files = privateFiles();
  let isFull = true;
  const write: typeof files.write = async (...file) => {
    if (isFull) throw new DOMException('No room', 'QuotaExceededError');
    return files.write(...file);
  };
  const audio = audioManager({ ...files, write });
  const told: boolean[] = [];
  const kept: string[] = [];
  audio.on('AudioManagerRecorderEventDidFindNoRoom', ({ isOver }) => void told.push(isOver));
  audio.on('AudioManagerRecorderEventDidStop', ({ path }) => void kept.push(path));
  audio.record('lecture', 1000);
  await wait(600);
  audio.stopRecording();
  // The first notice comes when a piece can't be written, the second when the recording is over
  // and still can't be saved. Repeated failures of the same kind aren't told again.
  await expect.poll(() => told).toEqual([false, true]);
  expect(kept).toEqual([]);
  isFull = false;
  // The stop event waits until the pieces are saved, so it comes only after there is room again.
  await expect.poll(() => kept, { timeout: 5000 }).toHaveLength(1);
  expect(await audio.lengthOf(kept[0]!)).toBeGreaterThan(0.2);
  await audio.forget(kept[0]!);
});

/** A moment of silence, recorded by Firefox as "webm". */
const byFirefox = [
  'GkXfowEAAAAAAAAfQoaBAUL3gQFC8oEEQvOBCEKChHdlYm1Ch4ECQoWBAhhTgGcB/////////xFNm3QBAAAAAAAAABVJqWYBAAAA',
  'AAAASSrXsYMPQkBEiYgAAAAAAAAAAE2AmFFUbXV4aW5nQXBwTGliV2ViTS0wLjAuMVdBmVFUd3JpdGluZ0FwcExpYldlYk0tMC4w',
  'LjEWVK5rAQAAAAAAAGCuAQAAAAAAAFfXgQJzxYSwWIExg4ECVqqEAGMuoFa7hATEtACGhkFfT1BVU2Oik09wdXNIZWFkAQE4AUSs',
  'AAAAAAAlhoiET1BVU+EBAAAAAAAADbWIQOWIgAAAAACfgQEfQ7Z1Af/////////ngQajEAAAC4IAAAAIC+Y7I6tgoxAAAAqCABQA',
  'CAissw7GoxAAAAqCACgACAissw7GoxAAAAqCADwACAissw7GoxAAAAqCAFAACAissw7GoxAAAAqCAGQACAissw7GoxAAAAqCAHgA',
  'CAissw7GoxAAAAqCAIwACAissw7GoxAAAAqCAKAACAissw7GoxAAAAqCALQACAissw7GoxAAAAqCAMgACAissw7G',
].join('');
test.each([
  ['Chromium', null],
  ['Firefox', { canMove: false }],
  ['Firefox, without any sound in it,', { canMove: true }],
])('%s plays a recording whose length can’t be found', async (_, firefox) => {
  await userEvent.click(document.body);
  if (firefox) {
    const sound = HTMLMediaElement.prototype;
    const move = vi.spyOn(sound, 'currentTime', 'set').mockImplementation(function move(
      this: HTMLMediaElement,
    ) {
      // The browser says that it has moved, but the length stays infinite, so the player has to
      // load the file anew.
      if (firefox.canMove) setTimeout(() => this.dispatchEvent(new Event('seeked')));
    });
    const seekable = vi.spyOn(sound, 'seekable', 'get');
    // An empty `TimeRanges`, which can't be constructed directly. With nothing to seek in, the
    // player skips its search for the length.
    if (!firefox.canMove) seekable.mockReturnValue(new Audio().buffered);
    onTestFinished(() => {
      for (const spy of [move, seekable]) spy.mockRestore();
    });
  }
  const files = privateFiles();
  await files.write('documents/firefox.webm', decodeBase64(byFirefox));
  const audio = audioManager(files);
  expect(await audio.lengthOf('documents/firefox.webm')).toBe(0);
  const finished = new Promise((heard) => audio.on('AudioManagerPlayerEventDidFinish', heard as () => void));
  audio.play('documents/firefox.webm');
  await finished;
});
