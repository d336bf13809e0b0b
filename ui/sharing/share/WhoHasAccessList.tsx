/*
 * Lists who has access to an item and lets a user with the right to manage it change or remove
 * that access. The rows come from useAccess; pressing a right opens an action sheet, whose options
 * lead to changeRight, removeAccess or resendInvitation. Changes and removals first check the
 * connection and whether the item would lose its last manager. The rows themselves aren't edited
 * here: a removal in progress is kept in a set beside them, and a chosen right is told to the
 * listener shared with the sheet.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import {
  failureText,
  membershipDeleteMutation,
  membershipUpdatePrivilegeMutation,
  notebookInviteMutation,
  noteEmailInviteMutation,
  ShareItemType,
} from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  type ActionSheetSection,
  Disc,
  GlobeIcon,
  ListSectionHeader,
  type Navigation,
  SendIcon,
  SimpleToastContent,
  showAlert,
  showToast,
  space,
  useTheme,
} from '../../kit';
import { FailedList } from '../../notes/lists/RowsToCome';
import { UnsentChangesProvider } from '../../notes/UnsentFlag';
import { PersonRow } from '../contacts';
import { checkConnection, showError } from '../network';
import { type AccessRow, isLastManager } from './accessRows';
import type { Membership } from './documents';
import { RemoveIcon } from './icons';
import { ProfileListItem, RightButton } from './ProfileListItem';
import { PrivilegeSelectionListener, privilegeOptions, privilegeText } from './privileges';
import { useAccess } from './useAccess';

const logger = createLogger('sharing');
const text = textsOf('ShareScreen');

const tell = (message: string, isLasting = false) =>
  showToast({ data: <SimpleToastContent text={message} />, position: 'bottom', isLasting });

/**
 * The empty text for the user's own row makes ProfileListItem leave the button out. A row without
 * a membership is read as the owner's, and an invitation not yet accepted shows as pending
 * whatever right it carries.
 */
function rightText({ isMe, membership }: AccessRow): string {
  if (isMe) return '';
  // An owner may do everything.
  if (!membership) return text('privilegeCanEditAndInvite');
  return membership.hasAccepted ? privilegeText(membership.privilege) : text('invitationPending');
}

async function resendInvitation(
  id: string,
  shareItemType: ShareItemType,
  { recipient, privilege }: Membership,
) {
  // The membership must have a recipient with an address; the assertions don't check it. The sheet
  // offers sending again just where the row has an email.
  const emails = [recipient!.email!];
  try {
    // Everything but a note goes through the notebook's mutation. Spaces don't get this far,
    // because showOptions offers them no such option.
    if (shareItemType === ShareItemType.Note)
      await noteEmailInviteMutation.execute({ noteID: id, emails, privilege });
    else await notebookInviteMutation.execute({ notebook: id, emails, profileIDs: [], privilege });
    tell(text('invitationResentToast'));
  } catch (error) {
    logger.error('Failed to send the invitation again:', error);
    showError(failureText(error));
  }
}

interface Props {
  id: string;
  shareItemType?: ShareItemType;
  hasShareableLink: boolean;
  navigation: Pick<Navigation, 'navigate'>;
  /** Whether the user may change who has access. */
  canManage: boolean;
  disableShareableLink?: () => void;
}
/** Everybody who can see the thing, who is invited to it, and what they may do. */
export function WhoHasAccessList({
  id,
  shareItemType = ShareItemType.Note,
  hasShareableLink,
  navigation,
  canManage,
  disableShareableLink,
}: Props) {
  const { rows, memberships, needsManager, error } = useAccess(id, shareItemType);
  // Made once and kept across renders, so that an open sheet and changeRight talk to the same
  // listener.
  const [listener] = useState(() => new PrivilegeSelectionListener());
  // Ids of memberships being removed. Each update builds a new set from the latest one, so
  // removals can overlap: with A and B under way, the end of A leaves B.
  const [leaving, setLeaving] = useState<ReadonlySet<string>>(new Set());
  // The handlers in an open sheet come from an earlier render. Through this ref they still find
  // the newest memberships when they are pressed.
  const known = useRef(memberships);
  known.current = memberships;

  // True means that the step must not go on, and that the user has just been told why.
  const isNeeded = (membership: Membership) => {
    if (!needsManager || !isLastManager(membership, known.current)) return false;
    if (shareItemType === ShareItemType.Space)
      showAlert(text('lastManagerTitle'), text('lastManagerMessage'));
    else showError(translate(I18NTable.Notebooks, 'lastManagerLeaveNotebook'));
    return true;
  };
  const changeRight = async (membership: Membership, privilege: Membership['privilege']) => {
    const current = known.current.find((each) => each.id === membership.id);
    // The silent reasons to stop come first: the membership has disappeared or already has this
    // right. After them come the checks that show a message, so choosing the same right again says
    // nothing even when offline.
    if (!current || current.privilege === privilege || !checkConnection() || isNeeded(current)) return;
    // The new choice is shown before the service answers. If the call fails, the listener gets
    // back the right that was read before it.
    listener.updatePrivilegeSelection(privilege);
    try {
      await membershipUpdatePrivilegeMutation.execute({ membershipID: membership.id, privilege });
    } catch (failure) {
      logger.error('Failed to change the right:', failure);
      listener.updatePrivilegeSelection(current.privilege);
      showError(failureText(failure));
    }
  };
  const removeAccess = async (membership: Membership) => {
    if (!checkConnection() || isNeeded(membership)) return;
    setLeaving((all) => new Set(all).add(membership.id));
    try {
      await membershipDeleteMutation.execute({ membershipID: membership.id });
      tell(text('accessRemovedToast'));
    } catch (failure) {
      logger.error('Failed to remove access:', failure);
      tell(text('errorDeletingToast'), true);
    }
    // Reached after a failure too, since the catch doesn't throw again. The row then loses its
    // faded look and can be pressed again if it is still there.
    setLeaving((all) => new Set([...all].filter((each) => each !== membership.id)));
  };

  const openSheet = (title: string, data: ActionSheetSection['data']) =>
    navigation.navigate('ActionSheet', { sections: [{ key: 'main-options', title, data }] });
  const showOptions = ({ recipient }: AccessRow, membership: Membership) => {
    // Who has accepted gets the choice of rights. An open invitation can be sent again if there is
    // an address and the item isn't a space; otherwise removal is the single option.
    const first = membership.hasAccepted
      ? privilegeOptions(membership.privilege, listener, (right) => void changeRight(membership, right))
      : recipient.email && shareItemType !== ShareItemType.Space
        ? [
            {
              key: 'Resend',
              title: text('resendInvitation'),
              image: SendIcon,
              onDismissAfterPress: () =>
                void (checkConnection() && resendInvitation(id, shareItemType, membership)),
            },
          ]
        : [];
    // The divider flag goes to the last of the first options, which sets them apart from the
    // removal. With none of them there is no divider.
    openSheet(recipient.label || recipient.email || text('unknownUser'), [
      ...first.map((option, i) => ({ ...option, isDivider: i === first.length - 1 })),
      {
        key: 'Remove',
        title: text('removeAccess'),
        image: RemoveIcon,
        isDestructive: true,
        onDismissAfterPress: () => void removeAccess(membership),
      },
    ]);
  };
  // Stays undefined where the link can't be switched off here; the entry then tells the right
  // without being a button.
  const showLinkOptions =
    disableShareableLink &&
    (() =>
      openSheet(text('whoHasAccessAnyoneWithLink'), [
        {
          key: 'DisableLink',
          title: text('disableShareableLink'),
          image: RemoveIcon,
          isDestructive: true,
          onDismissAfterPress: disableShareableLink,
        },
      ]));

  // An error counts just while there are no rows. Once rows exist they stay on screen, and before
  // that nothing is drawn.
  if (!rows) return error ? <FailedList /> : null;
  return (
    <UnsentChangesProvider>
      <View style={styles.list}>
        <ListSectionHeader
          title={text(hasShareableLink ? 'whoHasAccessLabelWithShareLink' : 'whoHasAccessLabel', {
            N: rows.length,
          })}
        />
        {rows.map((row, i) => {
          const { recipient, membership, isMe, isInherited } = row;
          const isLeaving = !!membership && leaving.has(membership.id);
          // Owners without a membership, the user's own row, inherited access and a row being
          // removed can't be changed. As this constant includes the check of membership,
          // TypeScript knows it is present where canChange holds.
          const canChange = canManage && membership && !isMe && !isInherited && !isLeaving;
          return (
            <View key={recipient.id} style={isLeaving && styles.leaving}>
              <ProfileListItem
                hasDivider={hasShareableLink || i < rows.length - 1}
                recipient={{
                  ...recipient,
                  profileID: recipient.id,
                  profileIsMe: isMe,
                  rightButtonLabel: rightText(row),
                  onPressPrivilege: canChange ? () => showOptions(row, membership) : undefined,
                  membershipID: membership?.id,
                }}
              />
            </View>
          );
        })}
        {hasShareableLink && <LinkEntry onPressRightBtn={showLinkOptions} />}
      </View>
    </UnsentChangesProvider>
  );
}

/**
 * Closes the list, so it has no divider. It isn't among the rows, and the number in the heading
 * leaves it out.
 */
function LinkEntry({ onPressRightBtn }: { onPressRightBtn?: () => void }) {
  const { placeholder, iconTintColor } = useTheme();
  const name = text('whoHasAccessAnyoneWithLink');
  const globe = (
    <Disc size={32} style={{ backgroundColor: placeholder.backgroundColor }}>
      <GlobeIcon
        size={20}
        color={iconTintColor}
        accessibilityLabel={translate(I18NTable.Sidebar, 'profilePictureAccessibilityLabel')}
      />
    </Disc>
  );
  return (
    <PersonRow picture={globe} name={name} hasDivider={false}>
      <RightButton name={name} label={text('privilegeCanView')} onPress={onPressRightBtn} />
    </PersonRow>
  );
}

const styles = StyleSheet.create({
  list: { marginTop: space.xl },
  leaving: { opacity: 0.5 },
});
