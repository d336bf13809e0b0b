/** A small calendar and drive for connected accounts, which answer like Google's. */
import { demoAccount } from '../../demo';
import type { Service } from '../../service';
import { defineFeature } from '../defineFeature';
import { demoFiles, googlePages } from './drive';
import { connectGoogle, userOf } from './grants';
import { plansOf } from './plans';

export interface CalendarRecord {
  id: string;
  summary: string;
  colorId: string;
  primary?: boolean;
  /** Absent for the person's own. */
  accessRole?: 'writer' | 'reader';
  timeZone: string;
}
/**
 * Has a calendar's id in `calendar`, which ties it to its CalendarRecord. Further fields are
 * stored and sent out unchanged.
 */
export interface EventRecord {
  calendar: string;
  id: string;
  summary: string;
  start: { dateTime: string } | { date: string };
  end: { dateTime: string } | { date: string };
  [field: string]: unknown;
}

/**
 * A plain date counts as midnight UTC, so whole days can be compared and sorted together with
 * timed events.
 */
const instantOf = (time: EventRecord['start']): number =>
  Date.parse('date' in time ? time.date : time.dateTime);

/** Everybody has one of their own, which is blank in new accounts. */
function calendarsOf(service: Service, user: number): CalendarRecord[] {
  // The fallback below is built anew for each request and never stored. Its id is the email
  // address, as it is for the main calendars in the plans.
  const stored = [...service.journal.table<CalendarRecord>(`calendars:${user}`).values()];
  const { email, name } = service.accounts.byID(user)!;
  return stored.length
    ? stored
    : [{ id: email, summary: name || email, colorId: '16', primary: true, timeZone: 'UTC' }];
}

/**
 * Returns undefined for an unknown calendar or event, which the caller turns into a 404. An empty
 * list is still a normal answer.
 */
function answerCalendar(service: Service, user: number, path: string, query: URLSearchParams): unknown {
  const calendars = calendarsOf(service, user);
  const events = [...service.journal.table<EventRecord>(`calendarEvents:${user}`).values()];
  // Drops the empty part, `calendar` and `v3`. What remains of
  // `/calendar/v3/calendars/primary/events/event3` is `calendars`, `primary`, `events`, `event3`.
  // Decoding follows the split, so an encoded slash inside an id doesn't divide it.
  const parts = path.split('/').slice(3).map(decodeURIComponent);
  if (parts[0] === 'users')
    return parts[3] ? calendars.find(({ id }) => id === parts[3]) : { items: calendars };
  const [, calendarID, , eventID] = parts;
  const calendar = calendars.find(
    ({ id, primary }) => id === calendarID || (primary && calendarID === 'primary'),
  );
  if (!calendar) return undefined;
  const own = events.filter((event) => event.calendar === calendar.id);
  if (eventID) return own.find(({ id }) => id === eventID);
  // An absent or unreadable limit parses to NaN, and the infinity then leaves that side open.
  const from = Date.parse(query.get('timeMin') ?? '') || Number.NEGATIVE_INFINITY;
  const to = Date.parse(query.get('timeMax') ?? '') || Number.POSITIVE_INFINITY;
  // Keeps what overlaps the range, so an event that is under way at `timeMin` counts. One that
  // ends exactly then, or begins exactly at `timeMax`, doesn't.
  const found = own
    .filter(({ start, end }) => instantOf(end) > from && instantOf(start) < to)
    .sort((a, b) => instantOf(a.start) - instantOf(b.start));
  // The page token is simply the position in the sorted list. With 600 matches and no
  // `maxResults`, the pages begin at 0, 250 and 500, and the last one carries no token.
  const at = Number(query.get('pageToken') ?? 0);
  const next = at + Math.min(Number(query.get('maxResults') ?? 250), 250);
  return { items: found.slice(at, next), ...(next < found.length && { nextPageToken: String(next) }) };
}

/**
 * Builds one multipart answer for many files. Each part has its own status, so a missing file
 * doesn't spoil the others.
 */
function answerDrive(service: Service, user: number, request: string): string {
  const files = service.journal.table<{ id: string }>(`drive:${user}`);
  const error = {
    code: 404,
    message: 'File not found',
    errors: [{ reason: 'notFound', message: 'File not found' }],
  };
  // The Content-Id header of each part of the request serves as the file's id. It is decoded for
  // the lookup but echoed as it came, so the caller can match the answers to its requests.
  const parts = [...request.matchAll(/^Content-Id: (.*)\r$/gim)].map(([, id = '']) => {
    const file = files.get(decodeURIComponent(id));
    const head = `Content-Type: application/http\r\nContent-ID: response-${id}`;
    return `--answer\r\n${head}\r\n\r\nHTTP/1.1 ${file ? 200 : 404}\r\n\r\n${JSON.stringify(file ?? { error })}\r\n`;
  });
  // The word `answer` must be the same as the boundary in the Content-Type header that is sent
  // with this text.
  return `${parts.join('')}--answer--`;
}

export default defineFeature({
  answer(request) {
    const { service, req, res, url, path, body } = request;
    // Pages come before the token check, since they don't use the tokens from grants.ts.
    const page = googlePages[path];
    if (page) {
      page(request);
      return true;
    }
    const isDrive = path === '/batch/drive/v3' && req.method === 'POST';
    if (!isDrive && !path.startsWith('/calendar/v3/')) return false;
    // The wanted access depends on the address, so a calendar token doesn't open the drive, nor
    // the other way round. A token whose access was taken back gives null, too, and so a 401.
    const user = userOf(
      service,
      isDrive ? 'drive' : 'calendar',
      req.headers.authorization?.replace(/^Bearer /i, ''),
    );
    // Returns true so that each branch can answer and report the request as handled in one
    // statement.
    const send = (status: number, type: string, text: string) => {
      res.writeHead(status, { 'Content-Type': type });
      res.end(text);
      return true;
    };
    const json = 'application/json';
    if (user === null) return send(401, json, JSON.stringify({ error: { code: 401 } }));
    if (isDrive)
      return send(
        200,
        'multipart/mixed; boundary=answer',
        answerDrive(service, user, new TextDecoder().decode(body)),
      );
    const answer = answerCalendar(service, user, path, url.searchParams);
    return answer === undefined
      ? send(404, json, JSON.stringify({ error: { code: 404 } }))
      : send(200, json, JSON.stringify(answer));
  },
  seedDemo(service, { user }) {
    const plans = plansOf(service, user);
    if (!plans) return;
    for (const calendar of plans.calendars)
      service.journal.set(`calendars:${user.id}`, calendar.id, calendar);
    for (const event of plans.events) service.journal.set(`calendarEvents:${user.id}`, event.id, event);
    // The others connect their calendar themselves.
    if (user.email !== demoAccount.email) return;
    // Grants the calendar alone. The drive gets its files below, but the batch address answers 401
    // until the user has connected it.
    connectGoogle(service, user.id, 'calendar');
    for (const file of demoFiles(service.now())) service.journal.set(`drive:${user.id}`, file.id, file);
  },
});
