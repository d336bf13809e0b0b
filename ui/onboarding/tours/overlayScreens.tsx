/** What tours show over the whole window: a clip with a button, or a bubble in the middle. */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { forceCloseFlow } from '../../base/onboardingFlow';
import { takesSecondTap } from '../../base/taps';
import { textsOf } from '../../i18n';
import {
  CtaButton,
  corners,
  FocusHolder,
  type LottieDocument,
  shadows,
  space,
  useCloseHandler,
  useSafeAreaInsets,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { ClipPlayer } from './ClipPlayer';

const text = textsOf('PersonalizationOnboarding');

/**
 * The frame's style draws this width and fitClip reckons with it, so both must use the same value.
 */
const BORDER = 5;
/** All clips have this shape: they show a phone. */
const CLIP = { width: 846, height: 1458 };

/** The largest clip that fits into the room, with its frame. */
function fitClip(room: { width: number; height: number }) {
  // The border stands on both sides, so 10 comes off each direction before the clip is measured: a
  // room of 400 by 700 leaves 390 by 690.
  const inner = { width: room.width - 2 * BORDER, height: room.height - 2 * BORDER };
  // The tighter direction decides, so the clip keeps its shape. For 390 by 690 the ratios are
  // about 0.461 and 0.473, and 0.461 wins. A room narrower or lower than its borders would give a
  // negative scale, which is held at 0.
  const scale = Math.max(0, Math.min(inner.width / CLIP.width, inner.height / CLIP.height));
  // Width and height of a view include its border, so it is added back: the room of 400 by 700
  // gets a frame of 400 by about 682.
  return { width: CLIP.width * scale + 2 * BORDER, height: CLIP.height * scale + 2 * BORDER };
}

interface ClipProps {
  load(): Promise<LottieDocument>;
  /**
   * When it is left out, the button falls back to the default text from the 'Actions' table.
   */
  buttonText?: string | undefined;
  /** Closing is up to the caller. */
  onPress(): void;
}
/**
 * The clip gets the room that the button bar leaves over. That room is measured on layout, and
 * fitClip turns it into the size of the frame.
 */
export function VideoOverlayScreen({ load, buttonText, onPress }: ClipProps) {
  // A request to close goes to forceCloseFlow and not to onPress, so it doesn't count as a press
  // of the button.
  useCloseHandler(true, forceCloseFlow);
  const { overlayScreen } = useTheme();
  const { isVerticalSizeCompact } = useTraitCollection();
  const { top, bottom } = useSafeAreaInsets();
  // Zero means not measured yet. The player is mounted only once the height is above 0, and a
  // later layout, as after a turn of the device, sizes the frame anew.
  const [room, setRoom] = useState({ width: 0, height: 0 });
  return (
    <View role="dialog" aria-modal aria-label={text('clipAccessibilityLabel')} style={styles.window}>
      <FocusHolder />
      <View style={[StyleSheet.absoluteFill, styles.veil]} />
      <View style={[styles.area, { marginTop: top }, !isVerticalSizeCompact && styles.margin]}>
        <View onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout)} style={styles.room}>
          {room.height > 0 && (
            <View style={[styles.frame, fitClip(room)]}>
              <ClipPlayer load={load} />
            </View>
          )}
        </View>
      </View>
      <View
        {...takesSecondTap}
        style={[styles.bar, { backgroundColor: overlayScreen.backgroundColor, paddingBottom: bottom }]}
      >
        <CtaButton
          text={buttonText ?? textsOf('Actions')('videoOverlayScreenDefaultButton')}
          onPress={onPress}
          style={styles.button}
        />
      </View>
    </View>
  );
}

/**
 * Brings no button of its own: what it is given as children must offer the way on, and close the
 * overlay, as the intro of the editor tour does.
 */
export function CenteredTooltipOverlayScreen({ children }: { children: ReactNode }) {
  useCloseHandler(true, forceCloseFlow);
  const { backgroundColor } = useTheme().personalizedOnboarding.tooltip;
  return (
    <View role="dialog" aria-modal style={[styles.window, styles.middle]}>
      <FocusHolder />
      <View style={[StyleSheet.absoluteFill, styles.veil]} />
      <View {...takesSecondTap} style={[styles.bubble, { backgroundColor }]}>
        {children}
      </View>
    </View>
  );
}

/**
 * The veil is a view of its own behind the content, because its opacity would fade whatever stood
 * inside it.
 */
const styles = StyleSheet.create({
  window: { ...StyleSheet.absoluteFill, zIndex: 2 },
  veil: { backgroundColor: '#000', opacity: 0.5 },
  area: { flex: 1 },
  margin: { padding: '8%' },
  room: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  frame: { borderWidth: BORDER, borderColor: '#FFFFFF', backgroundColor: '#FFFFFF', overflow: 'hidden' },
  /** Not counting the room for the system’s line at the lower edge. */
  bar: { minHeight: 70, boxSizing: 'content-box', alignItems: 'center', justifyContent: 'center' },
  button: { minWidth: 95, minHeight: 40 },
  middle: { alignItems: 'center', justifyContent: 'center' },
  bubble: { padding: space.md, borderRadius: corners.card, maxWidth: '95%', ...shadows.middle },
});
