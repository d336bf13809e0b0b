import { causeOf, NotFoundError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { createStore } from '../../base/store';
import {
  addDaysToDate,
  getDayStartDate,
  getNextDayStartDate,
  noteInTrashQuery,
  oneMinuteInMs,
  UserPreferenceKeys,
  type UserPreferences,
} from '../../data';
import { getGoogleApiCredential, isUnlinked } from '../../services/google/connection';
import {
  type CalendarEvent,
  calendarAccountsQuery,
  calendarEventsQuery,
  isOnDay,
  toCalendarEvent,
  toUserCalendars,
  type UserCalendar,
} from './events';

const logger = createLogger('calendar');
const FRESH_FOR = 5 * oneMinuteInMs;
/** The events of this many days are stored, so that they can be read offline. */
const KEPT_DAYS = 7;

export interface Day {
  /** Absent until they are read: a day without events has an empty list. */
  events?: readonly CalendarEvent[];
  /** The last try to read them failed. */
  hasFailed: boolean;
  readAt: number;
}
interface State {
  /** Undefined until it is known. */
  isConnected: boolean | undefined;
  calendars: readonly UserCalendar[];
  /** Calendars that this person doesn't want to see here. */
  hidden: readonly string[];
  days: Readonly<Record<string, Day>>;
  /** The ids of notes by event, or by series. */
  links: Readonly<Record<string, readonly string[]>>;
  /** Linked notes that can't be opened, since they are in the trash, deleted or not on this device yet. Their links stay. */
  missing: readonly string[];
}
interface Kept {
  calendars: readonly UserCalendar[];
  days: Readonly<Record<string, readonly CalendarEvent[]>>;
}

export const dayKeyOf = (date: Date): string => String(getDayStartDate(date).getTime());
/** Includes the calendar, since series of two calendars may have the same id. */
const seriesKeyOf = ({ iCalendarUid, recurrentEventId }: CalendarEvent) =>
  recurrentEventId && `${iCalendarUid};${recurrentEventId}`;

const { CalendarKept, CalendarHidden, CalendarLinks } = UserPreferenceKeys;

/** One person's calendars, the days that were read, and the notes that belong to events. */
export class CalendarStore {
  private readonly preferences: UserPreferences;
  private readonly state;
  readonly use: () => State;
  private refreshing: Promise<boolean> | undefined;
  private readonly reading = new Map<string, Promise<void>>();

  constructor(preferences: UserPreferences) {
    this.preferences = preferences;
    const kept = preferences.valueFor(CalendarKept) as Kept | null | undefined;
    this.state = createStore<State>({
      isConnected: kept ? true : undefined,
      calendars: kept?.calendars ?? [],
      hidden: (preferences.valueFor(CalendarHidden) as string[] | undefined) ?? [],
      links: (preferences.valueFor(CalendarLinks) as State['links'] | undefined) ?? {},
      missing: [],
      days: Object.fromEntries(
        Object.entries(kept?.days ?? {}).map(([key, events]) => [
          key,
          { events, hasFailed: false, readAt: 0 },
        ]),
      ),
    });
    this.use = this.state.use;
  }
  private change(part: Partial<State>): void {
    this.state.set({ ...this.state.get(), ...part });
  }

  /** Checks whether there is access. If the service doesn't answer, the last known answer counts. */
  refresh(): Promise<boolean> {
    this.refreshing ??= this.askForAccess().finally(() => {
      this.refreshing = undefined;
    });
    return this.refreshing;
  }
  private async askForAccess(): Promise<boolean> {
    try {
      const credential = await getGoogleApiCredential.execute({ service: 'CALENDAR' });
      if (!credential?.accessToken) this.forget();
      else {
        const calendars = toUserCalendars(await calendarAccountsQuery.execute());
        this.change({ isConnected: true, calendars });
        this.keep();
      }
    } catch (error) {
      if (isUnlinked(error)) this.forget();
      else {
        logger.warn('The calendars could not be read', error);
        this.change({ isConnected: this.state.get().isConnected ?? false });
      }
    }
    return this.state.get().isConnected === true;
  }
  /** Keeps the links, so that the notes are shown again if the calendar is connected again. */
  forget(): void {
    this.change({ isConnected: false, calendars: [], days: {} });
    this.preferences.setValue(null, CalendarKept);
  }
  /** Deletes everything that was stored on the device. Call it when the user signs out. */
  forgetKept(): void {
    if (this.preferences.valueFor(CalendarKept)) this.preferences.setValue(null, CalendarKept);
  }
  private keep(): void {
    const { calendars, days } = this.state.get();
    const week = Array.from({ length: KEPT_DAYS }, (_, i) => dayKeyOf(addDaysToDate(new Date(), i)));
    const kept: Kept = {
      calendars,
      days: Object.fromEntries(
        week.flatMap((key) => (days[key]?.events ? [[key, days[key].events] as const] : [])),
      ),
    };
    this.preferences.setValue(kept, CalendarKept);
  }

  choose(hidden: readonly string[]): void {
    this.change({ hidden });
    this.preferences.setValue(hidden, CalendarHidden);
  }

  /** Reads a day's events, unless they were just read. Several callers at the same time share the answer. */
  readDay(date: Date, isForced = false): Promise<void> {
    const key = dayKeyOf(date);
    const known = this.state.get().days[key];
    // The clock may have been set back since.
    const isFresh = known && !known.hasFailed && Math.abs(Date.now() - known.readAt) < FRESH_FOR;
    if (!isForced && isFresh) return Promise.resolve();
    let reading = this.reading.get(key);
    if (!reading) {
      reading = this.read(getDayStartDate(date), key).finally(() => this.reading.delete(key));
      this.reading.set(key, reading);
    }
    return reading;
  }
  /** Reads again what may have changed elsewhere. For example, another device may have disconnected the calendar. */
  async follow(date: Date): Promise<void> {
    if (await this.refresh()) await this.readDay(date);
  }
  private async read(start: Date, key: string): Promise<void> {
    const { calendars } = this.state.get();
    const set = (day: Day) => {
      // The calendar may have been disconnected in the meantime.
      if (this.state.get().isConnected) this.change({ days: { ...this.state.get().days, [key]: day } });
    };
    const own = calendars.find(({ isPrimary }) => isPrimary)?.userCalendarExternalId;
    const ask = async (calendar?: string) => {
      const window = { from: start.getTime(), to: getNextDayStartDate(start).getTime() };
      const sent = await calendarEventsQuery.execute({ ...window, calendar });
      return (sent ?? [])
        .flatMap((event) => (event ? toCalendarEvent(event, own) : []))
        .filter((event) => isOnDay(event, start));
    };
    try {
      const events = await ask();
      let readAt = Date.now();
      // Calendars that can't be read are left out, as empty ones are. Asked for alone, they fail, and keep what is known.
      for (const { userCalendarExternalId: calendar } of calendars) {
        const isOwn = ({ iCalendarUid }: CalendarEvent) => iCalendarUid === calendar;
        const known = this.state.get().days[key]?.events?.filter(isOwn) ?? [];
        if (!known.length || events.some(isOwn)) continue;
        const found = await ask(calendar).catch(() => {
          readAt = 0;
          return known;
        });
        events.push(...found);
      }
      set({ events, hasFailed: false, readAt });
      if (this.state.get().isConnected) this.keep();
      void this.lookForNotes();
    } catch (error) {
      if (isUnlinked(error)) return this.forget();
      logger.warn('The events could not be read', error);
      const events = this.state.get().days[key]?.events;
      set({ ...(events && { events }), hasFailed: true, readAt: Date.now() });
    }
  }

  /** Finds an event by the id that the calendar itself uses, if its day was read. */
  eventWith(externalID: string): CalendarEvent | undefined {
    const days = Object.values(this.state.get().days);
    return days.flatMap(({ events = [] }) => events).find(({ id }) => id.endsWith(`;${externalID}`));
  }

  private linkedTo(event: CalendarEvent): readonly string[] {
    const { links } = this.state.get();
    return [...new Set([...(links[event.id] ?? []), ...(links[seriesKeyOf(event)] ?? [])])];
  }
  noteIdsOf(event: CalendarEvent): readonly string[] {
    const { missing } = this.state.get();
    return this.linkedTo(event).filter((id) => !missing.includes(id));
  }
  private setLinks(links: State['links']): void {
    this.change({ links });
    this.preferences.setValue(links, CalendarLinks);
  }
  attachNoteToEvent(event: CalendarEvent, noteID: string, isForAll: boolean): void {
    const { links, missing } = this.state.get();
    if (missing.includes(noteID)) this.change({ missing: missing.filter((id) => id !== noteID) });
    if (this.linkedTo(event).includes(noteID)) return;
    const key = (isForAll && seriesKeyOf(event)) || event.id;
    this.setLinks({ ...links, [key]: [...(links[key] ?? []), noteID] });
  }
  /** Call it when a note was moved to another account, where it has another id. */
  followNote(from: string, to: string): void {
    const links = Object.entries(this.state.get().links).map(
      ([key, notes]) => [key, notes.map((id) => (id === from ? to : id))] as const,
    );
    this.setLinks(Object.fromEntries(links));
  }
  /** Finds out which notes of the days that were read can be opened. */
  async lookForNotes(): Promise<void> {
    const events = Object.values(this.state.get().days).flatMap(({ events = [] }) => events);
    for (const id of new Set(events.flatMap((event) => this.linkedTo(event)))) {
      const isMissing = await noteInTrashQuery.execute({ id }).then(
        (isInTrash) => isInTrash,
        (error) => causeOf(toError(error)) instanceof NotFoundError || undefined,
      );
      const { missing } = this.state.get();
      if (isMissing === undefined || isMissing === missing.includes(id)) continue;
      this.change({ missing: isMissing ? [...missing, id] : missing.filter((one) => one !== id) });
    }
  }
}
