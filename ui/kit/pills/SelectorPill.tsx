/*
 * Shows one chosen item as a one-line label between two optional parts: an icon or small photo
 * before it, and a remove button after it. The props decide which of them appear. The pill never
 * grows wider than its container, so a long label shrinks and is cut short rather than pushing the
 * button out.
 */
import { StyleSheet, View } from 'react-native';
import { barFontScale } from '../environment';
import type { IconComponent } from '../icons';
import { ProfileImage } from '../profile';
import { HalcyonText } from '../text';
import { space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { PillBody, PillRemoveButton, pillStyle } from './PillFrame';

interface Props {
  /**
   * Wins over photoUrl: with both given, only the icon is drawn.
   */
  Icon?: IconComponent;
  label: string;
  onPress?: () => void;
  /**
   * Without it there is no remove button.
   */
  onRemove?: () => void;
  /**
   * Null, undefined and an empty string all leave the label without a photo.
   */
  photoUrl?: string | null;
}
/** What a selector has chosen: a notebook, a tag, a person. */
export function SelectorPill({ Icon, label, onPress, onRemove, photoUrl }: Props) {
  const { pillBackgroundColor, pillTextColor } = useTheme().selectors;
  return (
    <View style={[styles.pill, { backgroundColor: pillBackgroundColor }]}>
      <PillBody onPress={onPress} style={styles.body}>
        {Icon ? (
          <Icon size={16} fill={pillTextColor} />
        ) : photoUrl ? (
          <ProfileImage source={photoUrl} circleSize={16} style={styles.person} />
        ) : null}
        <HalcyonText
          look="detail"
          numberOfLines={1}
          maxFontSizeMultiplier={barFontScale}
          style={{ flexShrink: 1, color: pillTextColor }}
        >
          {label}
        </HalcyonText>
      </PillBody>
      {onRemove && <PillRemoveButton label={label} color={pillTextColor} onPress={onRemove} />}
    </View>
  );
}

const styles = StyleSheet.create({
  pill: {
    ...pillStyle,
    maxWidth: '100%',
    minHeight: 28,
    marginEnd: space.sm,
    marginBottom: space.sm,
    paddingHorizontal: space.sm,
  },
  body: { gap: space.xs },
  person: { margin: 0 },
});
