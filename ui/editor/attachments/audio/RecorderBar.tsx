import { type Ref, useCallback, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { uuid } from '../../../../core/ids';
import { secondsToHHMMSS, useInterval } from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  barFontScale,
  corners,
  Disc,
  HalcyonText,
  host,
  looks,
  showAlert,
  space,
  useBarScale,
  useLatest,
  useTheme,
} from '../../../kit';
import {
  alertPermissionBlocked,
  checkAndRequestPermission,
} from '../../../services/permissions/devicePermissions';
import { AudioBar } from './AudioBar';
import { AudioVisualizerView } from './AudioVisualizerView';
import type { Recording } from './recordings';

const text = textsOf('NoteEditor');
const TICK_MS = 500;
/** As long as the person likes. */
const NO_LIMIT = 2_147_483_647;
const SECONDS_IN_AN_HOUR = 3600;
/** The disc that ends the recording, and the square on it. */
const STOP = 30;
const SQUARE = 10;

export interface RecorderBarHandle {
  startRecording(): void;
  stopRecording(): void;
}
interface Props {
  ref?: Ref<RecorderBarHandle>;
  /** The identifier belongs to the recording until it is in its note. */
  onStart(identifier: string): void;
  /** Nothing was recorded, or there is no room for it yet. */
  onCancel(isWaitingForRoom: boolean): void;
  onFinish(recording: Recording): void;
}

export function recordingTime(seconds: number): string {
  const { hoursString, minutesString, secondsString } = secondsToHHMMSS(seconds);
  const short = `${minutesString}:${secondsString}`;
  return seconds > SECONDS_IN_AN_HOUR ? `${hoursString}:${short}` : short;
}

/** Records, and shows for how long and how loud. The device's recorder tells what becomes of it. */
export function RecorderBar({ ref, ...props }: Props) {
  const { noteEditor, textColor, errorColor } = useTheme();
  const scale = useBarScale();
  const latest = useLatest(props);
  const [isHidden, setHidden] = useState(true);
  /** The latest recording of this bar. Bars of other editors, below this one, get events of the same recorder. */
  const recorded = useRef('');
  const [startTime, setStartTime] = useState(0);
  const isHere = useRef(false);

  const stop = useCallback(() => {
    host().audio.stopRecording();
    setHidden(true);
  }, []);
  useImperativeHandle(ref, () => {
    const start = () => {
      // The user has left while the device was starting. Nothing would ever stop the recording.
      if (!isHere.current) return;
      setHidden(false);
      recorded.current = uuid();
      host().audio.record(recorded.current, NO_LIMIT);
      latest.current.onStart(recorded.current);
    };
    const tellMissing = () => alertPermissionBlocked('microphone');
    return {
      startRecording: () => void checkAndRequestPermission('microphone', start, tellMissing, tellMissing),
      stopRecording: stop,
    };
  }, [latest, stop]);

  useEffect(() => {
    const { audio } = host();
    isHere.current = true;
    let hasStarted = false;
    const end = () => {
      hasStarted = false;
      setStartTime(0);
      setHidden(true);
    };
    const stops = [
      audio.on('AudioManagerRecorderEventDidStart', (event) => {
        if (event.identifier !== recorded.current) return;
        hasStarted = true;
        setStartTime(Date.now());
      }),
      audio.on('AudioManagerRecorderEventDidStop', (recording) => {
        if (recording.identifier !== recorded.current) return;
        end();
        latest.current.onFinish(recording);
      }),
      audio.on('AudioManagerRecorderEventDidErrorOccur', (event) => {
        if (event.identifier !== recorded.current) return;
        audio.cancelRecording();
        // There is no microphone, or another app has it.
        if (!hasStarted) alertPermissionBlocked('microphone');
        end();
        latest.current.onCancel(false);
      }),
      audio.on('AudioManagerRecorderEventDidFindNoRoom', ({ identifier, isOver }) => {
        if (identifier !== recorded.current) return;
        showAlert(translate(I18NTable.NotebookSettings, 'storageFullTitle'), text('noteEditorRecordingFull'));
        // The recording goes on waiting for room, but the user can leave the note.
        if (!isOver) return;
        end();
        latest.current.onCancel(true);
      }),
    ];
    return () => {
      isHere.current = false;
      for (const off of stops) off();
    };
  }, [latest]);

  return (
    <AudioBar isHidden={isHidden} accessibilityLabel={text('noteEditorRecorder')}>
      <AudioVisualizerView />
      <Pressable
        role="button"
        accessibilityLabel={text('noteEditorStopRecording')}
        hitSlop={8}
        onPress={stop}
      >
        <Disc size={STOP} style={{ backgroundColor: errorColor }}>
          <View
            style={[
              styles.square,
              {
                width: SQUARE * scale,
                height: SQUARE * scale,
                backgroundColor: noteEditor.panelBackgroundColor,
              },
            ]}
          />
        </Disc>
      </Pressable>
      <View style={styles.middle}>
        <HalcyonText
          role="timer"
          maxFontSizeMultiplier={barFontScale}
          style={[styles.time, { color: textColor, backgroundColor: noteEditor.panelBackgroundColor }]}
        >
          {startTime ? <ElapsedTime since={startTime} /> : recordingTime(0)}
        </HalcyonText>
      </View>
      <View style={{ width: STOP * scale }} />
    </AudioBar>
  );
}

function ElapsedTime({ since }: { since: number }) {
  const [now, setNow] = useState(since);
  useInterval(() => setNow(Date.now()), TICK_MS);
  return recordingTime((now - since) / 1000);
}

const styles = StyleSheet.create({
  square: { borderRadius: corners.thumbnail / 2 },
  middle: { flex: 1, alignItems: 'center' },
  time: { ...looks.title, paddingHorizontal: space.md, fontVariant: ['tabular-nums'] },
});
