import { defineFeature } from '../../app/shell/defineFeature';

interface ThreadParams {
  threadID?: string | null;
}
declare module '../../base/navigation' {
  interface Routes {
    WorkChatList: ThreadParams & { isSearchBarFocus?: boolean };
    /** The list and, on wide windows beside it, a chat. */
    WorkChatThreadDetail: ThreadParams & { isSearchBarFocus?: boolean };
    WorkChatThreadView: ThreadParams;
    WorkChatCreateStack: object;
  }
}

const getThread = () => import('./thread/WorkChatThreadView').then((file) => file.WorkChatThreadView);

export default defineFeature({
  routes: {
    WorkChatList: {
      level: 'main',
      pair: {
        WorkChatThreadDetail: {
          master: () => import('./list/WorkChatThreadList').then((file) => file.WorkChatThreadList),
          detail: getThread,
        },
      },
    },
    WorkChatCreateStack: {
      level: 'card',
      getScreen: () => import('./new/WorkChatThreadCreation').then((file) => file.WorkChatThreadCreation),
    },
    WorkChatThreadView: { level: 'main', getScreen: getThread, sample: { threadID: 'unknown' } },
  },
});
