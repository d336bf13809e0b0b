import { type RecordedEvent, recordEvent, setDimensions } from '../../../core/telemetry';
import { getLocale } from '../../i18n';
import type { LimitErrorTypes } from './texts';

export type ClientEvent = RecordedEvent;

let lastLocale = getLocale();
/** Tells what the user does. Events are told apart by language, which may change while the app runs. */
export function recordClientEvent(event: ClientEvent): void {
  const locale = getLocale();
  if (locale !== lastLocale) {
    lastLocale = locale;
    setDimensions({ language: locale, locale });
  }
  recordEvent(event);
}
export const recordLimitErrorEvents = (type: LimitErrorTypes): void =>
  recordClientEvent({
    category: 'limit-reached',
    action: `${type}-reached`,
    label: `${type}-vellora-limit-reached`,
  });
