/*
 * Gives the bar of a space two buttons, one that shares the space and one that opens a menu of
 * actions as an action sheet. What a user may do comes from one subscription to the space's
 * permissions, which both the buttons and the menu's entries read. The menu's entry for sharing
 * runs the same handler as the button, so both go through the same check.
 */
import {
  ShareItemType,
  spaceLabelQuery,
  spacePermissionsQuery,
  useSubscription,
  useTransitionSafeNavigate,
  useTransitionSafePush,
  useUserPreferences,
} from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  type ActionSheetOption,
  EditIcon,
  HeaderImageButton,
  HideIcon,
  NotebookIcon,
  OverflowButton,
  ShareIcon,
  useKeptPress,
} from '../../../kit';
import { drawnRow } from '../../../notes/options/drawnRow';
import { ToggleShortcutActionSheetRow } from '../../../notes/options/ToggleShortcutActionSheetRow';
import { sortRow } from '../sortRow';
import { LeaveSpaceActionSheetRow } from './LeaveSpaceActionSheetRow';

const text = textsOf('Actions');

export function SpaceNavigationButtons({ id, onLeave }: { id: string; onLeave(): void }) {
  const push = useTransitionSafePush();
  const navigate = useTransitionSafeNavigate();
  const preferences = useUserPreferences();
  const { data: label } = useSubscription(spaceLabelQuery, { id });
  const { data: rights, loading } = useSubscription(spacePermissionsQuery, { id });
  // Rights that are not known yet count as refused: without an answer both flags are false.
  const canShare = rights?.canShare === true;
  const canCreateFolder = rights?.canCreateFolder === true;

  // The right is tested here as well because the button is disabled only once loading has ended
  // without it. A press can therefore come before the answer, and the answer may be no.
  const [share] = useKeptPress(!loading, () => {
    if (canShare) push('ShareStack', { isBackButtonVisible: true, id, shareItemType: ShareItemType.Space });
  });
  // The menu stays as it opens.
  const [showOptions] = useKeptPress(!loading, () => {
    const data: ActionSheetOption[] = [
      {
        key: 'shareSpace',
        title: text('shareSpaceActionTitle'),
        image: ShareIcon,
        isDisabled: !canShare,
        isDivider: true,
        onDismissAfterPress: share,
      },
      {
        key: 'createNotebook',
        title: text('newNotebookActionTitle'),
        image: NotebookIcon,
        isDisabled: !canCreateFolder,
        onDismissAfterPress: () => push('NotebookEditingStack', { containerID: id }),
      },
      drawnRow('toggleShortcutOption', ToggleShortcutActionSheetRow, {
        shortcutLabelQuery: spaceLabelQuery,
        node: { id },
      }),
      { ...sortRow('space', preferences), isDivider: true },
      {
        key: 'manageSpace',
        title: text('manageSpaceActionTitle'),
        image: EditIcon,
        isDisabled: !canCreateFolder,
        // The label is undefined until its subscription answers, hence the empty string. The entry
        // itself depends on canCreateFolder, but isManager on canShare: someone with the first
        // right alone reaches the form with isManager false.
        onDismissAfterPress: () => push('SpaceEditingStack', { id, label: label ?? '', isManager: canShare }),
      },
      drawnRow('leaveSpace', LeaveSpaceActionSheetRow, {
        id,
        title: text('leaveSpaceActionTitle'),
        image: HideIcon,
        onLeaveScreen: onLeave,
      }),
    ];
    navigate({
      routeName: 'ActionSheet',
      params: { sections: [{ key: 'main-options', title: null, data }] },
    });
  });
  return (
    <>
      <HeaderImageButton
        image={ShareIcon}
        accessibilityLabel={translate(I18NTable.Spaces, 'shareSpaceAccessibilityLabel')}
        disabled={!loading && !canShare}
        onPress={share}
      />
      <OverflowButton
        accessibilityLabel={translate(I18NTable.MainNavigation, 'spaceOptionsAccessibilityLabel')}
        onPress={showOptions}
      />
    </>
  );
}
