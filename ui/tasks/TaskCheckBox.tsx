import { Pressable, StyleSheet, View } from 'react-native';
import { CheckIcon, corners, useTheme } from '../kit';

interface Props {
  /** What the box is for, for those who hear it. */
  label: string;
  isChecked: boolean;
  /** Absent where nothing can be ticked. */
  onPress?: (() => void) | undefined;
}
/** Larger for a finger than it looks. */
export function TaskCheckBox({ label, isChecked, onPress }: Props) {
  const { switch: colors } = useTheme();
  return (
    <Pressable
      role="checkbox"
      aria-checked={isChecked}
      accessibilityLabel={label}
      disabled={!onPress}
      onPress={onPress}
      style={styles.reach}
    >
      <View
        style={[
          styles.ring,
          isChecked
            ? { backgroundColor: colors.onColor }
            : { borderWidth: 1.5, borderColor: colors.offColor },
        ]}
      >
        {isChecked && <CheckIcon size={16} color="#FFFFFF" />}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  reach: { width: 44, height: 44, margin: (24 - 44) / 2, alignItems: 'center', justifyContent: 'center' },
  ring: {
    width: 24,
    height: 24,
    borderRadius: corners.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
