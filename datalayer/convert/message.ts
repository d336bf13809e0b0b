/*
 * Turns messages of the service into nodes of the graph, and sends new ones. A message that comes
 * in gets edges to its thread and to the notes and notebooks attached to it. Text that goes out is
 * wrapped and measured in one function, whether it goes into an existing thread or tells people
 * about something shared with them. What was sent into a thread is stored from the service's
 * answer, and then the thread's markers move on to it.
 */
import { InvalidOperationError } from '../../core/errors';
import { type Trace, traceAsync } from '../../core/trace';
import {
  type TContact,
  type TMessage,
  type TMessageAttachment,
  TMessageAttachmentType,
} from '../../protocol/service';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { NodeRecord } from '../contracts/graph';
import { MESSAGE_WRAPPER, WORKCHAT_MESSAGE_BODY_LEN_MAX } from '../model/types/people';
import { connectAsUser } from './contexts';
import { convertProfileGuidFromService } from './profileIds';
import { edge, isRefusal, nodeFromService, port } from './shared';
import type { ConverterParams, NodeConverter } from './types';

const PREFIX = 'Message:';
/** Midnight in the device's time zone. */
export const ATTACHMENT_IN_WORKCHAT_AVAILABILITY_DATE_TO = new Date(2020, 3, 21).getTime();

/** Later messages with attachments are shown elsewhere. */
export const supportedForWorkChat = (hasAttachments: boolean, sentAt?: number | null): boolean =>
  !hasAttachments || (Boolean(sentAt) && sentAt! <= ATTACHMENT_IN_WORKCHAT_AVAILABILITY_DATE_TO);

/** `text` must be escaped already. */
export function validateAndCreateMessageBody(text: string): string {
  // The limit counts the wrapper's characters too, so the longest text that passes is shorter than
  // the limit by the length of the wrapper.
  const body = MESSAGE_WRAPPER.join(text);
  if (body.length > WORKCHAT_MESSAGE_BODY_LEN_MAX)
    throw new InvalidOperationError('Validation Failed: message too long');
  return body;
}

/**
 * What a caller supplies. `share` runs once for each call of `shareWithMessage`, `isFor` is asked
 * only after a refusal with one thread for each recipient, and `unshare` never gets an empty list.
 */
interface Sharing<Share> {
  message: string | null | undefined;
  attachment: TMessageAttachment;
  recipients: readonly TContact[];
  isOneThreadEach: boolean;
  share(): Promise<readonly Share[]>;
  isFor(share: Share, recipient: TContact): boolean;
  unshare(shares: readonly Share[]): Promise<unknown>;
}
/**
 * Shares something and sends a message about it. If the message is refused, the new shares are ended again, so that nobody
 * gets a share without its message. After any other failure, the whole command is tried again; the service shares only once.
 */
export async function shareWithMessage<
  Share extends { serviceCreated?: number | null; serviceUpdated?: number | null },
>(trc: Trace, params: ConverterParams, sharing: Sharing<Share>): Promise<readonly Share[]> {
  const { attachment, recipients, isOneThreadEach } = sharing;
  const { messageStore, token } = connectAsUser(params);
  // Built before anything is shared, so that a text that is too long throws while there is nothing
  // to undo.
  const message = {
    body: validateAndCreateMessageBody(sharing.message ?? ''),
    attachments: [attachment],
  };
  // Three recipients get three threads of one participant each, or a single group thread. A single
  // recipient never makes a group.
  const threads = isOneThreadEach
    ? recipients.map((recipient) => ({ participants: [recipient], message, groupThread: false }))
    : [{ participants: [...recipients], message, groupThread: recipients.length >= 2 }];

  const shares = await sharing.share();
  const undone = new Set<Share>();
  let failure: unknown;
  for (const thread of threads)
    try {
      await messageStore.createMessageThread(trc, token, thread);
    } catch (error) {
      // Leaves at once and ends no share, even if an earlier thread was refused, because the
      // command runs again as a whole.
      if (!isRefusal(error)) throw error;
      // Only the first refusal is reported. The loop goes on, so the remaining recipients still
      // get their message.
      failure ??= error;
      for (const share of shares) {
        // A share that existed before and was only changed has two different times, and stays. Two
        // undefined times are equal as well and count as new.
        const isNew = share.serviceCreated === share.serviceUpdated;
        if (isNew && (!isOneThreadEach || sharing.isFor(share, thread.participants[0]!))) undone.add(share);
      }
    }
  if (undone.size > 0) await sharing.unshare([...undone]);
  if (failure) throw failure;
  return shares;
}

export const threadID = (id: number | string): string => `Thread:${id}`;
/**
 * Attachments of other kinds get no edge, but still count for `hasAttachments`.
 */
const ATTACHMENTS = {
  notes: [TMessageAttachmentType.NOTE, CoreEntityTypes.Note],
  notebooks: [TMessageAttachmentType.NOTEBOOK, CoreEntityTypes.Notebook],
} as const;

export function messageFromService(message: TMessage): NodeRecord {
  const ref = { id: `${PREFIX}${message.id ?? 0}`, type: CoreEntityTypes.Message };
  const attachments = message.attachments ?? [];
  const hasAttachments = attachments.length > 0;
  const links = (name: keyof typeof ATTACHMENTS) => {
    const [kind, type] = ATTACHMENTS[name];
    const found = attachments.filter((attachment) => attachment.type === kind);
    return port(...found.map(({ guid }) => edge(ref, name, { id: guid ?? '', type }, null)));
  };
  // A message without a thread id is stored without an edge to a thread.
  const thread = message.messageThreadId && {
    id: threadID(message.messageThreadId),
    type: CoreEntityTypes.Thread,
  };
  // The label is the body without its markup. An angle bracket that is never closed stays,
  // together with the text after it.
  return nodeFromService(
    ref,
    {
      label: (message.body ?? '').replace(/<!--[\s\S]*?\/-->|<[^>]*>?/g, (tag) =>
        tag.endsWith('>') ? '' : tag,
      ),
      NodeFields: {
        created: message.sentAt ?? 0,
        reshareMessage: message.reshareMessage ?? false,
        creator: convertProfileGuidFromService('USR', message.senderId ?? 0),
        hasAttachments,
        supportedForWorkChat: supportedForWorkChat(hasAttachments, message.sentAt),
      },
    },
    { thread: thread ? port(edge(thread, 'messages', ref, 'thread')) : {} },
    { notes: links('notes'), notebooks: links('notebooks') },
  );
}

async function convertFromService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  message: TMessage,
): Promise<boolean> {
  return !(await graphTransaction.replaceNodeAndEdges(trc, syncContext, messageFromService(message)));
}

/** An own message. */
export async function storeSent(
  trc: Trace,
  params: ConverterParams,
  thread: string,
  sent: TMessage,
): Promise<void> {
  const ref = { id: thread, type: CoreEntityTypes.Thread };
  const stored = await params.graphTransaction.getNode(trc, null, ref);
  // It was deleted elsewhere, and comes back with the next download.
  if (!stored) return;
  // Stored before the ids are compared, so the message is there even if the thread's markers are
  // further on and stay as they are.
  await convertFromService(trc, params, PERSONAL_USER_CONTEXT, sent);
  // `Message:40` gives 40, so a sent message 38 leaves the markers alone. A missing id gives 0 or
  // NaN, which is not greater, and the markers are set.
  const known = stored.NodeFields.internal_maxMessageID;
  // An earlier try may have sent it, and others may have written since then.
  if (Number(String(known).slice(PREFIX.length)) > (sent.id ?? 0)) return;
  // Marking the thread as read or deleted up to this message needs the service's id.
  const newest = `${PREFIX}${sent.id ?? 0}`;
  // The read markers move too: whoever writes in a thread has read it up to there.
  const markers = {
    internal_maxMessageID: newest,
    maxMessageID: newest,
    internal_maxReadMessageID: newest,
    maxReadMessageID: newest,
    lastMessageSentAt: sent.sentAt ?? 0,
  };
  await params.graphTransaction.updateNode(trc, PERSONAL_USER_CONTEXT, ref, { NodeFields: markers });
}

export const MessageConverter = {
  nodeType: CoreEntityTypes.Message,
  convertGuidFromService: (guid: string) => `${PREFIX}${guid}`,
  convertGuidToService: (id: string) => id.slice(PREFIX.length),
  convertFromService: traceAsync(CoreEntityTypes.Message, convertFromService),
  async createOnService(trc, params, _syncContext, node, _seed, remoteFields) {
    const thread = remoteFields.threadID as string | undefined;
    if (!thread) throw new InvalidOperationError('Missing remoteFields.threadID in thread command');
    const { messageStore, token } = connectAsUser(params);
    const body = validateAndCreateMessageBody(node.label);
    // `Thread:12` gives 12, the number that the service knows the thread by.
    const messageThreadId = Number(thread.slice('Thread:'.length));
    const sent = await messageStore.messageSendToThread(trc, token, { messageThreadId, body });
    await storeSent(trc, params, thread, sent);
    return true;
  },
  updateToService: traceAsync(CoreEntityTypes.Message, async () => false),
  deleteFromService: async () => false,
  applyEdgeChangesToService: async () => false,
  customToService: traceAsync(CoreEntityTypes.Message, async () => null),
} satisfies NodeConverter;
