import type { CommunicationEngine, ExperimentsService, MessageStore } from '../../protocol/service';
import type { Handlers } from './types';

export const messageStore: Handlers<typeof MessageStore> = {
  getMessageSyncChunk: ({ filter }) => ({
    chunkMaxEventId: filter?.afterEventId ?? 0,
    messages: [],
    identities: [],
    threads: [],
  }),
  hasNonEmptyMessages: () => false,
  getThreads: () => ({ threads: [], identities: [] }),
  findMessages: () => ({ messages: [] }),
};
export const experimentsService: Handlers<typeof ExperimentsService> = {
  getProps2: () => ({ jsonResponse: '{}' }),
  getServiceState2: () => ({ jsonResponse: '{}' }),
};
export const communicationEngine: Handlers<typeof CommunicationEngine> = {
  syncMessages: () => ({ messages: [] }),
};
