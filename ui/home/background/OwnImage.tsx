/*
 * Shows the user's own picture as a button that can be selected, with buttons for replacing and
 * deleting it underneath. It keeps no state: the parent decides what is selected or busy, and each
 * press goes back to it through a callback.
 */
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import {
  CachedImage,
  corners,
  fonts,
  HalcyonText,
  type IconComponent,
  ImageIcon,
  space,
  TrashIcon,
  useTheme,
} from '../../kit';
import { Chosen } from './PresetCarousel';

const text = textsOf('Home');

interface Props {
  /** The picture's file. */
  file: string;
  isSelected: boolean;
  /**
   * True while the parent waits for the picker.
   */
  isBusy: boolean;
  onPress(): void;
  onReplace(): void;
  onDelete(): void;
}
export function OwnImage({ file, isSelected, isBusy, onPress, onReplace, onDelete }: Props) {
  const { selectionColor, errorColor, spinnerColor, list } = useTheme();
  // The spinner is as high as the picture's frame. It replaces the buttons too, so nothing can be
  // replaced or deleted meanwhile.
  if (isBusy) return <ActivityIndicator color={spinnerColor} style={{ height: 110 }} />;
  // A plain function that returns elements. As a component defined in here, it would be a new type
  // in each render, and React would mount the buttons anew.
  const button = (Icon: IconComponent, label: string, color: string, act: () => void) => (
    <Pressable role="button" onPress={act} style={[styles.button, { borderColor: list.dividerColor }]}>
      <Icon size={20} color={color} />
      <HalcyonText look="body" numberOfLines={1} style={[fonts.main.semiBold, { color }]}>
        {label}
      </HalcyonText>
    </Pressable>
  );
  return (
    <View style={styles.column}>
      <Pressable
        role="button"
        aria-pressed={isSelected}
        accessibilityLabel={text('ownImageAccessibilityLabel')}
        onPress={onPress}
        style={[styles.frame, { borderColor: isSelected ? selectionColor : 'transparent' }]}
      >
        <CachedImage source={file} style={styles.image} />
        {isSelected && <Chosen />}
      </Pressable>
      <View style={styles.buttons}>
        {button(ImageIcon, text('backgroundReplace'), selectionColor, onReplace)}
        {button(TrashIcon, text('backgroundDelete'), errorColor, onDelete)}
      </View>
    </View>
  );
}

/**
 * The frame has its border of 2 even when it is transparent, so selecting the picture doesn't move
 * anything.
 */
const styles = StyleSheet.create({
  column: { alignItems: 'center' },
  frame: {
    width: '100%',
    maxWidth: 353,
    height: 110,
    padding: space.xs,
    borderWidth: 2,
    borderRadius: corners.card,
  },
  image: { flex: 1, borderRadius: corners.button },
  buttons: { width: '100%', maxWidth: 343, flexDirection: 'row', gap: space.md, marginTop: space.md },
  button: {
    flex: 1,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    borderWidth: 1,
    borderRadius: corners.button,
  },
});
