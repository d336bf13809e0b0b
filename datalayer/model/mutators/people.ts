/*
 * Turns changes to memberships, messages, profiles and threads into graph ops, or into commands
 * for the service that belong to the user. As messages may arrive between a user's action and its
 * sending, reading and deleting a thread first record in `init` what was known, and `execute`
 * relies on that record. Sending a message does more locally, where the thread must show it at
 * once, than on the service run, which carries just the new message.
 */
import { InvalidOperationError, NotFoundError } from '../../../core/errors';
import { logger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes } from '../../contracts/constants';
import {
  type GraphChangeOp,
  type MutatorContext,
  MutatorRemoteExecutorType,
  type NodeRecord,
} from '../../contracts/graph';
import { MembershipPrivilege } from '../types/membership';
import { PROFILE_SOURCE } from '../types/people';
import {
  GenericMutatorResultsSchema,
  getAccountProfileRef,
  link,
  modify,
  mutator,
  need,
  plain,
  ref,
  remove,
  update,
} from './common';
import { isLaterRun } from './note';

const membershipUpdatePrivilege = mutator({
  needs: { membership: 'ID', privilege: Object.values(MembershipPrivilege) },
  async execute(trc, ctx, { membership, privilege }) {
    const node = await need(trc, ctx, ref('Membership', membership), 'Not found Membership node');
    return plain(update(ctx, node, { privilege }));
  },
});

/**
 * Creates the message and, in the local run, also brings its thread up to date.
 */
const messageSendToThread = mutator({
  needs: { thread: 'ID', content: 'string' },
  /** The key of the draft in which it was written. That ends as the message is saved. */
  takes: { formDraft: 'string' },
  derives: { creator: 'ID?' },
  words: ['content'],
  answers: GenericMutatorResultsSchema,
  // Hands back the thread and the words, so that a refused message isn't lost with the change.
  whenRefused: ({ thread, content }) => ({ chatMessage: { thread, content } }),
  // The author is settled when the message is written and kept with the change, so later runs
  // don't look it up again. Without a profile it is null.
  async init(trc, ctx, _given, stored) {
    stored.creator = (await getAccountProfileRef(trc, ctx))?.id ?? null;
  },
  async execute(trc, ctx, { thread: threadID, content, creator }) {
    const thread = ref('Thread', threadID);
    // If another device has deleted it meanwhile, the message brings it back.
    if (ctx.isOptimistic) await need(trc, ctx, thread, 'Not found Thread in a message creation process');
    const id = await ctx.generateID(trc, ctx.userID, 'Message');
    // Spreading a null `creator` adds nothing, so the field is absent in that case instead of
    // being set to null.
    const node = ctx.createEntity(ref('Message', id[1]), {
      label: content,
      ...(creator && { creator }),
      created: ctx.timestamp,
      supportedForWorkChat: true,
    });
    const result = { result: node.id };
    // The service run has no link op, so this `threadID` is what ties the message to its thread
    // there.
    const create: GraphChangeOp = { changeType: 'Node:CREATE', node, id, remoteFields: { threadID } };
    // The service gives the message its own id, which the thread gets with the answer.
    if (!ctx.isOptimistic) return { results: result, ops: [create] };
    // The newest and the last read message are both set to the new one, so users don't see their
    // own message as unread. `update` gets the bare reference to the thread, as no other field of
    // it is needed.
    return {
      results: result,
      ops: [
        create,
        modify([link(thread, 'messages', node, 'thread')]),
        update(ctx, thread, {
          internal_maxMessageID: node.id,
          maxMessageID: node.id,
          maxReadMessageID: node.id,
          lastMessageSentAt: ctx.timestamp,
        }),
      ],
    };
  },
});

/**
 * Blocking is limited to profiles whose source is `User` and which are connected. Both checks come
 * before the update, so a refused profile stays as it was.
 */
const profileUpdateBlockStatus = mutator({
  needs: { profile: 'ID', blockStatus: 'boolean' },
  async execute(trc, ctx, { profile: id, blockStatus }) {
    const profile = await need(trc, ctx, ref('Profile', id), `Not found profile ${id}`);
    if (profile.NodeFields.internal_source !== PROFILE_SOURCE.User)
      throw new InvalidOperationError(`Can not update blocked status for identity ${id}`);
    if (!profile.NodeFields.isConnected)
      throw new InvalidOperationError(`Can not update blocked status for not connected ${id}`);
    return plain(update(ctx, profile, { isBlocked: blockStatus }));
  },
});

/**
 * Used by the handlers that read fields or links of the thread, so that a missing one ends in a
 * `NotFoundError` with its id.
 */
const needThread = async (trc: Trace, ctx: MutatorContext, id: string) => {
  const thread = await ctx.fetchEntity(trc, ref('Thread', id));
  if (!thread) throw new NotFoundError(id, `Not found Thread ${id}`);
  return thread;
};
/**
 * Marks a thread as read up to the newest message known at the time of the call. If that is m7 and
 * m8 arrives before the change is sent, m7 is still written and m8 stays unread.
 */
const threadUpdateReadStatus = mutator({
  needs: { thread: 'ID' },
  derives: { maxInternalMessage: 'ID?', maxMessage: 'ID?' },
  /** Only messages that are known now count as read, not those that arrive before the change is sent. */
  async init(trc, ctx, { thread }, stored) {
    // Two markers are kept, an internal one and a plain one. Each is null if the thread has no
    // newest message, and null is then what gets written.
    const { NodeFields } = await needThread(trc, ctx, thread);
    stored.maxInternalMessage = NodeFields.internal_maxMessageID ?? null;
    stored.maxMessage = NodeFields.maxMessageID ?? null;
  },
  async execute(trc, ctx, { thread, maxInternalMessage, maxMessage }) {
    return plain(
      update(ctx, await needThread(trc, ctx, thread), {
        internal_maxReadMessageID: maxInternalMessage ?? null,
        maxReadMessageID: maxMessage ?? null,
      }),
    );
  },
});
/**
 * The ids of the messages linked to a thread, or an empty list if it has no such links.
 */
const messagesIn = ({ outputs }: NodeRecord): string[] =>
  Object.values(outputs.messages ?? {}).map(({ dstID }) => dstID);
/**
 * Deletes a thread unless others have written in it since the user decided. With `seen` as m1 and
 * m2, and m3 found on a later run, the thread stays if m3 is by someone else and goes if it is the
 * user's own.
 */
const threadDelete = mutator({
  needs: { thread: 'ID' },
  derives: { seen: 'ID[]?' },
  async init(trc, ctx, { thread }, stored) {
    stored.seen = messagesIn(await needThread(trc, ctx, thread));
  },
  async execute(trc, ctx, { thread: id, seen }) {
    const thread = await needThread(trc, ctx, id);
    // Empty on a first run or without a record of what was seen. Then no message can object, and
    // the thread is removed.
    const news =
      seen && isLaterRun(ctx) ? messagesIn(thread).filter((message) => !seen.includes(message)) : [];
    // The profile is needed just to tell own messages from others, so it isn't looked up if there
    // is no news. A new message that can't be fetched is passed over below and doesn't keep the
    // thread.
    const own = news.length ? (await getAccountProfileRef(trc, ctx))?.id : null;
    const messages = await ctx.fetchEntities(trc, CoreEntityTypes.Message, news);
    // The user can't have meant to delete what others have written since. Own messages get new ids when they are sent.
    if (messages.some((message) => message && message.NodeFields.creator !== own)) return plain();
    return plain(remove(thread));
  },
});

/**
 * Builds an `onService` handler for commands that concern no existing node. It reads nothing from
 * the graph and names the current user as the owner.
 */
const personal =
  (command: string, nodeType: string) => async (_trc: Trace, ctx: MutatorContext, params: object) => ({
    command,
    nodeType,
    params: params as Record<string, unknown>,
    owner: ctx.userID,
  });
const threadCreate = mutator({
  standsAlone: true,
  needs: { message: 'string' },
  /**
   * `attempt` names the message, so that it arrives once though the app ended before the answer came. The next try has the
   * same name, and says by `isAgain` that there was one before.
   */
  takes: { participants: 'ID[]', emails: 'string[]', attempt: 'string', isAgain: 'boolean' },
  words: ['message'],
  answers: GenericMutatorResultsSchema,
  onService: personal('CreateThread', CoreEntityTypes.Thread),
});
/**
 * Takes the same two kinds of recipients as `threadCreate`, but no message, so they can be checked
 * before anything is sent.
 */
const threadValidateRecipients = mutator({
  standsAlone: true,
  needs: {},
  takes: { participants: 'ID[]', emails: 'string[]' },
  answers: GenericMutatorResultsSchema,
  onService: personal('validateThreadRecipients', CoreEntityTypes.Thread),
});
/**
 * A choice between two fixed values; it changes no node here but goes to the service as a command.
 */
const userSetReminderSetting = mutator({
  needs: { setting: ['DO_NOT_SEND', 'SEND_DAILY_EMAIL'] },
  onService: personal('UserUpdateReminderSetting', CoreEntityTypes.User),
});

/**
 * Makes no change to the graph. It checks its parameters, logs the context and returns an empty
 * result.
 */
const testError = mutator({
  type: MutatorRemoteExecutorType.CommandService,
  needs: {},
  takes: { grpcErrorCode: 'number', httpErrorCode: 'number' },
  async execute(_trc, ctx, { grpcErrorCode, httpErrorCode }) {
    // Exactly one code has to be given. Zero counts as not given: 0 and 404 pass as one code,
    // while 0 and 0 fail at the second check.
    if (grpcErrorCode && httpErrorCode) throw new Error('Only 1 error code can be defined');
    if (!grpcErrorCode && !httpErrorCode) throw new Error('1 error code must be provided!');
    const { timestamp, userID, isOptimistic } = ctx;
    logger.debug('testError', { timestamp, userID, isOptimistic });
    return plain();
  },
});

export const peopleMutators = {
  membershipUpdatePrivilege,
  messageSendToThread,
  profileUpdateBlockStatus,
  threadCreate,
  threadUpdateReadStatus,
  threadDelete,
  threadValidateRecipients,
  userSetReminderSetting,
  testError,
};
