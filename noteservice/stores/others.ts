import type { CommunicationEngine, ExperimentsService, MessageStore } from '../../protocol/service';
import { propertiesOf } from '../accounts/experiments';
import { plain } from '../sharing/messages';
import type { Handlers } from './types';

/** If the caller gives no number. */
const MESSAGES_FOUND = 128;

export const messageStore: Handlers<typeof MessageStore> = {
  getMessageSyncChunk: ({ filter }, { service, user }) =>
    service.messages.chunk(user(), filter?.afterEventId ?? 0),
  createMessageThread: ({ spec }, { service, user }) =>
    service.messages.create(
      user(),
      spec.participants ?? [],
      spec.message ?? {},
      spec.groupThread ?? (spec.participants?.length ?? 0) > 1,
    ),
  sendMessageToThread: ({ message }, { service, user }) => service.messages.send(user(), message),
  updateReadStatus({ threadId, messageId }, { service, user }) {
    service.messages.markRead(user(), threadId, messageId);
    return undefined;
  },
  updateDeleteStatus({ threadId, messageId }, { service, user }) {
    service.messages.markDeleted(user(), threadId, messageId);
    return undefined;
  },
  updateBlockStatus({ userId, blockStatus }, { service, user }) {
    service.messages.block(user(), userId, blockStatus);
    return undefined;
  },
  validateRecipients({ contacts }, { service, user }) {
    service.messages.checkRecipients(user(), contacts);
    return undefined;
  },
  hasNonEmptyMessages: ({ dateFilter }, { service, user }) =>
    service.messages
      .find(user(), '')
      .some(({ sentAt, body }) => sentAt! >= (dateFilter?.sinceTimestamp ?? 0) && plain(body ?? '') !== ''),
  getThreads: (_args, { service, user }) => service.messages.threadsOf(user()),
  findMessages({ filter, maxMessages, pagination }, { service, user }) {
    const found = service.messages.find(user(), filter.query ?? '');
    if (filter.reverse) found.reverse();
    const offset = Math.max(0, pagination?.afterOffset ?? 0);
    return { messages: found.slice(offset, offset + (maxMessages || MESSAGES_FOUND)) };
  },
};
export const experimentsService: Handlers<typeof ExperimentsService> = {
  getProps2: (_args, { user }) => ({
    jsonResponse: JSON.stringify({ props: { halcyon_props: propertiesOf(user()) } }),
  }),
  getServiceState2: () => ({ jsonResponse: '{}' }),
};
export const communicationEngine: Handlers<typeof CommunicationEngine> = {
  syncMessages: () => ({ messages: [] }),
};
