/*
 * Puts its children into a panel at the bottom of a transparent modal, above a dimmed backdrop. It
 * keeps no state: closing is left to `onClose`, which the modal calls on a request to close.
 */
import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { corners, KitModal, useTheme } from '../../kit';

const SIDE = 28;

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
  // Read by a hook, so the panel follows a rotation. A window 360 wide gives 360 - 56 = 304; from
  // 456 on, the panel stays at 400.
  const { width } = useWindowDimensions();
  // The empty view above has a flex of 1, so the panel takes 4/5 of the height, or 6/7 if
  // `isHigh`.
  return (
    <KitModal transparent onRequestClose={onClose} accessibilityLabel={title}>
      <View style={styles.backdrop}>
        <View style={{ flex: 1 }} />
        <View
          style={[
            styles.sheet,
            {
              width: Math.min(400, width - 2 * SIDE),
              flex: isHigh ? 6 : 4,
              backgroundColor: shareExtension.uploadBackgroundColor,
            },
          ]}
        >
          {children}
        </View>
      </View>
    </KitModal>
  );
}

const styles = StyleSheet.create({
  backdrop: { flex: 1, alignItems: 'center', backgroundColor: 'rgba(0, 0, 0, 0.5)' },
  sheet: {
    overflow: 'hidden',
    borderTopStartRadius: corners.panel,
    borderTopEndRadius: corners.panel,
  },
});
