import type { PageFunctionName, PageFunctions } from './commands';
import type { PageNotificationName, PageNotifications } from './notifications';

export interface PageCommand<F extends PageFunctionName = PageFunctionName> {
  counter?: number;
  /** The id of what the command brings into the note. It does that or fails. */
  addition?: string;
  /** The bookmark whose selection it works on. Without its text the command fails. */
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

/** Several notifications belong together: the app keeps all or none of what they tell. */
export type PageMessage = PageAnswer | PageNotification | readonly PageNotification[];
