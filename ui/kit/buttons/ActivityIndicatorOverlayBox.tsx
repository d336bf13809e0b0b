/*
 * Shows a spinner in a dark, centred box, with a text if there is one. The box is built the same
 * way in both modes; `modalBehavior` only decides whether KitModal wraps it.
 */
import { ActivityIndicator, SafeAreaView, StyleSheet, View } from 'react-native';
import { I18NTable, translate } from '../../i18n';
import { useFontScale } from '../environment';
import { KitModal } from '../KitModal';
import { HalcyonText } from '../text';
import { Colors, fonts, looks, space } from '../theme';

interface Props {
  visible: boolean;
  /**
   * An empty text counts as none: no text is drawn, and screen readers get the 'Loading' label.
   */
  text?: string;
  /** A modal takes all touches; otherwise the box lies over its parent. */
  modalBehavior?: boolean;
}

export function ActivityIndicatorOverlayBox({ visible, text, modalBehavior = true }: Props) {
  // Grows with the user's font size: a scale of 1.5 allows 300. The minimum of 120 stays fixed.
  const largest = 200 * useFontScale();
  const box = (
    <SafeAreaView style={styles.cover}>
      <View
        style={[styles.box, { maxWidth: largest, maxHeight: largest }]}
        role="progressbar"
        accessibilityLabel={text || translate(I18NTable.Alert, 'Loading')}
      >
        <ActivityIndicator aria-hidden size="small" color={Colors.White} />
        {text ? <HalcyonText style={[fonts.main.semiBold, styles.text]}>{text}</HalcyonText> : null}
      </View>
    </SafeAreaView>
  );
  if (!modalBehavior) return visible ? box : null;
  // Stays mounted while hidden, so that the modal can fade. Without `onRequestClose`, a request to
  // close does nothing; only `visible` ends it.
  return (
    <KitModal transparent animationType="fade" visible={visible}>
      {box}
    </KitModal>
  );
}

const styles = StyleSheet.create({
  cover: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  box: {
    minWidth: 120,
    minHeight: 120,
    padding: space.lg,
    gap: space.md,
    borderRadius: 8,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(50, 50, 50, 0.71)',
  },
  text: { ...looks.detail, textAlign: 'center', color: Colors.White },
});
