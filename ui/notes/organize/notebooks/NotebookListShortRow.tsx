import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { textsOf } from '../../../i18n';
import {
  DoneIcon,
  HalcyonText,
  NotebookIcon,
  PeopleIcon,
  PlaceRow,
  ProgressBar,
  SpaceIcon,
  SyncStateContext,
  space,
  useIconScale,
  useTheme,
} from '../../../kit';

const text = textsOf('Notebooks');
const indent = 30;

interface Props {
  label: string;
  notesCount?: number;
  /** How many people have it, the owner among them. With 0 or 1 it isn't shared. */
  shareCount: number;
  /** In percent; negative for a notebook without notes, absent for one that isn't kept on the device. */
  downloadProgress?: number;
  /** The name of the space that it is in. */
  workspace?: string | null;
  nestingLevel?: number;
  isPartialNotebook?: boolean;
  /** No line follows. */
  isLast?: boolean;
  onPress(): void;
}
export function NotebookListShortRow({
  label,
  notesCount,
  shareCount,
  downloadProgress,
  workspace,
  nestingLevel = 0,
  isPartialNotebook = false,
  isLast = false,
  onPress,
}: Props) {
  const { primaryColor, list, notebookList } = useTheme();
  const iconSize = 24 * useIconScale();
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  const isShared = isPartialNotebook || shareCount > 1;
  const count = isPartialNotebook || shouldShowLimitedSyncUI ? undefined : notesCount;
  const described = [
    label,
    count !== undefined && text('notesCountAccessibilityLabel', { N: count }),
    workspace && text('notebookSpaceAccessibilityLabel', { space: workspace }),
  ];
  return (
    <View style={{ flex: 1 }}>
      <PlaceRow
        Icon={NotebookIcon}
        label={label}
        accessibilityLabel={described.filter(Boolean).join(', ')}
        count={count}
        indent={indent * nestingLevel}
        divider={isLast ? 'none' : 'label'}
        detail={
          workspace ? (
            <View style={styles.space}>
              <SpaceIcon size={14} />
              <HalcyonText numberOfLines={1} look="small" style={{ flex: 1, color: list.subtitleColor }}>
                {workspace}
              </HalcyonText>
            </View>
          ) : null
        }
        onPress={onPress}
      >
        {isShared && <PeopleIcon size={14} color={notebookList.sharedIconColor} />}
        {downloadProgress === 100 && <DoneIcon size={16} color={primaryColor} />}
      </PlaceRow>
      <ProgressBar
        progress={downloadProgress}
        width="90%"
        hideOnComplete
        // Below the name, which begins behind the icon.
        style={[styles.progress, { start: 2 * space.lg + iconSize + indent * nestingLevel }]}
      />
    </View>
  );
}

/** Keeps the place of a row that isn't known yet. */
export const NotebookListEmptyRow = () => <View style={{ height: 70 }} />;

const styles = StyleSheet.create({
  space: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  progress: { position: 'absolute', end: 0, bottom: 0 },
});
