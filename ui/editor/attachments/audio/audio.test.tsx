import { createRef } from 'react';
import { expect, test, vi } from 'vitest';
import { host } from '../../../kit';
import { show, wait } from '../../../kit/testScreen';
import type { Editor } from '../../screen/Editor';
import { EditorAudio } from './EditorAudio';
import { PlaybackBar, type PlaybackBarHandle } from './PlaybackBar';
import { RecorderBar, type RecorderBarHandle, recordingTime } from './RecorderBar';

// Fractions are cut off, not rounded: 61.7 is one minute and one second. 3600.5 lies above the
// limit of 3600, so the hours are put in front.
test.each([
  [0, '00:00'],
  [61.7, '01:01'],
  [3600.5, '01:00:00'],
])('%d seconds read as %s', (seconds, text) => expect(recordingTime(seconds)).toBe(text));

// The columns are the permission before, the answer if the user is asked, whether a recording
// begins, and whether the alert appears. The last two rows would be granted if asked, yet nothing
// is recorded: only a permission that is merely denied can still be won by asking.
test.each([
  ['denied', 'granted', true, false],
  ['denied', 'denied', false, true],
  ['denied', 'blocked', false, true],
  ['blocked', 'granted', false, true],
  ['unavailable', 'granted', false, true],
] as const)('a microphone that is %s and then %s', async (before, answer, isRecording, isTold) => {
  const ref = createRef<RecorderBarHandle>();
  const { device, getByText, getByRole } = await show(
    <RecorderBar ref={ref} onStart={() => {}} onCancel={() => {}} onFinish={() => {}} />,
  );
  // The device comes from `show`, so its permissions are set after drawing. This is early enough,
  // as the bar checks them when a recording is started.
  device.attention.allowed.microphone = before;
  device.attention.answer = answer;
  const told = getByText('Cannot access Microphone');
  ref.current!.startRecording();
  // An alert that comes too late for this test would lie over the next ones.
  if (isTold) await expect.element(told).toBeVisible();
  else await expect.poll(() => device.sound.recording).not.toBeNull();
  // The wait above covers one of the two outcomes. These lines also make sure that the other one
  // didn't happen.
  expect(device.sound.recording !== null).toBe(isRecording);
  expect(told.query() !== null).toBe(isTold);
  if (isTold) await getByRole('button', { name: 'Cancel' }).click();
});

test('nothing is recorded for an editor that was left while the device was asked', async () => {
  const ref = createRef<RecorderBarHandle>();
  const begun = vi.fn();
  const { device, redraw } = await show(
    <RecorderBar ref={ref} onStart={begun} onCancel={() => {}} onFinish={() => {}} />,
  );
  // Replaced as soon as the promise below is made, since its executor runs at once. The test can
  // then decide when the permission check ends.
  let answer = (_: 'granted') => {};
  vi.spyOn(host().permissions, 'check').mockReturnValue(
    new Promise((done) => {
      answer = done;
    }),
  );
  ref.current!.startRecording();
  // Drawing another component unmounts the recorder bar, and its cleanup clears `isHere`. The
  // start that is still pending must then do nothing.
  await redraw(<PlaybackBar />);
  answer('granted');
  // That nothing happens can't be polled for, so the test allows the answer some time to take
  // effect.
  await wait(50);
  expect([device.sound.recording, begun.mock.calls]).toEqual([null, []]);
});

test('each recording has a name of its own: what was done with one says nothing about the next', async () => {
  const ref = createRef<RecorderBarHandle>();
  const names: string[] = [];
  const start = (name: string) => void names.push(name);
  const finish = vi.fn();
  await show(<RecorderBar ref={ref} onStart={start} onCancel={() => {}} onFinish={finish} />);
  for (let count = 1; count <= 2; count++) {
    ref.current!.startRecording();
    // The name is made only after the asynchronous permission check. Stopping before that would
    // stop nothing, and the recording would begin afterwards.
    await expect.poll(() => names).toHaveLength(count);
    ref.current!.stopRecording();
    await expect.poll(() => finish.mock.calls).toHaveLength(count);
  }
  // Each finished recording carries the name that `onStart` was given, in the same order.
  expect(finish.mock.calls.map(([{ identifier }]) => identifier)).toEqual(names);
  // A set drops duplicates, so two equal names would leave a size of 1.
  expect(new Set(names).size).toBe(2);
});

test('who can’t record for want of a microphone is told so', async () => {
  const ref = createRef<RecorderBarHandle>();
  const { device, getByText, getByRole } = await show(
    <RecorderBar ref={ref} onStart={() => {}} onCancel={() => {}} onFinish={() => {}} />,
  );
  const { sound } = device;
  // There is none, though the app may use it.
  vi.spyOn(host().audio, 'record').mockImplementation((identifier) =>
    sound.emit('AudioManagerRecorderEventDidErrorOccur', { identifier }),
  );
  // The mocked `record` emits the error at once, before any start event. The bar's `hasStarted` is
  // therefore still false, which is the condition for the alert.
  ref.current!.startRecording();
  await expect.element(getByText('Cannot access Microphone')).toBeVisible();
  await getByRole('button', { name: 'Cancel' }).click();
});

test('the recorder of another editor is none of this bar’s business', async () => {
  const log: string[] = [];
  const note = (what: string) => () => void log.push(what);
  const ref = createRef<RecorderBarHandle>();
  const { device } = await show(
    <RecorderBar ref={ref} onStart={note('start')} onCancel={note('cancel')} onFinish={note('finish')} />,
  );
  ref.current!.startRecording();
  await expect.poll(() => log).toEqual(['start']);
  const { sound } = device;
  // Both events carry a name that this bar didn't give out, so its listeners return before they
  // call `onFinish` or `onCancel`.
  sound.emit('AudioManagerRecorderEventDidStop', { identifier: 'another', ...sound.file });
  sound.emit('AudioManagerRecorderEventDidErrorOccur', { identifier: 'another' });
  expect(log).toEqual(['start']);
  // `sound.recording` holds the name of the running recording, so the same event now counts for
  // this bar.
  sound.emit('AudioManagerRecorderEventDidErrorOccur', { identifier: sound.recording! });
  expect(log).toEqual(['start', 'cancel']);
  // On its own error the bar also cancels the recording at the device, before it calls `onCancel`.
  expect(sound.recording).toBeNull();
});

test('a file that can’t be played says so, until another one is', async () => {
  const ref = createRef<PlaybackBarHandle>();
  const { device, getByRole } = await show(<PlaybackBar ref={ref} />);
  const { sound } = device;
  ref.current!.startPlaying('cache/a.m4a');
  await expect.poll(() => sound.playing).toBe('cache/a.m4a');
  // A failure takes the pause button and the slider away but leaves the bar open, with the message
  // in the slider's place.
  sound.emit('AudioManagerPlayerEventDidErrorOccur');
  await expect.element(getByRole('alert')).toHaveTextContent('This file can’t be played');
  expect(getByRole('button', { name: 'Pause' }).query()).toBeNull();
  // Starting another file resets the failure, which brings the slider back.
  ref.current!.startPlaying('cache/b.m4a');
  await expect.element(getByRole('slider', { name: 'Position' })).toBeVisible();
  expect(getByRole('alert').query()).toBeNull();
});

test('the slider follows the sound, and the sound the slider; the end closes the bar', async () => {
  const ref = createRef<PlaybackBarHandle>();
  const { device, getByRole, getByText } = await show(<PlaybackBar ref={ref} />);
  const { sound } = device;
  ref.current!.startPlaying('cache/a.m4a');
  await expect.poll(() => sound.playing).toBe('cache/a.m4a');
  // No event tells the bar of this. It finds the new position at its next tick.
  sound.seconds = 15;
  await expect.element(getByText('00:00:15')).toBeVisible();
  const slider = getByRole('slider', { name: 'Position' });
  // 15 seconds at 25 percent mean that the file lasts 60 seconds here.
  await expect.element(slider).toHaveAttribute('aria-valuenow', '25');
  // The middle gives 0.5 at any width above the knob's, since (width / 2 - 8) / (width - 16) is
  // one half. Of 60 seconds that is 30.
  const { width } = slider.element().getBoundingClientRect();
  await slider.click({ position: { x: width / 2, y: 10 } });
  expect(Math.round(sound.seconds)).toBe(30);
  // Another file takes the place of the one that is played.
  ref.current!.startPlaying('cache/b.m4a');
  // Checked without polling: the bar is visible, so `startPlaying` calls the player directly.
  expect(sound.playing).toBe('cache/b.m4a');
  await getByRole('button', { name: 'Pause' }).click();
  await expect.element(getByRole('button', { name: 'Play' })).toBeVisible();
  // The finish event hides the bar, and the slider goes with it.
  sound.emit('AudioManagerPlayerEventDidFinish');
  await expect.poll(() => slider.query()).toBeNull();
});

test('nobody waits for a recording that was handed over when its note was left', async () => {
  // `waitForRecorderFinish` and `handOver` use no more of the editor than `state` and `set`, so
  // this object is enough.
  const state = { isRecording: true };
  const set = (change: object) => void Object.assign(state, change);
  const audio = new EditorAudio({ state, set } as unknown as Editor);
  // Not awaited yet, because it can't resolve before the hand-over. The call runs up to its first
  // `await`, so its resolver is already in the queue when `handOver` empties it.
  const isOver = audio.waitForRecorderFinish();
  expect(audio.handOver()).not.toBeNull();
  // The first promise was released by the hand-over. The second call returns at once, as
  // `isRecording` is false by now. If either still waited, the test would time out.
  await Promise.all([isOver, audio.waitForRecorderFinish()]);
});
