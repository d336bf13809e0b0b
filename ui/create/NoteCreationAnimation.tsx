/*
 * Computes the size of a disc that rises from below its container, and animates it with a text on
 * it. One animated value moves the disc and another fades the text, in a sequence begun on mount.
 * The text's measured height is fed back into discOf, so a long message can enlarge the disc on
 * the next render. The behaviour decides whether the sequence ends with the text in view or goes
 * on to hide both.
 */
import { useEffect, useRef, useState } from 'react';
import { Animated, Easing, Pressable, StyleSheet, type TextStyle, useWindowDimensions } from 'react-native';
import { tellOfChange } from '../base/taps';
import { textsOf } from '../i18n';
import {
  Colors,
  fonts,
  HalcyonText,
  textAlignStart,
  useLatest,
  useNativeDriver,
  useTraitCollection,
} from '../kit';

export const NoteCreationAnimationBehaviour = { ShowMessageAndHide: 0, ShowMessageAndStay: 1 } as const;
export type NoteCreationAnimationBehaviour =
  (typeof NoteCreationAnimationBehaviour)[keyof typeof NoteCreationAnimationBehaviour];

/** How large the disc is, and how far its text lies below its upper edge. */
export function discOf(
  window: { width: number; height: number },
  {
    isHorizontalSizeCompact: x,
    isVerticalSizeCompact: y,
  }: { isHorizontalSizeCompact: boolean; isVerticalSizeCompact: boolean },
  below: number,
  textHeight: number,
): { diameter: number; gap: number } {
  const isCompact = x || y;
  // A narrow but tall window gets a disc wider than itself: 400 by 800 gives a side of 480. If the
  // height is compact the factor is 0.83, and if neither is, 0.8.
  const side = Math.min(window.width, window.height) * (x && !y ? 1.2 : isCompact ? 0.83 : 0.8);
  const gap = side * (isCompact ? 0.16 : 0.19);
  const needed = below + side * (isCompact ? 0.12 : 0.09) + textHeight + gap;
  // The disc rises by half its diameter, so its radius must hold what is needed. In that narrow
  // window, with 100 below and a text of 40, needed is 100 + 57.6 + 40 + 76.8 = 274.4, more than
  // 240, so the diameter becomes 548.8.
  return { diameter: needed > side / 2 ? 2 * needed : side, gap };
}

interface Props {
  text: string;
  /**
   * The text may fill 0.6 of the diameter or this width, whichever is larger, but maxWidth wins if
   * it is smaller than both.
   */
  minWidth: number;
  /** Of the text, however large the disc is. */
  maxWidth: number;
  behaviour: NoteCreationAnimationBehaviour;
  /** Without it, touches reach what lies behind the disc. */
  onClose?: () => void;
  onFinish?: (result: { finished: boolean }) => void;
  onUnmount?: () => void;
  bottomInset: number;
  newNoteButtonHeight: number;
}
/** A green disc rises behind the button for new notes and says something encouraging. */
export function NoteCreationAnimation({
  text,
  minWidth,
  maxWidth,
  behaviour,
  onClose,
  onFinish,
  onUnmount,
  bottomInset,
  newNoteButtonHeight,
}: Props) {
  const window = useWindowDimensions();
  const traits = useTraitCollection();
  const [textHeight, setTextHeight] = useState(0);
  const rise = useRef(new Animated.Value(0)).current;
  const fade = useRef(new Animated.Value(0)).current;
  const latest = useLatest({ onFinish, onUnmount });

  // The callbacks are read through latest when they are due, so they are no dependencies, and new
  // functions from the parent don't restart the animation.
  useEffect(() => {
    const lift = (toValue: number) =>
      Animated.timing(rise, {
        toValue,
        duration: 600,
        easing: Easing.inOut(Easing.back(2)),
        useNativeDriver,
      });
    const show = (toValue: number, delay = 0) =>
      Animated.timing(fade, { toValue, duration: 150, delay, useNativeDriver });
    const steps = [lift(1), show(1)];
    // The whole run then takes 600 + 150 + 3500 + 150 + 600 = 5000 ms, and the text stands fully
    // visible for 3500 of them.
    if (behaviour === NoteCreationAnimationBehaviour.ShowMessageAndHide) steps.push(show(0, 3500), lift(0));
    const sequence = Animated.sequence(steps);
    sequence.start((result) => latest.current.onFinish?.(result));
    return () => {
      // Stopping a sequence that still runs calls its callback, so onFinish gets a false finished
      // before onUnmount is called. This cleanup also runs when the behaviour changes.
      sequence.stop();
      latest.current.onUnmount?.();
    };
  }, [rise, fade, behaviour, latest]);

  const { diameter, gap } = discOf(window, traits, bottomInset + newNoteButtonHeight, textHeight);
  const isCompact = traits.isHorizontalSizeCompact || traits.isVerticalSizeCompact;
  return (
    <Animated.View
      style={[
        styles.disc,
        { width: diameter, height: diameter, borderRadius: diameter / 2, marginStart: -diameter / 2 },
        {
          transform: [
            { translateY: rise.interpolate({ inputRange: [0, 1], outputRange: [0, -diameter / 2] }) },
          ],
        },
      ]}
    >
      {onClose && (
        <Pressable
          role="button"
          accessibilityLabel={textsOf('PersonalizationOnboarding')('close')}
          onPress={() => {
            tellOfChange();
            onClose();
          }}
          style={[StyleSheet.absoluteFill, { borderRadius: diameter / 2 }]}
        />
      )}
      <Animated.View
        style={[
          styles.text,
          {
            marginTop: gap,
            opacity: fade,
            maxWidth: Math.min(maxWidth, Math.max(minWidth, diameter * 0.6)),
          },
        ]}
        onLayout={({ nativeEvent }) => setTextHeight(nativeEvent.layout.height)}
      >
        <HalcyonText
          role="status"
          // Grow no more than the button, or the disc would hide the notes on a small screen.
          maxFontSizeMultiplier={1.3}
          style={[
            fonts.main.bold,
            { color: Colors.White, fontSize: isCompact ? fonts.md : fonts.lg },
            isCompact
              ? ({ textAlign: 'center', textWrap: 'balance' } as TextStyle)
              : // Lines as long as they can be, or the words would stand beside the middle.
                { textAlign: textAlignStart },
          ]}
        >
          {text}
        </HalcyonText>
      </Animated.View>
    </Animated.View>
  );
}
/**
 * The disc begins just below its container's lower edge. Its start margin of minus half the
 * diameter centres it there, and the rise then brings its upper half into view.
 */
const styles = StyleSheet.create({
  disc: {
    position: 'absolute',
    top: '100%',
    start: '50%',
    alignItems: 'center',
    backgroundColor: Colors.QuilldexGreen,
    pointerEvents: 'box-none',
  },
  text: { pointerEvents: 'none' },
});
