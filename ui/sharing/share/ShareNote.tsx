/*
 * Puts together the ways to share one note and shows those that its rights allow. The state from
 * usePublicLink is shared by the link section, the row for the share sheet, the list of people and
 * the dark layer shown while a link is made, so all of them follow the same link. Inviting and
 * mailing are left to the caller's callbacks.
 */
import { StyleSheet, View } from 'react-native';
import { type NotePermissions, recordClientEvent, useIsLate, useSubscription } from '../../data';
import { textsOf } from '../../i18n';
import {
  corners,
  fonts,
  HalcyonText,
  host,
  MailIcon,
  type Navigation,
  OverlayView,
  ShareIcon,
  showToast,
  space,
  useTheme,
  VariableLengthToastContent,
} from '../../kit';
import { checkConnection } from '../network';
import { noteShareAttributesQuery } from './documents';
import { PersonAddIcon } from './icons';
import { LinkSection } from './LinkSection';
import { ShareRow } from './ShareRow';
import { copyLink, showShareSheet, usePublicLink } from './usePublicLink';
import { WhoHasAccessList } from './WhoHasAccessList';

const text = textsOf('ShareScreen');

interface Props {
  id: string;
  rights: NotePermissions;
  isTooLargeToMail: boolean;
  onInvite(): void;
  onEmail(): void;
  onAfterSuccessfulShare?: () => void;
  navigation: Pick<Navigation, 'navigate'>;
}
/** All ways to share a note that its rights leave. */
export function ShareNote({
  id,
  rights,
  isTooLargeToMail,
  onInvite,
  onEmail,
  onAfterSuccessfulShare,
  navigation,
}: Props) {
  const link = usePublicLink(id, true);
  // Until the attributes are there, the notice about the business stays away.
  const { data: attributes } = useSubscription(noteShareAttributesQuery, { id });
  const hasLink = link.publicUri !== '';
  // Somebody who may not share publicly still sees a link that exists already, with its switch
  // disabled. If publicUri is empty as well, both the section and the share sheet's row are left
  // out.
  const canLink = rights.canSharePublicly || hasLink;
  // Stands after the hooks, which have to run on each render. It takes away everything here,
  // including the invitation row and the list of people.
  if (link.hasFailed) return null;

  // The order counts: without a connection nothing is recorded, but a press on the dimmed row is,
  // before the toast explains why the note can't be mailed.
  const emailCopy = () => {
    if (!checkConnection()) return;
    recordClientEvent({ category: 'note', action: 'email-copy-click', label: 'note>share-sheet' });
    if (!isTooLargeToMail) return onEmail();
    const tooLarge = text('emailACopyDisabledText', { NOTE_LIMIT: 14, NOTE_LIMIT_UNIT: 0 });
    showToast({ data: <VariableLengthToastContent toastTextWithPlaceholders={tooLarge} />, position: 'top' });
  };
  // The dark layer fills the whole parent and comes last, so that it is drawn over its siblings.
  // The list gets disableShareableLink just where the user may share publicly; otherwise its entry
  // for the link can't be pressed.
  return (
    <>
      {canLink && (
        <LinkSection
          {...link}
          isDisabled={!rights.canSharePublicly}
          onCopy={() => void copyLink(link.publicUri)}
        />
      )}
      {canLink && host().shareSheet.isAvailable && (
        <ShareRow
          title={text('sendOptionText')}
          icon={ShareIcon}
          iconLabel={text('shareIconAccessibilityLabel')}
          hasDivider
          onPress={() =>
            link.withLink(async (uri) => {
              // The sheet is started first and awaited last. That way the callback runs without
              // waiting for what the user does in the sheet, while the function given to withLink
              // doesn't finish before the sheet does.
              const shown = showShareSheet(uri);
              onAfterSuccessfulShare?.();
              await shown;
            })
          }
        />
      )}
      {rights.canShare && (
        <ShareRow
          title={text('inviteOptionText')}
          icon={PersonAddIcon}
          iconLabel={text('inviteSomeoneAccessibilityLabel')}
          hasDivider={rights.canEmail}
          onPress={onInvite}
        />
      )}
      {rights.canEmail && (
        <ShareRow
          title={text('emailACopyOptionText')}
          icon={MailIcon}
          iconLabel={text('emailACopyAccessibilityLabel')}
          isDimmed={isTooLargeToMail}
          onPress={emailCopy}
        />
      )}
      <WhoHasAccessList
        id={id}
        hasShareableLink={hasLink}
        canManage={rights.canShare}
        disableShareableLink={rights.canSharePublicly ? () => link.toggle(false) : undefined}
        navigation={navigation}
      />
      {attributes?.Attributes.Share?.sharedWithBusiness && <BusinessNotice />}
      {link.isOn && link.isLoading && <Making />}
    </>
  );
}

/** Dims the screen while the link is being made, but only if that takes long: before, nobody would know why. */
const Making = () =>
  useIsLate() && (
    <View style={StyleSheet.absoluteFill}>
      <OverlayView type="dark" style={{ flex: 1, opacity: OverlayView.defaultOpacity * 0.6 }} />
    </View>
  );

function BusinessNotice() {
  const { warningColor, list, placeholder } = useTheme();
  return (
    <View style={[styles.notice, { backgroundColor: placeholder.backgroundColor }]}>
      <HalcyonText look="detail" style={[fonts.main.semiBold, { color: warningColor }]}>
        {text('noteShareWithBusiness')}
      </HalcyonText>
      <HalcyonText look="detail" style={{ color: list.subtitleColor }}>
        {text('noteShareWithBusinessDesc')}
      </HalcyonText>
    </View>
  );
}

const styles = StyleSheet.create({
  notice: {
    marginTop: space.xl,
    marginHorizontal: space.lg,
    paddingVertical: space.md,
    paddingHorizontal: space.lg,
    gap: space.xs,
    borderRadius: corners.panel,
  },
});
