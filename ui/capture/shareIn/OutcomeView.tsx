/*
 * Turns the name of an outcome into a full-area view: a spinner or a coloured sign, a line of
 * words and sometimes a second, quieter line. What differs between outcomes stands in one table,
 * from which the allowed names are derived too, so a new outcome starts as a new entry there. The
 * component holds no state; its caller decides what a tap does.
 */
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import {
  CheckIcon,
  CloseIcon,
  Colors,
  corners,
  fonts,
  HalcyonText,
  OfflineIcon,
  PersonIcon,
  space,
  useTheme,
} from '../../kit';

const text = textsOf('ShareExtension');

/**
 * An entry without `Icon` is still under way: it gets the spinner and can't be pressed. Without
 * `ground` the sign takes the quiet colours of the theme, so `later` looks calmer than `saved`
 * although both have the same words.
 */
const outcomes = {
  saving: { words: 'mainDialogClippingLoading' },
  saved: { words: 'mainDialogSaveSuccess', Icon: CheckIcon, ground: Colors.QuilldexGreen },
  later: { words: 'mainDialogSaveSuccess', Icon: OfflineIcon, more: 'clipWillSyncNextTime' },
  failed: { words: 'mainDialogSaveError', Icon: CloseIcon, ground: Colors.TomatoDark },
  signedOut: { words: 'sessionRequired', Icon: PersonIcon, more: 'clipWaits' },
} as const;
export type Outcome = keyof typeof outcomes;

interface Props {
  outcome: Outcome;
  /** The name of the notebook or space. */
  place?: string;
  onPress(): void;
}
/** Shows an icon with its meaning. A tap closes it. */
export function OutcomeView({ outcome, place, onPress }: Props) {
  const { shareExtension, spinnerColor } = useTheme();
  // The entries don't all have the same keys, so the undefined defaults come first and the spread
  // overwrites those that are there. For `saving`, just `words` is filled in.
  const { words, Icon, ground, more } = {
    Icon: undefined,
    ground: undefined,
    more: undefined,
    ...outcomes[outcome],
  };
  const quiet = shareExtension.placeHolderColor;
  return (
    <Pressable role="button" disabled={!Icon} onPress={onPress} style={styles.outcome}>
      {Icon ? (
        <View style={[styles.sign, { backgroundColor: ground ?? shareExtension.searchBarBackgroundColor }]}>
          <Icon size={48} color={ground ? Colors.White : quiet} />
        </View>
      ) : (
        <ActivityIndicator size="large" color={spinnerColor} style={styles.sign} />
      )}
      <View role="status" style={{ gap: space.sm }}>
        <HalcyonText look="name" style={[styles.middle, Icon && fonts.main.bold]}>
          {text(words)}
        </HalcyonText>
        {place && outcome === 'saved' ? (
          <HalcyonText numberOfLines={2} style={[styles.middle, { color: quiet }]}>
            {text('savedIn', { PLACE: place })}
          </HalcyonText>
        ) : null}
        {more && <HalcyonText style={[styles.middle, { color: quiet }]}>{text(more)}</HalcyonText>}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  middle: { textAlign: 'center' },
  outcome: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.xl, padding: space.xl },
  sign: {
    width: 100,
    height: 100,
    borderRadius: corners.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
