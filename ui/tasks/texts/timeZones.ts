/** The time zones that a due date can be in. The list is large, so fetch this module only where people choose one. */
import { getAllTimezones, getCountryForTimezone } from 'countries-and-timezones';
import { withCapital } from '../../../core/dateFormat';
import { clockIn, MILLIS_IN_ONE_MINUTE } from '../../../core/time';
import { getSystemLocale } from '../../i18n';
import { nameOfTimeZone } from './dueDates';

interface TimeZoneEntry {
  ianaId: string;
  /** "America, Argentina, Buenos Aires" */
  ianaIdStr: string;
  /** In minutes; positive west of Greenwich. */
  utcOffset: number;
  /** "+5:30" */
  utcOffsetStr: string;
  name: string;
  abbreviation: string;
  countryName?: string;
}

function writeOffset(utcOffset: number): string {
  const minutes = Math.abs(utcOffset);
  const rest = minutes % 60;
  return `${utcOffset <= 0 ? '+' : '-'}${Math.floor(minutes / 60)}${rest ? `:${rest}` : ''}`;
}

function entryOf(ianaId: string, now: number): TimeZoneEntry {
  // Adding 0 turns -0 into 0.
  const utcOffset = (clockIn(now, 'UTC') - clockIn(now, ianaId)) / MILLIS_IN_ONE_MINUTE + 0;
  const name = nameOfTimeZone(ianaId, 'long', now);
  const countryName = getCountryForTimezone(ianaId)?.name;
  return {
    ianaId,
    ianaIdStr: ianaId.replaceAll('/', ', ').replaceAll('_', ' '),
    utcOffset,
    utcOffsetStr: writeOffset(utcOffset),
    name: withCapital(name, getSystemLocale()),
    abbreviation: nameOfTimeZone(ianaId, 'short', now),
    ...(countryName && { countryName }),
  };
}

let known: { locale: string; list: readonly TimeZoneEntry[] } | undefined;
/** From west to east. */
export function timeZoneList(): readonly TimeZoneEntry[] {
  const locale = getSystemLocale();
  if (known?.locale !== locale) {
    const now = Date.now();
    const { compare } = new Intl.Collator(locale);
    const list = Object.keys(getAllTimezones()).map((id) => entryOf(id, now));
    list.sort((a, b) => b.utcOffset - a.utcOffset || compare(a.name, b.name));
    known = { locale, list };
  }
  return known.list;
}
export const getTimeZone = (ianaId: string): TimeZoneEntry | undefined =>
  timeZoneList().find((zone) => zone.ianaId === ianaId);
