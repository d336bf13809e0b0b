/*
 * Records the microphone and saves the sound in pieces while it comes in. One recording at a time
 * is current: `record` discards the one before and asks for the microphone. From then on the
 * events of the `MediaRecorder` lead. Each piece goes to the files, and the stop decides whether
 * the recording is saved, reported as failed or deleted. Meanwhile its level is published for
 * display.
 */
import { createLogger } from '../../../core/logger';
import { Signal } from '../../events';
import type { AudioManager, Files } from '../../types';
import type { TellAudio } from './index';
import { FORMATS, recordingFiles } from './recordingFiles';

const logger = createLogger('host.audio');

/**
 * The recording is saved in pieces of this length. At most two of them are lost when the app ends, since the first piece of
 * some formats has no sound yet.
 */
const PIECE_MS = 2500;
/**
 * A timer holds at most 2,147,483,647 ms; with a longer time it would overflow and fire at once. A
 * limit of 60 gives 60,000 ms, and anything above this one is cut to 2,147,483,000.
 */
const LONGEST_TIMER_SECONDS = 2_147_483;

interface Recording {
  identifier: string;
  /** False if the recording is to be deleted. */
  isKept: boolean;
  recorder?: MediaRecorder;
}
type Recorder = Pick<
  AudioManager,
  'canRecord' | 'record' | 'stopRecording' | 'cancelRecording' | 'onLevel' | 'getUnfinished' | 'forget'
>;

export function audioRecorder(files: Files, tell: TellAudio): Recorder {
  let current: Recording | null = null;
  const { begin, getUnfinished, forget } = recordingFiles(files);
  const level = new Signal(0);

  const fail = ({ identifier }: Recording, error: unknown) => {
    logger.error('The recording failed', error);
    tell('AudioManagerRecorderEventDidErrorOccur', { identifier });
  };
  const end = (isKept: boolean) => {
    const recording = current;
    if (!recording) return;
    current = null;
    recording.isKept = isKept;
    // Without a recorder, the microphone hasn't been granted yet. `start` then stops the recorder
    // itself, right after starting it.
    if (recording.recorder?.state === 'recording') recording.recorder.stop();
  };
  const start = async (recording: Recording, limit: number) => {
    const { identifier } = recording;
    const format = FORMATS.find(([type]) => MediaRecorder.isTypeSupported(type));
    if (!format) throw new Error('This browser records no sound');
    const [mime, extension] = format;
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    const endLevels = followLevel(stream, level);
    const pieces = begin(identifier, extension);
    // What was last told: nothing yet, `false` while recording, or `true` after it. Ten pieces
    // that find no room during the recording lead to one event, not ten.
    let toldFull: boolean | undefined;
    const tellFull = (error: unknown, isOver = false) => {
      logger.warn('There is no room for the recording yet', error);
      if (toldFull !== isOver) tell('AudioManagerRecorderEventDidFindNoRoom', { identifier, isOver });
      toldFull = isOver;
    };
    const recorder = new MediaRecorder(stream, { mimeType: mime });
    recording.recorder = recorder;
    const timer = setTimeout(() => recorder.stop(), Math.min(limit, LONGEST_TIMER_SECONDS) * 1000);
    let isEmpty = true;
    recorder.ondataavailable = ({ data }) => {
      // Stays true until a piece with data comes. A recording without one is dropped, and ends as
      // an error if it was to be kept.
      isEmpty &&= data.size === 0;
      void pieces.add(data).catch((error) => tellFull(error));
    };
    recorder.onstart = () => tell('AudioManagerRecorderEventDidStart', { identifier });
    // This is also called when the microphone is unplugged.
    recorder.onstop = async () => {
      clearTimeout(timer);
      endLevels();
      for (const track of stream.getTracks()) track.stop();
      // The time limit or an unplugged microphone can end a recording without `end`. If a newer
      // one has begun meanwhile, that one stays current.
      if (current === recording) current = null;
      if (!recording.isKept || isEmpty) void pieces.drop();
      if (!recording.isKept) return;
      if (isEmpty) return tell('AudioManagerRecorderEventDidErrorOccur', { identifier });
      tell('AudioManagerRecorderEventDidStop', await pieces.finish((error) => tellFull(error, true)));
    };
    recorder.start(PIECE_MS);
    // The recording was stopped while the person was still being asked for the microphone.
    if (current !== recording) recorder.stop();
  };

  return {
    canRecord: 'MediaRecorder' in globalThis && 'mediaDevices' in navigator,
    record(identifier, limit) {
      end(false);
      const recording: Recording = { identifier, isKept: true };
      current = recording;
      start(recording, limit).catch((error) => {
        if (current === recording) current = null;
        fail(recording, error);
      });
    },
    stopRecording: () => end(true),
    cancelRecording: () => end(false),
    onLevel: level.onChange,
    getUnfinished,
    forget,
  };
}

const LEVEL_INTERVAL_MS = 60;
/** The level that is shown as the loudest. Speech stays far below what can be recorded. */
const LOUD = 0.25;
function followLevel(stream: MediaStream, level: Signal<number>): () => void {
  const context = new AudioContext();
  const analyser = context.createAnalyser();
  context.createMediaStreamSource(stream).connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  const timer = setInterval(() => {
    analyser.getFloatTimeDomainData(samples);
    const power = samples.reduce((sum, value) => sum + value * value, 0) / samples.length;
    // The root mean square of the samples as a share of `LOUD`: 0.1 gives 0.4, and 0.25 or more
    // gives 1.
    level.set(Math.min(1, Math.sqrt(power) / LOUD));
  }, LEVEL_INTERVAL_MS);
  return () => {
    clearInterval(timer);
    level.set(0);
    void context.close();
  };
}
