import type { PageFunctionName, PageFunctions } from './commands';
import type { PageNotificationName, PageNotifications } from './notifications';

export interface PageCommand<F extends PageFunctionName = PageFunctionName> {
  counter?: number;
  /** The id of an addition that this command brings into the note. If it can't, the command fails. */
  addition?: string;
  /** The bookmark at which the command works. If its text is gone, the command fails. */
  at?: string;
  fn: F;
  args: Parameters<PageFunctions[F]>;
}

interface PageAnswer {
  counter: number;
  result?: unknown;
  /** The command failed; the message of its error. */
  error?: string;
}

export type PageNotification = {
  [N in PageNotificationName]: { name: N; info: PageNotifications[N] };
}[PageNotificationName];

/** Notifications in one array belong together: the app stores all of them or none. */
export type PageMessage = PageAnswer | PageNotification | readonly PageNotification[];
