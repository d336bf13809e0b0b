/*
 * Binds text lookup to the `Settings` table for these screens.
 */
import { textsOf } from '../../i18n';

export const text = textsOf('Settings');
