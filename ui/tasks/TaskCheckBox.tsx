import { Pressable, StyleSheet } from 'react-native';
import { CheckIcon, Disc, useIconScale, useTheme } from '../kit';

interface Props {
  /** What the box is for, for those who hear it. */
  label: string;
  isChecked: boolean;
  /** Absent where nothing can be ticked. */
  onPress?: (() => void) | undefined;
}
export const ringSize = 24;
/** Larger for a finger than it looks, and as large as the text beside it. */
export function TaskCheckBox({ label, isChecked, onPress }: Props) {
  const { switch: colors } = useTheme();
  const size = ringSize * useIconScale();
  const reach = Math.max(44, size);
  return (
    <Pressable
      role="checkbox"
      aria-checked={isChecked}
      accessibilityLabel={label}
      disabled={!onPress}
      onPress={onPress}
      style={[styles.middle, { width: reach, height: reach, margin: (size - reach) / 2 }]}
    >
      <Disc
        size={ringSize}
        style={
          isChecked ? { backgroundColor: colors.onColor } : { borderWidth: 1.5, borderColor: colors.offColor }
        }
      >
        {isChecked && <CheckIcon size={16} color="#FFFFFF" />}
      </Disc>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  middle: { alignItems: 'center', justifyContent: 'center' },
});
