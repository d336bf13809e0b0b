/*
 * Shows a bar for one audio file and controls the device's player. `startPlaying` stores the path
 * and opens the bar, and the sound begins once the bar reports that it is shown; if it is shown
 * already, the sound begins at once. From then on the player's events decide what the bar
 * displays, while a timer asks for the position. The object in `player` is shared by the handle,
 * the event listeners, the timer and the slider's callbacks.
 */
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { secondsToHHMMSS } from '../../../data';
import { textsOf } from '../../../i18n';
import {
  barFontScale,
  CloseIcon,
  fonts,
  HalcyonText,
  HeaderImageButton,
  host,
  PauseIcon,
  PlayIcon,
  space,
  useBarScale,
  useTheme,
} from '../../../kit';
import { AudioBar } from './AudioBar';
import { PositionSlider } from './PositionSlider';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');
const TICK_MS = 250;
const TIME_WIDTH = 70;

/**
 * Relies on `secondsToHHMMSS` returning its parts in the order hours, minutes, seconds, and
 * nothing else. 15 seconds read as 00:00:15.
 */
const timeText = (seconds: number) => Object.values(secondsToHHMMSS(seconds)).join(':');

export interface PlaybackBarHandle {
  startPlaying(path: string): void;
}

/** Plays one file. The device's player tells what becomes of it. */
export function PlaybackBar({ ref }: { ref?: Ref<PlaybackBarHandle> }) {
  const { primaryColor, errorColor } = useTheme();
  const [isHidden, setHidden] = useState(true);
  const [position, setPosition] = useState({ progress: 0, seconds: 0 });
  const [isPaused, setPaused] = useState(false);
  const [isTicking, setTicking] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  // Kept in a ref and not in state, so that listeners and timers made once still read current
  // values, and changes cause no render. The object is the same for the life of the bar, so naming
  // it as a dependency never restarts an effect.
  const player = useRef({ file: '', duration: 0, isSeeking: false, isShown: false }).current;

  useImperativeHandle(
    ref,
    () => ({
      startPlaying(path) {
        // Must be set before the bar is opened, since `onShown` takes the path from here.
        player.file = path;
        setPosition({ progress: 0, seconds: 0 });
        setFailed(false);
        // If the bar is visible already, play at once.
        if (player.isShown) host().audio.play(path);
        else setHidden(false);
      },
    }),
    [player],
  );

  // Subscribes once per mounted bar. The buttons only send commands to the player; pausing,
  // resuming and closing become visible when its events come back.
  useEffect(() => {
    const { audio } = host();
    const end = () => {
      setTicking(false);
      setPaused(false);
      setHidden(true);
      // Without this the next `startPlaying` would take the bar for visible and play without
      // opening it.
      player.isShown = false;
    };
    const stops = [
      audio.on('AudioManagerPlayerEventDidStart', () => {
        audio.getPlaybackDuration((error, seconds) => {
          if (error) logger.error('The length of the recording is unknown', error);
          // With an unknown length the duration is 0, so dragging the slider still moves the knob
          // but the time reads zero.
          player.duration = error ? 0 : seconds;
        });
        // If the sound began while the bar was still hidden, `onShown` finds this flag set and
        // doesn't play the file a second time.
        player.isShown = true;
        setPosition({ progress: 0, seconds: 0 });
        setTicking(true);
        setHidden(false);
        setPaused(false);
      }),
      audio.on('AudioManagerPlayerEventDidPause', () => setPaused(true)),
      audio.on('AudioManagerPlayerEventDidResume', () => setPaused(false)),
      audio.on('AudioManagerPlayerEventDidStop', end),
      audio.on('AudioManagerPlayerEventDidFinish', () => {
        setPosition({ progress: 1, seconds: player.duration });
        end();
      }),
      // The bar stays at the last position until the user closes it.
      audio.on('AudioManagerPlayerEventDidErrorOccur', () => {
        // Only the polling ends here. `isShown` stays true, so a further `startPlaying` uses the
        // open bar and clears the failure.
        setTicking(false);
        setFailed(true);
      }),
    ];
    return () => {
      // The listeners go first, so events caused by releasing the player can't set the state of a
      // bar that is going away.
      for (const off of stops) off();
      audio.releasePlayer();
    };
  }, [player]);

  // Asks for the position every 250 ms between the start event and the end or failure. A pause
  // doesn't stop the timer.
  useEffect(() => {
    if (!isTicking) return;
    const timer = setInterval(
      () =>
        host().audio.getPlaybackInfo((error, progress, seconds) => {
          if (error) logger.error('The position is unknown', error);
          else if (!player.isSeeking) setPosition({ progress, seconds });
        }),
      TICK_MS,
    );
    return () => clearInterval(timer);
  }, [isTicking, player]);

  const show = (progress: number) => {
    // With a duration of 60 seconds, a progress of 0.25 shows 15 seconds.
    const seconds = player.duration * progress;
    logger.info('Seeking:', progress, seconds);
    setPosition({ progress, seconds });
  };
  const slide = (progress: number) => {
    player.isSeeking = true;
    show(progress);
  };
  // The sound jumps only here, not while sliding. `isSeeking` is cleared last, after the chosen
  // position is displayed. Arrow keys come here directly, without `slide` before them.
  const choose = (progress: number) => {
    host().audio.seekToNormalizedPlaybackPoint(progress);
    show(progress);
    player.isSeeking = false;
  };
  const time = timeText(position.seconds);
  return (
    <AudioBar
      isHidden={isHidden}
      accessibilityLabel={text('noteEditorPlayer')}
      onShown={() => {
        // The flag is already set if a start event came before the bar was shown; playing again
        // would start the file over.
        if (player.isShown) return;
        player.isShown = true;
        if (player.file) host().audio.play(player.file);
      }}
    >
      {hasFailed ? null : (
        <HeaderImageButton
          image={isPaused ? PlayIcon : PauseIcon}
          tintColor={primaryColor}
          accessibilityLabel={text(isPaused ? 'noteEditorPlay' : 'noteEditorPause')}
          onPress={() => host().audio.togglePlayPause()}
          style={styles.button}
        />
      )}
      <HalcyonText
        look="body"
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, styles.time, { width: TIME_WIDTH * useBarScale() }]}
      >
        {time}
      </HalcyonText>
      {hasFailed ? (
        <HalcyonText
          look="body"
          role="alert"
          numberOfLines={1}
          maxFontSizeMultiplier={barFontScale}
          style={[styles.failure, { color: errorColor }]}
        >
          {text('noteEditorPlaybackFailed')}
        </HalcyonText>
      ) : (
        <PositionSlider
          accessibilityLabel={text('noteEditorPlaybackPosition')}
          value={position.progress}
          valueText={time}
          onSlide={slide}
          onChoose={choose}
        />
      )}
      <HeaderImageButton
        image={CloseIcon}
        accessibilityLabel={text('panelCloseAccessibilityLabel')}
        onPress={() => host().audio.stop()}
        style={styles.close}
      />
    </AudioBar>
  );
}

const styles = StyleSheet.create({
  button: { minWidth: 30, minHeight: 30, padding: 0, marginEnd: space.md },
  time: { marginEnd: space.md, fontVariant: ['tabular-nums'] },
  failure: { flex: 1 },
  close: { minWidth: 30, minHeight: 30, padding: 0, marginStart: space.lg },
});
