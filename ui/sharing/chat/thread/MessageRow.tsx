/*
 * Draws one message of a chat: the sender's picture and name, and a bubble with either the decoded
 * text or a button for the attached note or notebook, above the date. The text comes with the
 * message, but what is attached doesn't: MessageAttachment looks up its ID and then its label once
 * it is mounted, and draws nothing until both are known. Pressing it opens the note, or the list
 * of the notebook's notes.
 */
import { memo, useEffect, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { useShowNoteEditor, useShowNoteList } from '../../../app/shell/accessors';
import { formatDateFull, NoteListQuery } from '../../../data';
import { textsOf } from '../../../i18n';
import {
  barFontScale,
  corners,
  GrowingIcons,
  HalcyonText,
  NotebookIcon,
  NoteIcon,
  onlyHeard,
  ProfileImage,
  space,
  useIconScale,
  useTheme,
  useTraitCollection,
} from '../../../kit';
import {
  invitationQuery,
  messageAttachmentsQuery,
  noteAttachmentQuery,
  notebookAttachmentQuery,
} from '../documents';
import { decodeXML } from '../text';
import { isOnlyNotFoundErrors, type ShownMessage, senderName } from '../threads';

const logger = createLogger('ui');
const text = textsOf('WorkChat');
/**
 * Sets the circle and also the room kept for it in rows without one, so that the bubbles of one
 * person stay in line.
 */
const PICTURE = 36;

interface Attachment {
  id: string;
  label: string;
  isNote: boolean;
}
/**
 * Asks for the note or notebook, then for an invitation to it, and gives an empty label if neither
 * is found. For a note 'n1' the second ID is 'Invitation:n1'. Any other failure goes to the
 * caller, so that a broken lookup isn't taken for something that has gone.
 */
async function labelOf(id: string, isNote: boolean): Promise<string> {
  try {
    return (await (isNote ? noteAttachmentQuery : notebookAttachmentQuery).execute({ id })).label;
  } catch (error) {
    if (!isOnlyNotFoundErrors(error)) throw error;
  }
  // Until it is accepted, there is only the invitation.
  try {
    return (await invitationQuery.execute({ id: `Invitation:${id}` })).label;
  } catch (error) {
    if (!isOnlyNotFoundErrors(error)) throw error;
    return '';
  }
}
async function attachmentOf(messageID: string): Promise<Attachment | null> {
  const { notes, notebooks } = await messageAttachmentsQuery.execute({ messageID });
  // Notes win over notebooks, and the first one counts: notes [] with notebooks [{ id: 'b1' }]
  // gives b1 with isNote false. With neither, id is undefined and the result is null.
  const isNote = !!notes?.length;
  const id = (isNote ? notes : notebooks)?.[0]?.id;
  return id ? { id, isNote, label: await labelOf(id, isNote) } : null;
}

function MessageAttachment({ messageID, isOwn }: { messageID: string; isOwn: boolean }) {
  const { workChat } = useTheme();
  const showNoteEditor = useShowNoteEditor();
  const showNoteList = useShowNoteList();
  const [attachment, setAttachment] = useState<Attachment | null>(null);
  useEffect(() => {
    // An answer that comes after the row has gone, or for an earlier messageID, must not get into
    // the state. A failure is logged either way and leaves the attachment as it was.
    let isWanted = true;
    attachmentOf(messageID).then(
      (found) => isWanted && setAttachment(found),
      (error) => logger.error('can not resolve attachement label', error),
    );
    return () => {
      isWanted = false;
    };
  }, [messageID]);
  if (!attachment) return null;
  const { id, label, isNote } = attachment;
  const Icon = isNote ? NoteIcon : NotebookIcon;
  return (
    <Pressable
      role="button"
      onPress={() =>
        isNote ? void showNoteEditor(id) : showNoteList(NoteListQuery.notesInNotebookQuery(id))
      }
      style={[
        styles.attachment,
        { backgroundColor: isOwn ? workChat.ownAttachmentColor : workChat.otherAttachmentColor },
      ]}
    >
      <GrowingIcons>
        <Icon size={20} />
      </GrowingIcons>
      <HalcyonText look="body" numberOfLines={1} style={{ flexShrink: 1, color: workChat.messageColor }}>
        {label}
      </HalcyonText>
    </Pressable>
  );
}

/** Keeps its room where there is none: the messages of one person stand below each other. */
const SenderPicture = ({ photoUrl }: { photoUrl: string | null | undefined }) => (
  <View aria-hidden style={{ width: PICTURE * useIconScale() }}>
    {photoUrl !== undefined && <ProfileImage source={photoUrl} circleSize={PICTURE} style={{}} />}
  </View>
);

/**
 * memo compares the props one by one, and groupMessagesBySender builds new objects on each run, so
 * a whole message as one prop would differ every time. `sender` is still an object: the row is
 * drawn again when the participants are new ones.
 */
interface Props extends ShownMessage {
  isOwn: boolean;
  /** Who writes is plain to see where there are only two. Then the name is only there to be heard. */
  hasName: boolean;
  /** Of the bubble. */
  maxWidth: number;
}
/** Takes the message in single values, so that it isn't drawn again when another one comes. */
export const MessageRow = memo(function MessageRow({ isOwn, hasName, maxWidth, ...message }: Props) {
  const { workChat } = useTheme();
  const { sender } = message;
  // On a phone the words need the room more than the faces do.
  const most = useTraitCollection().isHorizontalSizeCompact ? barFontScale : undefined;
  // Where hasPicture is false, undefined leaves the picture's room empty; null stands for a sender
  // without a photo and still draws a ProfileImage. A message with a localChangeTimestamp shows
  // the pending text in place of its date.
  return (
    <View role="listitem" style={[styles.row, isOwn && { justifyContent: 'flex-end' }]}>
      {!isOwn && (
        <GrowingIcons most={most}>
          <SenderPicture photoUrl={message.hasPicture ? (sender?.photoUrl ?? null) : undefined} />
        </GrowingIcons>
      )}
      <View style={[styles.message, { maxWidth }, isOwn && { alignItems: 'flex-end' }]}>
        <HalcyonText
          look="small"
          numberOfLines={1}
          style={hasName ? [styles.name, { color: workChat.messageDateColor }] : onlyHeard}
        >
          {senderName(sender)}
        </HalcyonText>
        <View
          style={[
            styles.bubble,
            {
              backgroundColor: isOwn
                ? workChat.ownMessageBackgroundColor
                : workChat.otherMessageBackgroundColor,
            },
          ]}
        >
          {message.hasAttachments ? (
            <MessageAttachment messageID={message.id} isOwn={isOwn} />
          ) : (
            <HalcyonText look="body" selectable style={{ color: workChat.messageColor }}>
              {decodeXML(message.label)}
            </HalcyonText>
          )}
          <HalcyonText look="small" style={{ color: workChat.messageDateColor }}>
            {message.localChangeTimestamp ? text('pendingStatus') : formatDateFull(message.created)}
          </HalcyonText>
        </View>
      </View>
    </View>
  );
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: space.sm, marginTop: space.sm },
  message: { alignItems: 'flex-start' },
  name: { marginHorizontal: space.md, marginBottom: space.xs },
  bubble: {
    maxWidth: '100%',
    gap: space.xs,
    paddingHorizontal: space.md,
    paddingVertical: space.sm,
    borderRadius: corners.panel,
  },
  attachment: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    padding: space.sm,
    borderRadius: corners.button,
  },
});
