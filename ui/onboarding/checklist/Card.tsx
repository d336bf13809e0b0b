/*
 * Draws one pressable card that describes a feature and starts its tour. The state passed in
 * decides the look: which indicator stands in the corner, whether the title is plain, struck or
 * just being struck, and what is faded. Colours are looked up in the theme through the card's own
 * key, and the title depends on the template in the context. Carousel and CongratsModal both
 * render it and hook in their own work through onPress.
 */
import { useContext, useEffect, useRef } from 'react';
import { Animated, Pressable, StyleSheet, View } from 'react-native';
import { forceFlow } from '../../base/onboardingFlow';
import { textsOf } from '../../i18n';
import {
  CheckIcon,
  corners,
  Disc,
  fonts,
  GoIcon,
  HalcyonText,
  heldOpacity,
  looks,
  PulseCircle,
  space,
  useIconScale,
  useNativeDriver,
  useTheme,
} from '../../kit';
import { TemplatePickers } from '../firstRun/choices';
import { PersonalizationOnboardingContext } from '../firstRun/personalization';
import { type CardKind, titleOf } from './cards';

const text = textsOf('PersonalizationOnboarding');

/**
 * Pulsing is 0 and therefore falsy, so compare states with === and don't test them for truth.
 */
export const ArrowState = {
  /** The one to try now. */
  Pulsing: 0,
  /** Was done a moment ago: its title is struck through before the user's eyes. */
  Strikethrough: 1,
  Completed: 2,
  Inactive: 3,
} as const;
export type ArrowState = (typeof ArrowState)[keyof typeof ArrowState];

/**
 * Inactive returns early with an arrow on a plain disc. What remains is Pulsing, with an arrow on
 * a filled disc, or one of the two finished states, which share the smaller disc with the check
 * mark.
 */
function Indicator({ state, colors }: { state: ArrowState; colors: CardColors }) {
  const { accentColor, backgroundColor } = colors;
  // The pulse is given the scaled size: at scale 1 it grows from 39 to 39 + 2 * 8 = 55.
  const side = INDICATOR * useIconScale();
  if (state === ArrowState.Inactive)
    return (
      <Disc size={INDICATOR}>
        <GoIcon color={accentColor} />
      </Disc>
    );
  const isPulsing = state === ArrowState.Pulsing;
  return (
    <Disc size={INDICATOR}>
      {isPulsing && (
        <PulseCircle
          backgroundColor={accentColor}
          initialDiameter={side}
          diameter={side + 2 * RING}
          duration={1600}
          style={{ top: -RING }}
        />
      )}
      <Disc size={isPulsing ? INDICATOR : CHECK} style={{ backgroundColor: accentColor }}>
        {isPulsing ? <GoIcon color={backgroundColor} /> : <CheckIcon size={18} color={backgroundColor} />}
      </Disc>
    </Disc>
  );
}

/** The line appears while one looks. */
function StrikingTitle({ title }: { title: string }) {
  const { titleColor } = useTheme().homeOnboardingCard;
  // Held in a ref so that another render goes on with the same value instead of starting at 0
  // again.
  const opacity = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    // The line starts to appear after 1700 ms and is complete at 2075 ms, before CongratsModal
    // swaps the card at 4000 ms.
    const strike = Animated.timing(opacity, { toValue: 1, delay: 1700, duration: 375, useNativeDriver });
    strike.start();
    return () => strike.stop();
  }, [opacity]);
  // Two copies of the title lie on top of each other, and the struck one fades in. They need the
  // same text and font, or the words would look doubled. The upper copy is hidden from screen
  // readers, so the title isn't read twice.
  return (
    <View>
      <HalcyonText style={[styles.title, { color: titleColor }]}>{title}</HalcyonText>
      <Animated.View aria-hidden style={[StyleSheet.absoluteFill, { opacity }]}>
        <HalcyonText style={[styles.title, styles.struck, { color: titleColor }]}>{title}</HalcyonText>
      </Animated.View>
    </View>
  );
}

interface CardColors {
  backgroundColor: string;
  accentColor: string;
}
interface Props {
  card: CardKind;
  state: ArrowState;
  /** Called before the tour begins. */
  onPress?: () => void;
  disabled?: boolean;
}
/** Invites to try one thing. A press begins its tour. */
export function Card({ card, state, onPress, disabled = false }: Props) {
  const { homeOnboardingCard: theme } = useTheme();
  const { templateType = TemplatePickers.NONE } = useContext(PersonalizationOnboardingContext);
  const { Icon } = card;
  const colors = theme[card.colors];
  const title = text(titleOf(card, templateType));
  // Strikethrough doesn't count here: such a card keeps its full opacity and its plain label.
  const isDone = state === ArrowState.Completed;
  return (
    <Pressable
      role="button"
      disabled={disabled}
      accessibilityLabel={isDone ? text('checklistItemDone', { TITLE: title }) : title}
      onPress={() => {
        // The caller's work comes first, so CongratsModal has asked to be closed before the tour
        // is forced.
        onPress?.();
        forceFlow(card.flow);
      }}
      style={({ pressed }) => [
        styles.card,
        { backgroundColor: colors.backgroundColor },
        pressed && { opacity: heldOpacity },
      ]}
    >
      <View style={styles.top}>
        <Icon size={28} color={colors.accentColor} style={isDone && styles.faded} />
        <Indicator state={state} colors={colors} />
      </View>
      {state === ArrowState.Strikethrough ? (
        <StrikingTitle title={title} />
      ) : (
        <HalcyonText style={[styles.title, isDone && styles.struck, { color: theme.titleColor }]}>
          {title}
        </HalcyonText>
      )}
      <HalcyonText look="body" style={[{ color: theme.descriptionColor }, isDone && styles.faded]}>
        {text(card.description)}
      </HalcyonText>
    </Pressable>
  );
}

const INDICATOR = 39;
/** How far the pulse reaches. */
const RING = 8;
const CHECK = 28;
/**
 * Carousel's scroll step relies on the width of 252, so change both together.
 */
const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    width: 252,
    minHeight: 148,
    borderRadius: corners.panel,
    paddingTop: space.md,
    paddingBottom: space.md,
    paddingStart: space.lg,
    paddingEnd: space.md,
  },
  top: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    marginBottom: space.sm,
  },
  title: { ...fonts.main.semiBold, ...looks.heading },
  struck: { textDecorationLine: 'line-through' },
  faded: { opacity: 0.3 },
});
