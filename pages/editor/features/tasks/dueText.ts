const DAY_MS = 86_400_000;
const HOUR_MS = 3_600_000;

/** Counts the days of a calendar, so that they can be compared across the ends of months and changes of the clock. */
function dayOf(time: number, timeZone?: string): number {
  const parts = new Intl.DateTimeFormat('en', {
    timeZone,
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
  }).formatToParts(time);
  const part = (type: string) => Number(parts.find((one) => one.type === type)!.value);
  return Date.UTC(part('year'), part('month') - 1, part('day')) / DAY_MS;
}
const capital = (text: string, locale?: string) => text.charAt(0).toLocaleUpperCase(locale) + text.slice(1);

export interface Due {
  dueDate: number;
  /** "date_only" means the whole day, in whatever zone somebody looks at it. */
  dueDateUIOption?: string | null;
  timeZone?: string | null;
}
/** "Today, 6:00 PM", "2 days ago", "Friday", "Mar 5". */
export function dueText(
  { dueDate, dueDateUIOption, timeZone }: Due,
  locale: string | undefined,
  now = Date.now(),
): { text: string; isLate: boolean } {
  const isWholeDay = dueDateUIOption === 'date_only';
  const day = dayOf(dueDate, isWholeDay ? validZone(timeZone) : undefined);
  const days = day - dayOf(now);
  const isLate = isWholeDay ? days < 0 : dueDate < now;
  const relative = new Intl.RelativeTimeFormat(locale, { numeric: 'auto' });
  if (isLate) {
    const hours = Math.floor((now - dueDate) / HOUR_MS);
    const text = days < 0 ? relative.format(days, 'day') : relative.format(-Math.max(1, hours), 'hour');
    return { text: capital(text, locale), isLate };
  }
  const shown = new Date(day * DAY_MS);
  const written = (options: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' }).format(shown);
  const isThisYear = shown.getUTCFullYear() === new Date(now).getFullYear();
  const date =
    days < 2
      ? capital(relative.format(days, 'day'), locale)
      : days < 7
        ? capital(written({ weekday: 'long' }), locale)
        : written({ month: 'short', day: 'numeric', ...(!isThisYear && { year: 'numeric' }) });
  if (isWholeDay) return { text: date, isLate };
  const time = new Intl.DateTimeFormat(locale, { timeStyle: 'short' }).format(dueDate);
  return { text: `${date}, ${time}`, isLate };
}

/** Zones come from elsewhere, and a browser knows only its own names. */
function validZone(name: string | null | undefined): string | undefined {
  if (!name) return undefined;
  try {
    new Intl.DateTimeFormat('en', { timeZone: name });
    return name;
  } catch {
    return undefined;
  }
}
