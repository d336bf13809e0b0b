/*
 * Reads from the navigation which item to share, subscribes to the permissions for that kind, and
 * shows ShareNote for a note, or an invitation row and the list of people for the other kinds. All
 * three subscription hooks run on each render, and those that don't fit are skipped; shared then
 * picks the one that counts. Its data decides whether the user may invite, and its loss closes the
 * screen.
 */
import { useEffect, useRef, useState } from 'react';
import { ScrollView } from 'react-native';
import { createLogger } from '../../../core/logger';
import { useToastsHere } from '../../account/settings/useToastsHere';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { useLeaveWhen } from '../../base/back';
import {
  isGone,
  notebookPermissionsQuery,
  notePermissionQuery,
  ShareItemType,
  spacePermissionsQuery,
  useSubscription,
} from '../../data';
import { textsOf } from '../../i18n';
import {
  DoneButton,
  GrowingIcons,
  leaveToasts,
  ToastPresenter,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { checkConnection } from '../network';
import { getNoteAndAttachmentsSize } from './documents';
import { PersonAddIcon } from './icons';
import { ShareNote } from './ShareNote';
import { ShareRow } from './ShareRow';
import { WhoHasAccessList } from './WhoHasAccessList';

const logger = createLogger('sharing');
const text = textsOf('ShareScreen');
/**
 * The const assertion keeps the values as literal keys instead of plain strings.
 */
const titles = {
  [ShareItemType.Note]: 'shareNoteTitle',
  [ShareItemType.Notebook]: 'shareNotebookTitle',
  [ShareItemType.Space]: 'shareSpaceTitle',
} as const;

/**
 * Compared with the size after growth, so the note itself may have up to a third less: 13,000,000
 * becomes 19,500,000 and passes, 14,000,000 becomes 21,000,000 and doesn't.
 */
const LARGEST_MAIL = 20_000_000;
/** Files grow by half when they are put into a mail. */
function useIsTooLargeToMail(id: string, isNote: boolean): boolean {
  // Starts as false and stays so while the size is unknown, zero or couldn't be read. Mailing is
  // then offered rather than refused on a guess.
  const [isTooLarge, setIsTooLarge] = useState(false);
  useEffect(() => {
    if (!isNote || !id) return;
    getNoteAndAttachmentsSize(id).then(
      (size) => size && setIsTooLarge(size * 1.5 > LARGEST_MAIL),
      (error) => logger.warn('The size of the note is unknown', error),
    );
  }, [id, isNote]);
  return isTooLarge;
}

/** Where the user shares a note, a notebook or a space, and sees who has access. */
export const Share: Screen = () => {
  const navigation = useNavigation<'ShareStack'>();
  // An empty id stands for no item: the subscriptions are skipped, no size is asked for, and the
  // body stays empty.
  const id = navigation.getParam('id', '');
  const shareItemType = navigation.getParam('shareItemType', ShareItemType.Note);
  const onAfterSuccessfulShare = navigation.getParam('onAfterSuccessfulShare');
  const isNote = shareItemType === ShareItemType.Note;
  const isNotebook = shareItemType === ShareItemType.Notebook;
  const hasToasts = useToastsHere();
  const { bgPrimaryColor } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const isTooLargeToMail = useIsTooLargeToMail(id, isNote);
  const note = useSubscription(notePermissionQuery, { id }, { skip: !isNote || !id });
  const notebook = useSubscription(notebookPermissionsQuery, { id }, { skip: !isNotebook || !id });
  const isSpace = shareItemType === ShareItemType.Space;
  const space = useSubscription(spacePermissionsQuery, { id }, { skip: !isSpace || !id });
  const shared = isNote ? note : isNotebook ? notebook : space;
  const canShare = shared.data?.canShare ?? false;
  // Remembers that the item was seen at least once, so an item that is gone from the outset
  // doesn't close the screen. It is set during the render, which lets the check below see it at
  // once.
  const wasThere = useRef(false);
  if (shared.data) wasThere.current = true;
  // Who loses access sees on the screen below what has become of the thing.
  useLeaveWhen(wasThere.current && isGone(shared), () => navigation.pop());
  useBar({
    title: text(titles[shareItemType]),
    leading: 'none',
    buttons: (
      <DoneButton
        onPress={() => {
          leaveToasts(0);
          navigation.pop();
        }}
      />
    ),
  });
  // Without a connection checkConnection tells the user and returns false, and nothing is pushed.
  // The callback for a successful share travels on to the invitation screen.
  const invite = () =>
    checkConnection() && navigation.push('InviteSomeoneStack', { id, shareItemType, onAfterSuccessfulShare });

  // A note waits for its permissions before anything is drawn. For the other kinds the list
  // appears at once; canShare is false until the data comes, so the invitation row and the means
  // to change rights join later.
  return (
    <ToastPresenter enabled={hasToasts} isAtBottom>
      <ScrollView
        style={{ flex: 1, backgroundColor: bgPrimaryColor }}
        contentContainerStyle={{ flexGrow: 1, paddingBottom: bottom }}
      >
        <GrowingIcons>
          {!id ? null : isNote ? (
            note.data && (
              <ShareNote
                id={id}
                rights={note.data}
                isTooLargeToMail={isTooLargeToMail}
                onInvite={invite}
                onEmail={() =>
                  navigation.push('EmailANoteCopyStack', { id, label: navigation.getParam('label') })
                }
                onAfterSuccessfulShare={onAfterSuccessfulShare}
                navigation={navigation}
              />
            )
          ) : (
            <>
              {canShare && (
                <ShareRow
                  title={text('inviteOptionText')}
                  icon={PersonAddIcon}
                  iconLabel={text('inviteSomeoneAccessibilityLabel')}
                  isIconAlone
                  onPress={invite}
                />
              )}
              <WhoHasAccessList
                id={id}
                shareItemType={shareItemType}
                hasShareableLink={false}
                canManage={canShare}
                navigation={navigation}
              />
            </>
          )}
        </GrowingIcons>
      </ScrollView>
    </ToastPresenter>
  );
};
