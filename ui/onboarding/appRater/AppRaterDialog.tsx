/*
 * Asks for one to five stars in a modal that its parent opens and closes. A tap on a star sets the
 * rating, which fills the stars up to it and starts a timer; when that runs out, the rating goes
 * to onClose. The button for later calls onClose at once and without a number. The parent then
 * sets visible to false, and onDismiss tells it when the fade is over.
 */
import { Star } from 'lucide-react-native';
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import {
  balanced,
  corners,
  fonts,
  HalcyonText,
  icon,
  KitModal,
  ShortcutIcon,
  shadows,
  space,
  useLatest,
  useTheme,
} from '../../kit';

const text = textsOf('AppRater');
/** How long the chosen stars stay in view. */
const FAREWELL_MS = 500;
/**
 * The numbers serve as rating, key and spoken label at once.
 */
const STARS = [1, 2, 3, 4, 5];
/**
 * Made once, outside the components, so that React sees the same component type on each render and
 * doesn't mount the star anew.
 */
const FullStar = icon(Star, { isFilled: true });

interface Props {
  visible: boolean;
  /**
   * Without stars the question was put off.
   */
  onClose(stars?: number): void;
  /** It has faded out. */
  onDismiss(): void;
}
/** Only an answer closes it. */
export function AppRaterDialog({ visible, onClose, onDismiss }: Props) {
  const { popup, textColor, iconTintColor } = useTheme();
  // 0 means no star yet. The choice lasts as long as the component is mounted, so the parent has
  // to unmount it before asking anew.
  const [rating, setRating] = useState(0);
  // The timer calls what this holds when it fires, not the onClose of the render that started it.
  const close = useLatest(onClose);
  // Another star within the wait clears the first timer and starts a new one: 3 stars, then 5
  // after 200 ms, report just 5, at 700 ms. Tapping the same star again changes no state and lets
  // the timer run on. Unmounting clears it as well.
  useEffect(() => {
    if (!rating) return;
    const timer = setTimeout(() => close.current(rating), FAREWELL_MS);
    return () => clearTimeout(timer);
  }, [rating, close]);
  return (
    <KitModal transparent animationType="fade" visible={visible} onDismiss={onDismiss}>
      <View style={styles.dimmed}>
        <View style={[styles.card, { backgroundColor: popup.backgroundColor }]}>
          <HalcyonText role="heading" look="heading" style={[balanced, { color: textColor }]}>
            {text('appRaterTitle')}
          </HalcyonText>
          <HalcyonText look="body" style={[balanced, { color: textColor }]}>
            {text('appRaterMessage')}
          </HalcyonText>
          <View role="radiogroup" aria-label={text('appRaterMessage')} style={styles.stars}>
            {STARS.map((star) => (
              <AppRaterStar
                key={star}
                label={String(star)}
                isSelected={rating >= star}
                onPress={() => setRating(star)}
              />
            ))}
          </View>
          <Pressable role="button" onPress={() => onClose()} style={styles.notNow}>
            <HalcyonText look="body" style={[fonts.main.semiBold, { color: iconTintColor }]}>
              {text('appRaterNotNow')}
            </HalcyonText>
          </Pressable>
        </View>
      </View>
    </KitModal>
  );
}

interface StarProps {
  label: string;
  /**
   * True for the stars below the chosen one too: a rating of 3 fills 1, 2 and 3.
   */
  isSelected: boolean;
  onPress(): void;
}
function AppRaterStar({ label, isSelected, onPress }: StarProps) {
  const { shortcutColor, disabledColor } = useTheme();
  // The capital letter is needed, as JSX takes a lowercase name for a built-in element.
  const Drawing = isSelected ? FullStar : ShortcutIcon;
  return (
    <Pressable
      role="radio"
      aria-label={label}
      aria-checked={isSelected}
      onPress={onPress}
      style={styles.star}
    >
      <Drawing size={36} color={isSelected ? shortcutColor : disabledColor} />
    </Pressable>
  );
}

/**
 * The stars are drawn at 36 but can be pressed on at least 44 by 44. The card takes 90% of the
 * width up to 400, so 324 in a window of 360.
 */
const styles = StyleSheet.create({
  dimmed: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: 'rgba(0, 0, 0, 0.44)' },
  card: {
    width: '90%',
    maxWidth: 400,
    padding: space.xl,
    gap: space.sm,
    borderRadius: corners.panel,
    ...shadows.high,
  },
  stars: { flexDirection: 'row', justifyContent: 'center', paddingVertical: space.sm },
  star: { minWidth: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  notNow: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
});
