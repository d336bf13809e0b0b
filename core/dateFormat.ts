/*
 * Makes date formatters, also for two languages that the system may lack. dateFormat prefers the
 * system's own; otherwise formatByNeighbour lets a related language lay out the date and replaces
 * its month and weekday names with those of dateNames. A second formatter, in English and the same
 * time zone, tells which names to take.
 */
import { dateNames } from './dateNames';

/**
 * Many browsers can't write dates in these languages. The names of days and months are put into the format of a similar
 * language.
 */
const neighbours = { be: 'ru', kab: 'fr' } as const;
type Lacking = keyof typeof neighbours;
const isLacking = (language: string): language is Lacking => Object.hasOwn(neighbours, language);

export type DateFormat = Pick<Intl.DateTimeFormat, 'format' | 'formatToParts'>;

/** Many languages write weekdays and months small; where one begins a line it has a capital, like any other text. */
export const withCapital = (text: string, locale?: string): string =>
  text.charAt(0).toLocaleUpperCase(locale) + text.slice(1);

export function dateFormat(locale: string | undefined, options: Intl.DateTimeFormatOptions): DateFormat {
  // "be-BY" gives "be". Without a locale this is empty, and the system's default applies.
  const [language = ''] = locale?.split('-', 1) ?? [];
  return isLacking(language) && !Intl.DateTimeFormat.supportedLocalesOf(language).length
    ? formatByNeighbour(language, options)
    : new Intl.DateTimeFormat(locale, options);
}

/**
 * In the order of the lists in dateNames, and spelled as en-US writes them, since they are looked
 * up by text.
 */
const weekdays = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

export function formatByNeighbour(language: Lacking, options: Intl.DateTimeFormatOptions): DateFormat {
  const { month, monthOfDay = month, weekday } = dateNames[language];
  const { timeZone, dateStyle } = options;
  const format = new Intl.DateTimeFormat(neighbours[language], options);
  const places = new Intl.DateTimeFormat('en-US', { timeZone, month: 'numeric', weekday: 'short' });
  // Intl doesn't allow dateStyle together with month, so whichever was given sets the length.
  const isLong = dateStyle ? dateStyle === 'long' || dateStyle === 'full' : options.month === 'long';
  const weekdayNames = weekday[options.weekday ?? 'long'];
  const formatToParts: DateFormat['formatToParts'] = (date) => {
    const parts = format.formatToParts(date);
    const at = (type: string) => places.formatToParts(date).find((part) => part.type === type)!.value;
    const months = parts.some(({ type }) => type === 'day') ? monthOfDay : month;
    return parts.map((part) => {
      if (part.type === 'weekday') return { ...part, value: weekdayNames[weekdays.indexOf(at('weekday'))]! };
      // A month that the neighbour writes in digits stays as it is.
      if (part.type !== 'month' || /^\d+$/.test(part.value)) return part;
      return { ...part, value: months[isLong ? 'long' : 'short'][Number(at('month')) - 1]! };
    });
  };
  return {
    formatToParts,
    format: (date) =>
      formatToParts(date)
        .map(({ value }) => value)
        .join(''),
  };
}
