/*
 * Draws the contents of tooltip bubbles: a short hint that is one big button, and a step of a
 * guided series with title, text, progress dots and buttons. The components at the end bind these
 * two to particular places. Each of them takes hideTooltip from TooltipContext and gives the body
 * a handler that hides the bubble first and then records that it was dealt with. The series
 * handlers also call next() to move the tour on, while the e-mail hint stores a preference.
 */
import { useContext, useEffect, useRef } from 'react';
import { Pressable, type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import { host } from '../../base/host';
import { next } from '../../base/onboardingFlow';
import { useEmailACopyTooltipPreference } from '../../data/preferences';
import { PromotionID } from '../../data/promotionIDs';
import { updatePromotionStatus } from '../../data/promotions';
import { textsOf } from '../../i18n';
import { barFontScale, useTraitCollection } from '../environment';
import { HalcyonText } from '../text';
import { corners, fonts, heldOpacity, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { TooltipContext } from './TooltipProvider';
import { TooltipEventKey, TooltipEventTypes, TooltipLocation } from './tooltipTypes';

const series = textsOf('ExistingUserOnboardingExperience');
const onboarding = textsOf('Onboarding');
const useColors = () => useTheme().personalizedOnboarding.tooltip;

interface SimpleProps {
  /**
   * Undefined and an empty string both leave out the title's whole line, its bottom margin
   * included.
   */
  title?: string;
  body: string;
  onPress?: () => void;
  tooltipBodyTextStyle?: StyleProp<TextStyle>;
}
/**
 * A short text that disappears when touched. Its letters grow no more than those of the bar that it points at, so that it
 * covers no title.
 */
export function SimpleTooltipBody({ title, body, onPress, tooltipBodyTextStyle }: SimpleProps) {
  const { textColor } = useColors();
  return (
    <Pressable role="button" onPress={onPress} style={styles.simple}>
      {title ? (
        <HalcyonText
          maxFontSizeMultiplier={barFontScale}
          style={[fonts.main.bold, styles.simpleTitle, { color: textColor }]}
        >
          {title}
        </HalcyonText>
      ) : null}
      <HalcyonText
        maxFontSizeMultiplier={barFontScale}
        style={[styles.simpleBody, { color: textColor }, tooltipBodyTextStyle]}
      >
        {body}
      </HalcyonText>
    </Pressable>
  );
}

/** The dot at `completedSteps` is the present step's. */
export interface Progress {
  /**
   * Used as an index from zero: with 3 steps and a value of 1 the dots get the opacities 0.5, 1,
   * 0.5. Steps already done are as pale as those to come, and a value equal to totalSteps fills
   * none.
   */
  completedSteps: number;
  totalSteps: number;
}
/**
 * The margin follows every dot, the last one too, so with the defaults each takes 8 + 5 = 13 of
 * the row. A size or spacing passed on as undefined still gets its default, which lets
 * ProgressDots hand its own optional values through as they are.
 */
export function Dot({
  filled = false,
  size = 8,
  spacing = 5,
  color,
}: {
  filled?: boolean;
  size?: number;
  spacing?: number;
  color?: string;
}) {
  const { progressDotColor } = useTheme();
  const dot = { width: size, height: size, borderRadius: size / 2, marginEnd: spacing };
  return <View style={[dot, { backgroundColor: color ?? progressDotColor, opacity: filled ? 1 : 0.5 }]} />;
}
export const ProgressDots = ({
  progress: { completedSteps, totalSteps },
  size,
  spacing,
  color,
}: {
  progress: Progress;
  size?: number;
  spacing?: number;
  color?: string;
}) => (
  <View aria-hidden style={styles.dots}>
    {Array.from({ length: totalSteps }, (_, step) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
      <View key={step} testID={`progressDotNo${step}`}>
        <Dot filled={step === completedSteps} size={size} spacing={spacing} color={color} />
      </View>
    ))}
  </View>
);

/**
 * LEFT is 0 and therefore falsy: compare with ===, since a truth test would take it for a missing
 * value.
 */
export const SeriesTooltipNextButtonAlignment = { LEFT: 0, RIGHT: 1 } as const;
export type SeriesTooltipNextButtonAlignment =
  (typeof SeriesTooltipNextButtonAlignment)[keyof typeof SeriesTooltipNextButtonAlignment];

interface SeriesProps {
  title: string;
  body: string;
  progress: Progress;
  onNext(): void;
  nextButtonText?: string;
  nextButtonAlignment?: SeriesTooltipNextButtonAlignment;
  /**
   * Draws a second, outlined button, but only with the RIGHT alignment; the LEFT row has just the
   * next button and the dots.
   */
  onSkipButtonPress?: () => void;
  width?: number;
  /** The bars over the keyboard take no touches while this is shown. */
  disableKeyboardBarInteractions?: boolean;
}
/** One step of a guided series. */
export function SeriesTooltipBody({
  title,
  body,
  progress,
  onNext,
  nextButtonText = series('seriesTooltipDefaultButtonNext'),
  nextButtonAlignment = SeriesTooltipNextButtonAlignment.RIGHT,
  onSkipButtonPress,
  width,
  disableKeyboardBarInteractions = false,
}: SeriesProps) {
  const { textColor, buttonColor, buttonTextColor } = useColors();
  const { isHorizontalSizeCompact, isVerticalSizeCompact: isLow } = useTraitCollection();
  // Switches the bars off on mount and on again in the cleanup, which runs at unmount and when the
  // flag turns false. Without that second event nothing here would give the bars their touches
  // back.
  useEffect(() => {
    if (!disableKeyboardBarInteractions) return;
    const { DISABLE_KEYBOARD_BAR_INTERACTIONS, ENABLE_KEYBOARD_BAR_INTERACTIONS } = TooltipEventTypes;
    host().events.emit(TooltipEventKey, { type: DISABLE_KEYBOARD_BAR_INTERACTIONS });
    return () => host().events.emit(TooltipEventKey, { type: ENABLE_KEYBOARD_BAR_INTERACTIONS });
  }, [disableKeyboardBarInteractions]);

  const isLeft = nextButtonAlignment === SeriesTooltipNextButtonAlignment.LEFT;
  const size = isLow ? styles.lowButton : styles.button;
  // A plain function that returns elements, not a component. Declared as a component in here it
  // would be a new type at each render, and React would remount the button and lose its pressed
  // state. Fill or outline tells the main action from the other one.
  const button = (label: string, onPress: () => void, isMain: boolean) => (
    <Pressable role="button" onPress={onPress} style={styles.reach}>
      {({ pressed }) => (
        <View
          style={[
            size,
            isMain ? { backgroundColor: buttonColor } : { borderWidth: 1, borderColor: buttonColor },
            pressed && { opacity: heldOpacity },
          ]}
        >
          <HalcyonText
            numberOfLines={1}
            maxFontSizeMultiplier={barFontScale}
            style={[
              fonts.main.semiBold,
              { fontSize: isLow ? 12 : isMain ? 16 : 14, color: isMain ? buttonTextColor : buttonColor },
            ]}
          >
            {label}
          </HalcyonText>
        </View>
      )}
    </Pressable>
  );
  const nextButton = button(nextButtonText, onNext, true);
  const dots = <ProgressDots progress={progress} color={textColor} />;
  return (
    <View style={{ width: width ?? (isHorizontalSizeCompact ? 270 : 300), maxWidth: '100%' }}>
      <HalcyonText
        style={[fonts.main.bold, { fontSize: isLow ? 14 : 18, marginBottom: 3, color: textColor }]}
      >
        {title}
      </HalcyonText>
      <HalcyonText style={{ fontSize: isLow ? 12 : 16, color: textColor }}>{body}</HalcyonText>
      <View style={[styles.bottom, !isLow && { marginTop: 25 }]}>
        {isLeft ? nextButton : dots}
        {isLeft ? (
          dots
        ) : (
          <View style={styles.buttons}>
            {onSkipButtonPress &&
              button(textsOf('PersonalizationOnboarding')('skip'), onSkipButtonPress, false)}
            {nextButton}
          </View>
        )}
      </View>
    </View>
  );
}

/** Points at the button that e-mails a copy of the note. Appears only once. */
export function NoteEditorEmailACopyTooltip() {
  const [isWanted, setIsWanted] = useEmailACopyTooltipPreference();
  const { hideTooltip, setOnPressOutside } = useContext(TooltipContext);
  // Keeps the value of the first render. dismiss writes its opposite, so a second call stores the
  // same value again instead of flipping it back.
  const wasWanted = useRef(isWanted).current;
  // Held in a ref so that its identity never changes; otherwise each render would register it anew
  // through the effect below. In return it keeps the hideTooltip and setIsWanted of the first
  // render.
  const dismiss = useRef(() => {
    hideTooltip(TooltipLocation.NoteEditorEmailACopy);
    setIsWanted(!wasWanted);
  }).current;
  useEffect(
    () => setOnPressOutside(TooltipLocation.NoteEditorEmailACopy, dismiss),
    [setOnPressOutside, dismiss],
  );
  return <SimpleTooltipBody body={textsOf('NoteEditor')('noteEditorEmailACopyToolTip')} onPress={dismiss} />;
}

/** Hides the call-out, remembers that it was seen, and goes on with the tour. */
function useGoOn(location: TooltipLocation, promotion: string): () => void {
  // Hiding comes before next(), so this bubble has been told to go when the flow moves. The update
  // is not awaited: the tour goes on without knowing its outcome.
  const { hideTooltip } = useContext(TooltipContext);
  return () => {
    hideTooltip(location);
    void updatePromotionStatus(promotion);
    next();
  };
}
/**
 * useGoOn is a hook called inside the JSX, which holds because it runs unconditionally at each
 * render of this component. Location and promotion are the same as in NavAllNotesTooltip, so
 * having seen either is recorded for both.
 */
export const NavAllNotesBasicUserTooltip = ({ progress }: { progress: Progress }) => (
  <SeriesTooltipBody
    title={series('basicUserNotesTooltipTitle')}
    body={series('basicUserNotesTooltipDesc')}
    nextButtonText={series('basicUserNotesTooltipDismiss')}
    progress={progress}
    onNext={useGoOn(TooltipLocation.NavAllNotes, PromotionID.NavNotesTooltipShown)}
  />
);
export const NavAllNotesTooltip = ({ progress }: { progress: Progress }) => (
  <SeriesTooltipBody
    title={series('nonBasicUserNotesTooltipTitle')}
    body={series('nonBasicUserNotesTooltipDesc')}
    nextButtonText={onboarding('next')}
    progress={progress}
    onNext={useGoOn(TooltipLocation.NavAllNotes, PromotionID.NavNotesTooltipShown)}
  />
);
export const NavSettingsTooltip = ({ progress }: { progress: Progress }) => (
  <SeriesTooltipBody
    title={series('nonBasicUserSettingsTooltipTitle')}
    body={series('nonBasicUserSettingsTooltipDesc')}
    nextButtonText={onboarding('done')}
    progress={progress}
    onNext={useGoOn(TooltipLocation.SettingsIcon, PromotionID.NavSettingsTooltipShown)}
  />
);

const buttonShape = {
  borderRadius: corners.thumbnail,
  alignItems: 'center',
  justifyContent: 'center',
  paddingHorizontal: space.sm,
} as const;
/**
 * Both button heights fit in the 44 of reach: 40 leaves 2 above and below, 27 leaves 8.5. They are
 * minimums, so larger letters make a button grow rather than be cut.
 */
const styles = StyleSheet.create({
  // Fills the whole bubble, so that the bubble needs to be no higher than a finger.
  simple: {
    minHeight: 44,
    marginVertical: -space.md,
    paddingVertical: space.sm,
    justifyContent: 'center',
  },
  simpleTitle: { fontSize: 17, marginBottom: 3, minWidth: 100, maxWidth: 300 },
  simpleBody: { fontSize: 15, minWidth: 100, maxWidth: 300 },
  dots: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
  bottom: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    alignItems: 'center',
    rowGap: space.xs,
  },
  // Long words leave no room beside the dots: then the buttons stand below them, still at the end of the line.
  buttons: { flexDirection: 'row', gap: space.sm, marginStart: 'auto' },
  // Higher than it looks, for fingers.
  reach: { minHeight: 44, justifyContent: 'center' },
  button: { ...buttonShape, minHeight: 40, minWidth: 90 },
  lowButton: { ...buttonShape, minHeight: 27, minWidth: 75 },
});
