/** The calendars of a connected account and their events, and when to remind of a note about one. */
import { GraphQLList, GraphQLObjectType } from 'graphql';
import type { Schema } from '../../../core/fieldTypes';
import { createLogger } from '../../../core/logger';
import type { HttpClient } from '../../../protocol/zir';
import { type NodeTypeDef, SyncSource } from '../../contracts/graph';
import type { Plugin, ResolverEntry } from '../../contracts/plugins';
import { GenericMutationResult } from '../../engine/surface/results';
import { enumType, operation, schemaToGraphQLType } from '../../engine/surface/types';
import { CalendarBackend } from './backend';
import { CalendarEventStatus, CalendarProvider } from './conversions';

const logger = createLogger('vellora:calendar');

export const CalendarEntityTypes = {
  CalendarAccount: 'CalendarAccount',
  UserCalendarSettings: 'UserCalendarSettings',
  CalendarSettings: 'CalendarSettings',
  CalendarEvent: 'CalendarEvent',
  CalendarEventLink: 'CalendarEventLink',
} as const;
/** When to remind of an event. */
export const NotificationOptions = {
  THIRTY_BEFORE: 'THIRTY_BEFORE',
  TEN_BEFORE: 'TEN_BEFORE',
  FIVE_BEFORE: 'FIVE_BEFORE',
  AT_START: 'AT_START',
  AT_END: 'AT_END',
  FIVE_AFTER: 'FIVE_AFTER',
} as const;
export const NotificationOptionsSchema = Object.values(NotificationOptions);
const reminders = {
  createNoteMinutes: NotificationOptionsSchema,
  openNoteMinutes: NotificationOptionsSchema,
};

export const calendarSettingsTypeDef = {
  name: CalendarEntityTypes.CalendarSettings,
  syncSource: SyncSource.LOCAL,
  schema: { useTemplateForNewNote: 'boolean', desktopReminders: reminders, mobileReminders: reminders },
} as const satisfies NodeTypeDef;
declare module '../../contracts/graph' {
  interface FieldsByType extends FieldsOf<typeof calendarSettingsTypeDef> {}
}
const settings = {
  useTemplateForNewNote: false,
  desktopReminders: { createNoteMinutes: 'FIVE_AFTER', openNoteMinutes: 'AT_START' },
  mobileReminders: { createNoteMinutes: 'AT_END', openNoteMinutes: 'FIVE_BEFORE' },
};

const option = { type: enumType('NotificationOptions', NotificationOptionsSchema) };
const RemindersType = new GraphQLObjectType({
  name: 'CalendarReminders',
  fields: { createNoteMinutes: option, openNoteMinutes: option },
});
const CalendarSettingsGQLType = new GraphQLObjectType({
  name: CalendarEntityTypes.CalendarSettings,
  fields: {
    useTemplateForNewNote: { type: schemaToGraphQLType('boolean') },
    desktopReminders: { type: RemindersType },
    mobileReminders: { type: RemindersType },
  },
});

const fieldsOf = (schema: Schema) =>
  Object.fromEntries(
    Object.entries(schema).map(([name, type]) => [name, { type: schemaToGraphQLType(type) }]),
  );
const provider = { type: enumType('CalendarProvider', Object.keys(CalendarProvider)) };
const UserCalendarType = new GraphQLObjectType({
  name: CalendarEntityTypes.UserCalendarSettings,
  fields: {
    ...fieldsOf({
      id: 'ID',
      calendarUserId: 'string',
      userCalendarExternalId: 'string',
      isActive: 'boolean',
    }),
    provider,
    data: {
      type: schemaToGraphQLType(
        {
          displayName: 'string',
          description: 'string?',
          displayColor: 'string?',
          timezone: 'string?',
          isPrimary: 'boolean',
          isOwned: 'boolean',
        },
        'UserCalendarData',
      ),
    },
  },
});
const CalendarAccountGQLType = new GraphQLObjectType({
  name: CalendarEntityTypes.CalendarAccount,
  fields: {
    ...fieldsOf({ id: 'ID', calendarUserId: 'string', isConnected: 'boolean' }),
    provider,
    calendars: { type: new GraphQLList(UserCalendarType) },
  },
});
const person = {
  type: schemaToGraphQLType(
    { email: 'string?', displayName: 'string?', avatar: 'string?' },
    'CalendarEventContact',
  ),
};
const CalendarEventGQLType = new GraphQLObjectType({
  name: CalendarEntityTypes.CalendarEvent,
  fields: {
    ...fieldsOf({
      id: 'ID',
      calendarUserId: 'string',
      userCalendarExternalId: 'string',
      calendarEventExternalId: 'string',
      created: 'timestamp',
      lastModified: 'timestamp',
      isAccountConnected: 'boolean',
      summary: 'string?',
      description: 'string?',
      location: 'string?',
      isBusy: 'boolean',
      recurrentEventId: 'string?',
      recurrence: 'string?',
      start: 'timestamp',
      end: 'timestamp',
      isAllDay: 'boolean',
      attendees: 'string',
      displayColor: 'string?',
      iCalendarUid: 'string?',
      links: 'string',
    }),
    provider,
    status: { type: enumType('CalendarEventStatus', Object.keys(CalendarEventStatus)) },
    creator: person,
    organizer: person,
  },
});

export function getCalendarServicePlugin(http: HttpClient): Plugin {
  let backend = new CalendarBackend(http);
  const queries: Record<string, ResolverEntry> = {
    calendarSettings: {
      type: CalendarSettingsGQLType,
      args: {},
      description: 'Get the event reminder settings for the current user',
      resolve: () => settings,
    },
    calendarAccounts: {
      type: new GraphQLList(CalendarAccountGQLType),
      args: {},
      description: "List all calendar accounts with it's calendars",
      resolve: (_parent, _args, context) => backend.getCalendarAccounts(context),
    },
    calendarAccount: {
      description: 'Get calendarAccounts by provider',
      ...operation(CalendarAccountGQLType, { id: 'ID?' }, ({ id }, context) =>
        backend.getCalendarAccount(id, context),
      ),
    },
    calendarEvents: {
      description: 'List all events from a specified time window',
      ...operation(
        new GraphQLList(CalendarEventGQLType),
        // With a calendar, only that one is read. If it can't be, the query fails.
        {
          from: 'timestamp?',
          to: 'timestamp?',
          provider: Object.keys(CalendarProvider),
          calendar: 'string?',
        },
        (args, context) => backend.getEvents(args.from, args.to, args.provider, context, args.calendar),
        { provider: 'CalendarProvider' },
      ),
    },
    calendarEventById: {
      description: 'Get an event by id',
      ...operation(CalendarEventGQLType, { id: 'ID' }, ({ id }, context) => backend.getEvent(id, context)),
    },
  };
  return {
    name: 'QDCalendarService',
    async init() {
      logger.info('Calendar plugin initialized');
      backend = new CalendarBackend(http);
    },
    defineQueries: () => queries,
    defineMutators: () => ({
      calendarDisconnect: {
        type: GenericMutationResult,
        args: {},
        description: "Ends the access to the person's calendars",
        async resolve(_parent, _args, context) {
          await backend.disconnect(context);
          return { success: true };
        },
      },
    }),
    defineStorageAccess: async () => backend.forgetAccount(),
  };
}
