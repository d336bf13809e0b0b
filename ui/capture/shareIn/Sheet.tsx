import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { corners, KitModal, useTheme } from '../../kit';

interface Props {
  title: string;
  /** Lists have more room. */
  isHigh?: boolean;
  onClose(): void;
  children: ReactNode;
}
/** Stands on the lower edge, over whatever was there. */
export function Sheet({ title, isHigh, onClose, children }: Props) {
  const { shareExtension } = useTheme();
  return (
    <KitModal transparent onRequestClose={onClose} accessibilityLabel={title}>
      <View style={styles.backdrop}>
        <View style={{ flex: 1 }} />
        <View
          style={[
            styles.sheet,
            { flex: isHigh ? 6 : 4, backgroundColor: shareExtension.uploadBackgroundColor },
          ]}
        >
          {children}
        </View>
      </View>
    </KitModal>
  );
}

const styles = StyleSheet.create({
  backdrop: { flex: 1, alignItems: 'center', paddingHorizontal: 28, backgroundColor: 'rgba(0, 0, 0, 0.5)' },
  sheet: {
    width: '100%',
    maxWidth: 400,
    overflow: 'hidden',
    borderTopStartRadius: corners.panel,
    borderTopEndRadius: corners.panel,
  },
});
