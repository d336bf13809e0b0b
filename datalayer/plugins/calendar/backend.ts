/** Answers queries about the calendars of a connected Google account. It keeps nothing but the access token. */
import { withError } from '../../../core/promises';
import type { HttpClient } from '../../../protocol/zir';
import type { ResolverContext } from '../../contracts/plugins';
import { validateDB } from '../../engine/surface/requestContext';
import { fetchGoogleCredential, type GoogleCredential, revokeGoogleAccess } from '../google/credentials';
import {
  ACCOUNT_ID,
  type CalendarEvent,
  transformCalendarEvent,
  transformUserCalendar,
  type UserCalendar,
} from './conversions';
import { GoogleServices } from './googleCalendar';

/**
 * Reads calendars and events through GoogleServices and hands them to the conversions, which also
 * use that object to look up colours. Each query first gets a token from getAccessToken, which
 * fetches a credential if none is kept or the kept one has expired. getEvents lists the calendars
 * and then the events of each, while getEvent finds its calendar from the parts of the event's id.
 * The kept credential is the only state that changes.
 */
const CALENDARS_AT_ONCE = 10;
const NOT_SIGNED_IN = 'Must be authenticated to retrieve Google Calendar File data.';

export class CalendarBackend {
  /** A new object for each account, so that a token that arrives late never reaches the next account. */
  private kept: { OAuthCredential: GoogleCredential | null } = { OAuthCredential: null };
  private readonly googleServices: GoogleServices;
  constructor(http: HttpClient) {
    this.googleServices = new GoogleServices(http);
  }
  forgetAccount(): void {
    this.kept = { OAuthCredential: null };
  }

  /** Ends the access at the service, too; what was fetched with it is nobody's any more. */
  async disconnect(context: ResolverContext): Promise<void> {
    // If this throws, the next line isn't reached and the kept credential stays.
    await revokeGoogleAccess(context, 'calendar');
    this.forgetAccount();
  }

  async getAccessToken(context: ResolverContext): Promise<string> {
    // Taken before the first await. If forgetAccount runs during the fetch, the credential lands
    // in the old object, which no later call reads.
    const { kept } = this;
    try {
      // The expiry is compared with Date.now(), so it has to be in milliseconds.
      if (!kept.OAuthCredential || kept.OAuthCredential.expiresAfter < Date.now())
        kept.OAuthCredential = await fetchGoogleCredential(context, 'calendar');
      return kept.OAuthCredential.accessToken;
    } catch {
      throw new Error('getAccessToken: Could not get access token from the monolith');
    }
  }
  async getCalendarAccounts(context: ResolverContext) {
    validateDB(context, NOT_SIGNED_IN);
    const { items } = await this.googleServices.listCalendars(await this.getAccessToken(context), context);
    // Only a missing list is an error. An empty one gives an account without calendars.
    if (!items) throw new Error('Google listed no calendars');
    const [provider, calendarUserId] = ACCOUNT_ID.split(';');
    const calendars = items.map((calendar) => transformUserCalendar(calendar, this.googleServices));
    return [{ id: ACCOUNT_ID, provider, calendarUserId, isConnected: true, calendars }];
  }
  /**
   * The id plays no part, because getCalendarAccounts returns exactly one account.
   */
  async getCalendarAccount(_id: string | null | undefined, context: ResolverContext) {
    return (await this.getCalendarAccounts(context))[0];
  }

  /**
   * The events come grouped by calendar, in the order of the calendars, not sorted by time. With a
   * value in only, just the calendar with that external id is read. Calendars that can't be read
   * are left out, unless that leaves none.
   */
  async getEvents(
    from: number | null | undefined,
    to: number | null | undefined,
    _provider: string | null | undefined,
    context: ResolverContext,
    only?: string | null,
  ): Promise<CalendarEvent[]> {
    validateDB(context, 'Must be authenticated to retrieve Google Calendar data.');
    const token = await this.getAccessToken(context);
    const calendars = (await this.getCalendarAccounts(context))
      .flatMap((account) => account.calendars)
      .filter(({ userCalendarExternalId }) => !only || userCalendarExternalId === only);
    const list = async ({ userCalendarExternalId: id }: UserCalendar, color: string | null) => {
      // An answer without items counts as a calendar without events, not as a failure.
      const { items = [] } = await this.googleServices.listEvents(token, context, from, to, id);
      return items.map((event) => transformCalendarEvent(event, id, color, this.googleServices));
    };
    // All lists start here; the loop only collects them. withError turns a rejection into a value,
    // so a list that fails while an earlier group is awaited causes no unhandled rejection.
    const started = calendars.map((calendar) => withError(list(calendar, calendar.data.displayColor)));
    const events: CalendarEvent[] = [];
    let failed = 0;
    // With 23 calendars the groups begin at 0, 10 and 20. In the second group i = 3 stands for
    // calendar 13, hence at + i.
    for (let at = 0; at < started.length; at += CALENDARS_AT_ONCE) {
      const outcomes = await Promise.all(started.slice(at, at + CALENDARS_AT_ONCE));
      for (const [i, { err, data }] of outcomes.entries()) {
        // A calendar that fails twice doesn't hold up the others.
        const outcome = err ? await withError(list(calendars[at + i]!, null)) : { data };
        // An empty array is truthy, so a calendar without events doesn't count as failed.
        if (!outcome.data) failed++;
        events.push(...(outcome.data ?? []));
      }
    }
    // A day without events is something else than one that nobody could read.
    if (failed > 0 && failed === calendars.length) throw new Error('No calendar could be read');
    return events;
  }
  async getEvent(id: string, context: ResolverContext): Promise<CalendarEvent> {
    validateDB(context, NOT_SIGNED_IN);
    // Undoes the id that transformCalendarEvent builds: provider, user, calendar, event. The first
    // two are skipped, as they are the same for all events.
    const [, , calendarID = '', eventID = ''] = id.split(';');
    const token = await this.getAccessToken(context);
    // The calendar is needed for its colour, which an event without its own colour takes over.
    const calendar = transformUserCalendar(
      await this.googleServices.getCalendarById(token, context, calendarID),
      this.googleServices,
    );
    const event = await this.googleServices.getEventById(token, context, calendarID, eventID);
    return transformCalendarEvent(event, calendarID, calendar.data.displayColor, this.googleServices);
  }
}
