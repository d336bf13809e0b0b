/*
 * Looks up an icon, a colour and a test id for a sync status and draws them as a flag in the top
 * end corner of its parent, or draws nothing when there is no status.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useIconScale } from '../environment';
import { OfflineIcon, SyncIcon, WarningIcon } from '../icons';
import { testID, testIDs } from '../testing';
import { Colors } from '../theme';

export const SyncStatus = { Offline: 0, Error: 1, Syncing: 2 } as const;
export type SyncStatus = (typeof SyncStatus)[keyof typeof SyncStatus];

/**
 * Keyed by the status values, so a new status needs an entry here, or the lookup in the component
 * finds nothing to take apart.
 */
const flags = {
  [SyncStatus.Offline]: { Icon: OfflineIcon, color: Colors.Gray45, id: testIDs.noteListSyncFlagOffline },
  [SyncStatus.Error]: { Icon: WarningIcon, color: Colors.TomatoDark, id: testIDs.noteListSyncFlagError },
  [SyncStatus.Syncing]: { Icon: SyncIcon, color: Colors.QuilldexGreen, id: testIDs.noteListSyncFlagSyncing },
};

/** A small flag in the corner of something that hasn't reached the service yet. */
export function SyncStatusIndicator({
  status,
  style,
}: {
  status?: SyncStatus | null;
  style?: StyleProp<ViewStyle>;
}) {
  const scale = useIconScale();
  // `Offline` is 0, so this compares with null; a plain falsy check would hide the offline flag.
  // The hook stays above this return because hooks must run on every render.
  if (status == null) return null;
  const { Icon, color, id } = flags[status];
  return (
    <View
      style={[styles.flag, { width: 20 * scale, height: 18 * scale, backgroundColor: color }, style]}
      {...testID(id)}
    >
      <Icon size={11} color={Colors.White} />
    </View>
  );
}

const styles = StyleSheet.create({
  flag: {
    position: 'absolute',
    top: 0,
    end: 0,
    zIndex: 5,
    borderBottomStartRadius: 8,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
