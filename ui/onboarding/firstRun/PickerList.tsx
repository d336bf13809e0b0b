/*
 * Shows a list of answers as a radio group and plays the way out once one is confirmed. The
 * entries appear after a pause, a press reports the choice to the parent and brings up the button,
 * and pressing that locks the list. The header then advances at once, while `onContinue` follows
 * after the closing animation. One animated value, `presence`, drives both the cover that hides
 * entries and the glide of the chosen one, so the two stay in step.
 */
import { useEffect, useRef, useState } from 'react';
import { Animated, type LayoutChangeEvent, Pressable, StyleSheet, View } from 'react-native';
import {
  CheckIcon,
  Colors,
  CtaButton,
  corners,
  Disc,
  fonts,
  HalcyonText,
  type PictureSource,
  shadows,
  space,
  useNativeDriver,
  useTheme,
} from '../../kit';
import { useMoments } from './useMoments';
import { usePersonalizationStrings } from './usePersonalizationStrings';

const SHOWN_AFTER_MS = 1500;
/**
 * Must stay longer than the glide: that ends after 400 ms, which leaves the chosen answer at the
 * top for about 2600 ms before the step changes.
 */
const CONTINUED_AFTER_MS = 3000;
const GLIDE_MS = 400;
const SIGN = 44;

/**
 * The parent owns the selection: `onPress` reports a choice, and `isSelected` comes back with the
 * next render. `itemKey` must be unique in the list, since it also names the entry's measured
 * position.
 */
interface PickerEntry {
  itemKey: string;
  title: string;
  description?: string;
  isSelected: boolean;
  onPress(): void;
  asset: PictureSource;
}
/** What a body tells the screen that it is shown on. */
export interface PickerListProps {
  pickers: readonly PickerEntry[];
  onContinue(): void;
  nextHeaderStep(): void;
  scrollToEnd(): void;
}

/** One question with a few answers. The chosen one moves to the top, and the others disappear. */
export function PickerList({ pickers, onContinue, nextHeaderStep, scrollToEnd }: PickerListProps) {
  const { backgroundColor } = useTheme().personalizedOnboarding;
  const text = usePersonalizationStrings();
  const [isShown, setIsShown] = useState(false);
  // A count and not a flag, so that changing the answer, say from 1 press to 2, scrolls to the end
  // again.
  const [presses, setPresses] = useState(0);
  const [isContinued, setIsContinued] = useState(false);
  const presence = useRef(new Animated.Value(0)).current;
  /** How far each entry lies below the first one. */
  const [tops, setTops] = useState<Readonly<Record<string, number>>>({});
  useMoments([{ at: SHOWN_AFTER_MS, run: () => setIsShown(true) }]);
  // Tied to `isContinued`, so this wait belongs to the button press and not to the first
  // appearance.
  useMoments([{ at: CONTINUED_AFTER_MS, run: onContinue }], isContinued);
  useEffect(() => {
    // Runs to 1 when the entries appear and back to 0 after the button is pressed. The cleanup
    // stops a glide that is still under way, so that two never drive the same value.
    const toValue = isShown && !isContinued ? 1 : 0;
    const run = Animated.timing(presence, { toValue, duration: GLIDE_MS, useNativeDriver });
    run.start();
    return () => run.stop();
  }, [isShown, isContinued, presence]);
  // Runs after the render in which the button appears, so there is something new to scroll to. The
  // check for 0 keeps the list from scrolling before anybody has chosen. A new `scrollToEnd`
  // function also triggers it once there was a press.
  useEffect(() => {
    if (presses > 0) scrollToEnd();
  }, [presses, scrollToEnd]);
  // Must stay below all the hooks, since React needs them in the same order on each render.
  if (!isShown) return null;
  // The opposite of `presence`: at 0.25 the cover is 0.75 opaque. It lies at level 2. While people
  // choose, all entries are above it at 3; after the button is pressed, those not chosen drop to 1
  // and vanish beneath it, and the chosen one stays visible.
  const cover = presence.interpolate({ inputRange: [0, 1], outputRange: [1, 0] });
  return (
    <View style={styles.body} aria-busy={isContinued}>
      <View role="radiogroup">
        <Animated.View style={[StyleSheet.absoluteFill, styles.cover, { backgroundColor, opacity: cover }]} />
        {pickers.map(({ itemKey, onPress, ...entry }) => (
          <PickerItem
            key={itemKey}
            {...entry}
            isDisabled={isContinued}
            onPress={() => {
              onPress();
              setPresses((count) => count + 1);
            }}
            progress={presence}
            offset={isContinued ? -(tops[itemKey] ?? 0) : 0}
            onLayout={({ nativeEvent: { layout } }) => setTops((old) => ({ ...old, [itemKey]: layout.y }))}
            style={{ zIndex: isContinued ? (entry.isSelected ? 3 : 1) : 3 }}
          />
        ))}
      </View>
      {presses > 0 && !isContinued && (
        <ContinueButton
          onPress={() => {
            // Disables the entries and removes this button in the same render, so the choice can't
            // change while the animation plays and the continuation is pending.
            setIsContinued(true);
            nextHeaderStep();
          }}
          style={styles.foot}
        >
          {text('continue')}
        </ContinueButton>
      )}
    </View>
  );
}

interface PickerItemProps extends Omit<PickerEntry, 'itemKey'> {
  isDisabled: boolean;
  progress: Animated.Value;
  /** How far the entry moves when `progress` runs back to 0. */
  offset: number;
  onLayout(event: LayoutChangeEvent): void;
  style: { zIndex: number };
}
export function PickerItem({
  title,
  description,
  isSelected,
  isDisabled,
  onPress,
  asset: Sign,
  progress,
  offset,
  onLayout,
  style,
}: PickerItemProps) {
  const { selectionColor, notelist, disabledColor, personalizedOnboarding } = useTheme();
  // For a chosen entry 152 points below the first, `offset` is -152: at progress 1 it is in its
  // own place, at 0.5 it has moved up 76, and at 0 it is at the top. Since 1 always maps to 0,
  // setting the offset at full presence causes no jump.
  const translateY = progress.interpolate({ inputRange: [0, 1], outputRange: [offset, 0] });
  return (
    <Animated.View onLayout={onLayout} style={[styles.item, style, { transform: [{ translateY }] }]}>
      <Pressable
        role="radio"
        aria-checked={isSelected}
        disabled={isDisabled}
        onPress={onPress}
        style={[
          styles.card,
          { backgroundColor: notelist.cardBackgroundColor, borderColor: notelist.cardBorderColor },
          isSelected && [styles.selected, { borderColor: selectionColor }],
        ]}
      >
        <Sign width={SIGN} />
        <View style={{ flex: 1 }}>
          <HalcyonText look="name" style={[fonts.main.semiBold, { color: personalizedOnboarding.textColor }]}>
            {title}
          </HalcyonText>
          {isSelected && description ? (
            <HalcyonText look="body" style={{ color: notelist.snippetColor }}>
              {description}
            </HalcyonText>
          ) : null}
        </View>
        <Disc size={24} style={isSelected ? styles.marked : { borderWidth: 1.5, borderColor: disabledColor }}>
          {isSelected && <CheckIcon size={16} color={Colors.White} />}
        </Disc>
      </Pressable>
    </Animated.View>
  );
}

interface ContinueButtonProps {
  onPress(): void;
  disabled?: boolean;
  textStyle?: React.ComponentProps<typeof CtaButton>['textStyle'];
  style?: React.ComponentProps<typeof CtaButton>['style'];
  children: string;
}
/** The one green button of these screens. */
export const ContinueButton = ({ children, style, ...button }: ContinueButtonProps) => (
  <CtaButton {...button} text={children} style={[styles.button, style]} />
);

const styles = StyleSheet.create({
  body: { flex: 1, justifyContent: 'space-between' },
  cover: { zIndex: 2, pointerEvents: 'none' },
  item: { marginHorizontal: space.lg, marginBottom: space.sm },
  card: {
    minHeight: 68,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    // With its thicker line, the chosen card stays as large as it was.
    padding: space.md - 1,
    borderWidth: 1,
    borderRadius: corners.card,
  },
  selected: { padding: space.md - 2, borderWidth: 2, ...shadows.middle },
  marked: { backgroundColor: Colors.OceanBoatBlueDark },
  button: { borderRadius: corners.button, marginHorizontal: space.lg },
  foot: { marginTop: space.xl, marginBottom: space.xl },
});
