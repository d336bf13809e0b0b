/*
 * Shows its children in a centred box inside a transparent modal, above a dimming layer. The box
 * grows with its content up to 90% of the height, and from there on the content scrolls. Without
 * `onClose` there is no close button, and a close request from the platform has no handler.
 */
import type { ReactNode } from 'react';
import { SafeAreaView, ScrollView, StyleSheet, View } from 'react-native';
import { CloseButton } from '../buttons';
import { KitModal } from '../KitModal';
import { Colors, corners, shadows } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { OverlayView } from './OverlayView';

/**
 * The opacity of 0.6 passed to `OverlayView` replaces that component's own 0.75, as its `style` is
 * applied last.
 */
export function PopupBase({ onClose, children }: { onClose?: () => void; children?: ReactNode }) {
  const { popup } = useTheme();
  return (
    <KitModal transparent animationType="fade" onRequestClose={onClose}>
      <OverlayView
        type="dark"
        color={Colors.Gray15}
        style={[StyleSheet.absoluteFill, { opacity: 0.6, zIndex: 1 }]}
      />
      <SafeAreaView style={styles.popupPlace}>
        <View style={[styles.popup, { backgroundColor: popup.backgroundColor }]}>
          <ScrollView bounces={false} showsVerticalScrollIndicator>
            {children}
          </ScrollView>
          {onClose && <CloseButton onPress={onClose} style={{ position: 'absolute', top: 8, end: 8 }} />}
        </View>
      </SafeAreaView>
    </KitModal>
  );
}

/**
 * `popupPlace` has the higher `zIndex`, so the box stays above the dimming layer.
 */
const styles = StyleSheet.create({
  popupPlace: {
    flex: 1,
    zIndex: 2,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'box-none',
  },
  popup: {
    width: '90%',
    maxWidth: 480,
    maxHeight: '90%',
    borderRadius: corners.button,
    padding: 38,
    ...shadows.high,
  },
});
