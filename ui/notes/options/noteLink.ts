/*
 * Makes a note reachable from outside the app, by a link on the pasteboard or a widget on the home
 * screen. copyInternalLink collects host, shard, listed name and user number, and internalLinkTo
 * builds the link from them without a query. Both actions that touch the device log a failure and
 * resolve all the same, so their callers don't hear of it.
 */
import { createLogger } from '../../../core/logger';
import { escapeAttribute, escapeText } from '../../../qdml';
import { getCurrentUserQuery, gql } from '../../data';
import { listedNameQuery } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import { host, showToast } from '../../kit';

const logger = createLogger('ui');
const text = textsOf('NoteEditor');

const internalLinkQuery = gql(`query InternalLink($id: String!) {
  authRemoteHost { remoteHost }
  ceDataForTemplates: CEDataForTemplates(noteID: $id) { shard }
}`);
const thumbnailQuery = gql('query NoteThumbnail($id: String!) { note: Note(id: $id) { thumbnailUrl } }');

/** The current user's number, without the type that may stand before it. */
async function currentUserNumber(): Promise<string> {
  // A missing user becomes an empty text. Without a colon lastIndexOf gives -1, so the slice
  // starts at 0 and keeps everything; “User:7” has its colon at 4 and leaves “7”.
  const userID = String((await getCurrentUserQuery.execute()) ?? '');
  return userID.slice(userID.lastIndexOf(':') + 1);
}
const serviceHostForAuthRemoteHost = (remoteHost: string) => remoteHost.replace(/^https?:\/\//, '');

interface LinkedNote {
  noteID: string;
  label: string;
  remoteHost: string;
  shard: string;
  userNumber: string;
}
/** The address that opens the note wherever its owner is signed in, as a text and as a named link. */
export function internalLinkTo({ noteID, label, remoteHost, shard, userNumber }: LinkedNote) {
  const plain = `https://${serviceHostForAuthRemoteHost(remoteHost)}/shard/${shard}/nl/${userNumber}/${noteID}/`;
  // The label is escaped, so markup in a title stays text within the link.
  return { plain, html: `<a href="${escapeAttribute(plain)}">${escapeText(label)}</a>` };
}

export async function copyInternalLink(noteID: string): Promise<void> {
  try {
    const { authRemoteHost, ceDataForTemplates } = await internalLinkQuery.execute({ id: noteID });
    const link = internalLinkTo({
      noteID,
      label: await listedNameQuery.execute({ id: noteID }),
      remoteHost: authRemoteHost.remoteHost,
      shard: ceDataForTemplates.shard,
      userNumber: await currentUserNumber(),
    });
    await host().editorHelper.copyToPasteboard(link);
    showToast({ data: text('noteEditorCopyInternalSuccessfullyCopied'), position: 'bottom' });
  } catch (error) {
    logger.error('Failed to copy the link of a note:', `[${noteID}]`, error);
  }
}

/** A widget that opens the note. */
export async function addToHomeScreen(noteID: string, title = ''): Promise<void> {
  try {
    const thumbnailUrl = await thumbnailQuery.execute({ id: noteID });
    // Where there is no widgetHelper nothing happens, and the user number isn't even asked for, as
    // the optional call skips its arguments.
    await host().widgetHelper?.createNoteWidget(await currentUserNumber(), noteID, title, thumbnailUrl ?? '');
  } catch (error) {
    logger.error('Failed to make a widget for a note:', `[${noteID}]`, error);
  }
}
