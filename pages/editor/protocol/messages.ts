import type { PageFunctionName, PageFunctions } from './commands';
import type { PageNotificationName, PageNotifications } from './notifications';

export interface PageCommand<F extends PageFunctionName = PageFunctionName> {
  counter?: number;
  /** The id of what the command brings into the note. It does that or fails, and says so in the `additions` of a report. */
  addition?: string;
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
  [N in PageNotificationName]: {
    name: N;
    info: PageNotifications[N];
    /** Of a report: what has come with the text that it tells of, and is in none before. */
    additions?: string[];
  };
}[PageNotificationName];

export type PageMessage = PageAnswer | PageNotification;
