import { ActivityIndicator, Modal, StyleSheet, View } from 'react-native';
import { HalcyonText } from '../text';
import { Colors, fonts } from '../theme';

interface Props {
  visible: boolean;
  text?: string;
  /** A modal takes all touches; otherwise the box lies over its parent. */
  modalBehavior?: boolean;
}

export function ActivityIndicatorOverlayBox({ visible, text, modalBehavior = true }: Props) {
  const box = (
    <View style={styles.cover}>
      <View style={styles.box} role="progressbar" accessibilityLabel={text}>
        <ActivityIndicator size="small" color={Colors.White} />
        {text ? <HalcyonText style={[fonts.main.semiBold, styles.text]}>{text}</HalcyonText> : null}
      </View>
    </View>
  );
  if (!modalBehavior) return visible ? box : null;
  return (
    <Modal
      transparent
      animationType="fade"
      visible={visible}
      supportedOrientations={['portrait', 'landscape']}
    >
      {box}
    </Modal>
  );
}

const styles = StyleSheet.create({
  cover: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  box: {
    minWidth: 120,
    minHeight: 120,
    maxWidth: 200,
    maxHeight: 200,
    padding: 16,
    gap: 12,
    borderRadius: 8,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(50, 50, 50, 0.71)',
  },
  text: { fontSize: 14, textAlign: 'center', color: Colors.White },
});
