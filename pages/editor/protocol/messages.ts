import type { PageFunctionName, PageFunctions } from './commands';
import type { PageNotificationName, PageNotifications } from './notifications';

export interface PageCommand<F extends PageFunctionName = PageFunctionName> {
  counter?: number;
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

export type PageMessage = PageAnswer | PageNotification;
