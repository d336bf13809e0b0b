import { Children, type ReactNode } from 'react';
import { StyleSheet, TouchableOpacity, type TouchableOpacityProps, View } from 'react-native';
import { barFontScale, fonts, HalcyonText, heldOpacity, space, useSafeAreaInsets, useTheme } from '../../kit';

/** Three cells of one width, so that the middle one stays in the middle. */
export function CameraBottomBar({ children }: { children: ReactNode }) {
  const { bottom } = useSafeAreaInsets();
  return (
    <View style={[styles.bar, { paddingBottom: bottom + space.lg }]}>
      {Children.map(children, (child) => (
        <View style={styles.cell}>{child}</View>
      ))}
    </View>
  );
}

export function CameraTextButton({ title, ...touchable }: TouchableOpacityProps & { title: string }) {
  const { actionColor, disabledColor } = useTheme().camera;
  return (
    <TouchableOpacity role="button" activeOpacity={heldOpacity} {...touchable} style={styles.button}>
      <HalcyonText
        look="name"
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, { color: touchable.disabled ? disabledColor : actionColor }]}
      >
        {title}
      </HalcyonText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', paddingTop: space.lg, minHeight: 92 },
  cell: { flex: 1, alignItems: 'center' },
  button: { minHeight: 44, minWidth: 44, paddingHorizontal: space.md, justifyContent: 'center' },
});
