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
    WorkChatThreadView: { level: 'main', getScreen: getThread, sample: { threadID: 'unknown' } },
  },
});
