/*
 * Draws the playback and recorder bars of one editor and ties them to its `audio` object. While
 * the bars are mounted, `audio` holds their handles and can start or stop them; what the recorder
 * reports goes the other way, into the methods of `audio`.
 */
import { useCallback, useEffect } from 'react';
import type { Editor } from '../../screen/Editor';
import { PlaybackBar, type PlaybackBarHandle } from './PlaybackBar';
import { RecorderBar, type RecorderBarHandle } from './RecorderBar';

/** Plays and records for one editor. */
export function AudioBars({ editor }: { editor: Editor }) {
  const { audio } = editor;
  const isRecording = editor.use((state) => state.isRecording);
  const isWritable = editor.use((state) => state.isContentLoaded && state.phase === 'writing');
  // Runs again when either flag changes, so a recording begun before the page can be written in
  // still gets its placeholder later. Repeated calls do no harm, since the method returns early if
  // this page has one.
  useEffect(() => {
    if (isRecording && isWritable) void audio.createRecordingPlaceholderIfNeeded();
  }, [audio, isRecording, isWritable]);
  // Memoized because React calls a changed ref callback with null and then the new one with the
  // bar, which would empty `audio.recorderBar` for a moment on renders.
  const keepRecorder = useCallback(
    (bar: RecorderBarHandle | null) => {
      audio.recorderBar = bar;
    },
    [audio],
  );
  const keepPlayer = useCallback(
    (bar: PlaybackBarHandle | null) => {
      audio.playbackBar = bar;
    },
    [audio],
  );
  return (
    <>
      <PlaybackBar ref={keepPlayer} />
      <RecorderBar
        ref={keepRecorder}
        onStart={audio.recorderStart}
        onCancel={(isWaitingForRoom) => void audio.recorderCancel(isWaitingForRoom)}
        onFinish={(recording) => void audio.recorderFinish(recording)}
      />
    </>
  );
}
