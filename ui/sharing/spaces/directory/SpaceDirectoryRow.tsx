/*
 * Draws one entry of the directory with its name, date and manager, and beside them either a
 * status or a button to join or ask for access. Pressing the texts opens the space for a member
 * and toggles the description for others. Whether the row is open and how high it is belongs to
 * the parent, so the row only reports presses and its measured height. After a successful action
 * it waits for onChanged, which brings the entry back with its new status.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { useShowSpace } from '../../../app/shell/accessors';
import {
  type Answered,
  failureText,
  forceDownSyncMutation,
  joinSpaceMutation,
  requestAccessSpaceMutation,
  shortDate,
  type WorkspacesDirectoryQuery,
} from '../../../data';
import { textsOf } from '../../../i18n';
import {
  CtaButtonSecondary,
  HalcyonText,
  showAlert,
  space,
  useFontScale,
  useTheme,
  useWork,
} from '../../../kit';

const logger = createLogger('ui');
const text = textsOf('SpaceDirectory');
const rowHeight = 60;
const actionHeight = 30;
/** With large letters what one can do stands below the name. */
const useIsTall = () => useFontScale() > 1.4;
/**
 * The height of a closed row. At a font scale of 1.2 it is 1.2 × 60 = 72; at 1.5 the button moves
 * below the name and it is 1.5 × (60 + 30) = 135. A scale below 1 counts as 1, so small letters
 * still give 60. The row uses the same useIsTall, which keeps its layout and this height in step.
 */
export function useDirectoryRowHeight(): number {
  const scale = Math.max(1, useFontScale());
  return scale * (rowHeight + (useIsTall() ? actionHeight : 0));
}

type Entry = Answered<typeof WorkspacesDirectoryQuery>[number];

interface Props {
  entry: Entry;
  /** The directory is no longer as it was. */
  onChanged(): Promise<void>;
  isOpen: boolean;
  /** Opens the description, or closes it. */
  onToggle(): void;
  /** Of the row with its description. */
  onHeight(height: number): void;
}
export function SpaceDirectoryRow({ entry, onChanged, isOpen, onToggle, onHeight }: Props) {
  const { id, label, description, created, manager, accessStatus } = entry;
  const { list, primaryColor } = useTheme();
  const isTall = useIsTall();
  const canJoin = accessStatus === 'OPEN';
  const isMember = accessStatus === 'MEMBER';
  const showSpace = useShowSpace();
  // isBusy covers the mutation, the synchronization and the reload together, so the button stays
  // disabled until the row can show the new status.
  const [act, isBusy] = useWork(async () => {
    try {
      await (canJoin ? joinSpaceMutation : requestAccessSpaceMutation).execute({ workspace: id });
      // Its notes come with the next synchronization.
      if (canJoin) await forceDownSyncMutation.execute().catch(() => {});
      // Has to follow the synchronization, because the directory lets the device's memberships
      // overrule the service: a space just joined would go back to OPEN while the device doesn't
      // know it. A failed synchronization is swallowed above, as the joining itself has succeeded
      // and should raise no alert.
      await onChanged();
    } catch (error) {
      logger.error('Could not join a space:', id, error);
      showAlert(label, failureText(error));
    }
  });
  const CREATE_DATE = shortDate(created);
  const subtitle = { color: list.subtitleColor };
  const history = manager?.label
    ? text('spaceDirectoryCreatedAndManagerInfo', { CREATE_DATE, MANAGER: manager.label })
    : text('spaceDirectoryCreated', { CREATE_DATE });
  // Someone who isn't a member and finds no description has nothing to open, so the texts can't be
  // pressed then. The height is reported only while the row is open, and it is that of the texts
  // alone. In the tall layout the button stands below them, so 2 × 30 is added: texts of 120 are
  // reported as 180.
  return (
    <View style={[styles.row, { borderBottomColor: list.dividerColor }, isTall && styles.tall]}>
      <Pressable
        role={isMember || description ? 'button' : undefined}
        disabled={!isMember && !description}
        aria-expanded={!isMember && description ? isOpen : undefined}
        onPress={isMember ? () => showSpace(id) : onToggle}
        onLayout={({ nativeEvent }) =>
          isOpen && onHeight(nativeEvent.layout.height + (isTall ? actionHeight * 2 : 0))
        }
        style={isTall ? styles.above : styles.texts}
      >
        <HalcyonText look="name" numberOfLines={1} style={{ color: list.titleColor }}>
          {label}
        </HalcyonText>
        <View style={styles.history}>
          <HalcyonText look="detail" numberOfLines={1} style={[subtitle, { flexShrink: 1 }]}>
            {history}
          </HalcyonText>
          {description && !isMember && !isOpen ? (
            <HalcyonText look="detail" style={{ color: primaryColor }}>
              {text('spaceDirectoryShowMoreOption')}
            </HalcyonText>
          ) : null}
        </View>
        {isOpen && (
          <HalcyonText look="detail" style={{ color: list.titleColor }}>
            {description}
          </HalcyonText>
        )}
      </Pressable>
      {isMember || accessStatus === 'PENDING' ? (
        <HalcyonText look="detail" style={subtitle}>
          {text(isMember ? 'spaceDirectoryAlreadyMember' : 'spaceDirectoryPendingAccess')}
        </HalcyonText>
      ) : (
        <CtaButtonSecondary
          text={text(canJoin ? 'spaceDirectoryJoinAccess' : 'spaceDirectoryRequestAccess')}
          disabled={isBusy}
          onPress={act}
        />
      )}
    </View>
  );
}

/**
 * In a tall row the children are as wide as their content, so `above` limits the texts to the
 * row's width and a long name is still cut off at one line.
 */
const styles = StyleSheet.create({
  row: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    marginStart: space.lg,
    paddingEnd: space.lg,
    borderBottomWidth: 1,
  },
  tall: { flexDirection: 'column', alignItems: 'flex-start', justifyContent: 'center', gap: space.xs },
  above: { maxWidth: '100%' },
  texts: { flex: 1, paddingVertical: space.sm },
  history: { flexDirection: 'row', gap: space.sm },
});
