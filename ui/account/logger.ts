/*
 * Gives the account code one `auth` logger and a lifecycle hook bound to it.
 */
import { createLogger } from '../../core/logger';
import { createUseLogLifectyleEffect } from '../data';

export const logger = createLogger('auth');
export const useLogLifecycleEffect = createUseLogLifectyleEffect(logger);
