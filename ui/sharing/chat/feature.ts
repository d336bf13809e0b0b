import { defineFeature } from '../../app/shell/defineFeature';

interface ThreadParams {
  threadID?: string | null;
}
interface PairParams extends ThreadParams {
  isSearchBarFocus?: boolean;
  /** The app has opened the chat beside the list by itself, so it doesn't count as read. */
  isUnasked?: boolean;
  /** The user has just begun the chat. */
  isWriting?: boolean;
}
declare module '../../base/navigation' {
  interface Routes {
    WorkChatList: PairParams;
    /** The list and, on wide windows beside it, a chat. */
    WorkChatThreadDetail: PairParams;
    WorkChatThreadView: ThreadParams;
    WorkChatCreateStack: object;
  }
}

const getThread = () => import('./thread/WorkChatThreadView').then((file) => file.WorkChatThreadView);

export default defineFeature({
  routes: {
    WorkChatList: {
      level: 'main',
      path: 'workchats',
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
    WorkChatThreadView: {
      level: 'main',
      path: 'workchatthread/:id',
      getScreen: getThread,
      sample: { threadID: 'unknown' },
    },
  },
});
