/** Reports lists that took too long to put together, since they aren't read from an index. */
import { createLogger } from '../../core/logger';
import { recordException } from '../../core/telemetry';

const logger = createLogger('vellora:queries');
const SLOW_QUERY_MS = 2000;

export function reportSlowQuery(name: string, start: number): void {
  const elapsed = Date.now() - start;
  if (elapsed < SLOW_QUERY_MS) return;
  const message = `Unperformant resolver detected. Query name: ${name}. Time elapsed: ${elapsed}.`;
  logger.debug(`WHOOPS ${message}`);
  recordException({ message }).catch((error) => logger.error('A slow query could not be reported', error));
}
