import { createLogger } from '../../../core/logger';

export const logger = createLogger('tasks-kingdom');
/** For a change that nobody waits for. */
export const start = (what: string, change: Promise<unknown>): void =>
  void change.catch((error) => logger.error(what, error));
