/** Reads calendars through Google's API. */
import { safeParse } from '../../../core/json';
import { strictEncodeURI, toQueryString } from '../../../core/urls';
import { deployment } from '../../../protocol/deployment';
import type { HttpClient } from '../../../protocol/zir';
import type { ResolverContext } from '../../contracts/plugins';

export interface GoogleCalendar {
  id: string;
  summary: string;
  summaryOverride?: string;
  description?: string;
  backgroundColor?: string;
  colorId?: string;
  timeZone?: string;
  primary?: boolean;
  /** What this person may do with it. */
  accessRole?: string;
}
interface GoogleTime {
  date?: string;
  dateTime?: string;
}
interface GooglePerson {
  email?: string;
  displayName?: string;
}
export interface GoogleEvent {
  id: string;
  status?: string;
  created: string;
  updated: string;
  summary?: string;
  description?: string;
  location?: string;
  transparency?: string;
  recurringEventId?: string;
  start?: GoogleTime;
  end?: GoogleTime;
  attendees?: (GooglePerson & { responseStatus?: string; optional?: boolean })[];
  colorId?: string;
  iCalUID?: string;
  conferenceData?: { entryPoints?: { entryPointType?: string; label?: string; uri?: string }[] };
  htmlLink?: string;
  creator?: GooglePerson;
  organizer?: GooglePerson;
}
interface Page<T> {
  items?: T[];
  nextPageToken?: string;
}

const colors = (...all: string[]): Readonly<Record<string, string>> =>
  Object.fromEntries(all.map((color, i) => [String(i + 1), `#${color}`]));
const palette = {
  calendar: colors(
    ...['ac725e', 'd06b64', 'f83a22', 'fa573c', 'ff7537', 'ffad46', '42d692', '16a765', '7bd148', 'b3dc6c'],
    ...['fbe983', 'fad165', '92e1c0', '9fe1e7', '9fc6e7', '4986e7', '9a9cff', 'b99aff', 'c2c2c2', 'cabdbf'],
    ...['cca6ac', 'f691b2', 'cd74e6', 'a47ae2'],
  ),
  event: colors(
    ...['a4bdfc', '7ae7bf', 'dbadff', 'ff887c', 'fbd75b', 'ffb878'],
    ...['46d6db', 'e1e1e1', '5484ed', '51b749', 'dc2127'],
  ),
};

const CALENDARS = '/calendar/v3/users/me/calendarList';
const instant = (time: number | null | undefined) => (time == null ? null : new Date(time).toISOString());

export class GoogleServices {
  private readonly http: HttpClient;
  constructor(http: HttpClient) {
    this.http = http;
  }

  private async get<T>(
    { trc }: ResolverContext,
    token: string,
    path: string,
    mustSucceed = false,
  ): Promise<T> {
    const { status, result } = await this.http.request(trc, {
      method: 'GET',
      url: deployment.google.apiUrl,
      path,
      headers: { Authorization: `Bearer ${token}` },
    });
    if (mustSucceed && status >= 400) throw new Error(`Google answered with ${status}`);
    return safeParse<T>(result) as T;
  }
  private async all<T>(
    context: ResolverContext,
    token: string,
    path: string,
    query: Record<string, string | number | boolean | null> = {},
    mustSucceed = false,
  ): Promise<Page<T>> {
    let items: T[] | undefined;
    let pageToken: string | null = null;
    do {
      const text = toQueryString({ ...query, pageToken });
      const page: Page<T> = await this.get(context, token, text ? `${path}?${text}` : path, mustSucceed);
      if (page?.items) items = [...(items ?? []), ...page.items];
      pageToken = page?.nextPageToken ?? null;
    } while (pageToken);
    return items ? { items } : {};
  }

  listCalendars(token: string, context: ResolverContext): Promise<Page<GoogleCalendar>> {
    return this.all(context, token, CALENDARS);
  }
  getCalendarById(token: string, context: ResolverContext, calendarID: string): Promise<GoogleCalendar> {
    return this.get(context, token, `${CALENDARS}/${strictEncodeURI(calendarID)}`);
  }
  async listEvents(
    token: string,
    context: ResolverContext,
    from: number | null | undefined,
    to: number | null | undefined,
    calendarID?: string | null,
  ): Promise<Page<GoogleEvent>> {
    const id = calendarID || 'primary';
    const query = {
      maxResults: 250,
      singleEvents: true,
      orderBy: 'startTime',
      timezone: 'Z',
      timeMin: instant(from),
      timeMax: instant(to),
    };
    try {
      const path = `/calendar/v3/calendars/${strictEncodeURI(id)}/events`;
      const { items = [] } = await this.all<GoogleEvent>(context, token, path, query, true);
      return { items: items.filter(({ status }) => status !== 'cancelled') };
    } catch {
      throw new Error(`listEvents: failed to fetch events for calendar [${id}]`);
    }
  }
  getEventById(
    token: string,
    context: ResolverContext,
    calendarID: string,
    eventID: string,
  ): Promise<GoogleEvent> {
    const calendar = strictEncodeURI(calendarID);
    return this.get(context, token, `/calendar/v3/calendars/${calendar}/events/${strictEncodeURI(eventID)}`);
  }
  getColorById(id: string, kind: keyof typeof palette): string {
    const color = palette[kind][id];
    if (!color) throw new Error(`Unknown ${kind} colour ${id}`);
    return color;
  }
}
