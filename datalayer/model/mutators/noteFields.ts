/** What is said about a note: its place, dates, reminder and source, and with whom it is shared. */
import type { Trace } from '../../../core/trace';
import { PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { MutatorContext, NodeRecord } from '../../contracts/graph';
import { snippetOfTasks } from '../belongings';
import { orderInMilliseconds } from '../newNote';
import { MembershipPrivilege } from '../types/membership';
import {
  event,
  GenericMutatorResultsSchema,
  link,
  modify,
  mutator,
  need,
  plain,
  ref,
  update,
} from './common';
import { allowedNote, genNoteFieldsUpdate, meantNote } from './note';

/**
 * Tells the reminder events below whether the note is the user's own: it is if its sync contexts
 * include the personal one.
 */
const isOwnContent = (note: NodeRecord) => ({
  'is-content-owner': note.syncContexts.includes(PERSONAL_USER_CONTEXT),
});

/**
 * The three coordinates are written together, so one that is left out is cleared, not kept:
 * latitude 48 and longitude 11 alone set the altitude to null. To change one, pass the others
 * again. A latitude of 0 is a real place: it is stored, and the place name stays. Only a missing
 * or null latitude takes the name away.
 */
const noteSetLocation = mutator({
  needs: { note: 'ID' },
  takes: { latitude: 'number', longitude: 'number', altitude: 'number' },
  async execute(trc, ctx, { note: id, latitude, longitude, altitude }) {
    const missing = 'Missing note to set location';
    const note = await allowedNote(trc, ctx, id, 'canEditContent', 'cannot edit note content', missing);
    return plain(
      update(ctx, note, {
        'Attributes.Location.latitude': latitude ?? null,
        'Attributes.Location.longitude': longitude ?? null,
        'Attributes.Location.altitude': altitude ?? null,
        // Its name would still tell others where that was.
        ...((latitude ?? null) === null && { 'Attributes.Location.placeName': null }),
      }),
    );
  },
});
/**
 * An empty name clears the field just as a missing one does. The coordinates stay as they are, and
 * the right asked for is that of metadata, not that of content as for the location.
 */
const noteSetPlaceName = mutator({
  needs: { note: 'ID' },
  takes: { placeName: 'string' },
  async execute(trc, ctx, { note: id, placeName }) {
    const missing = 'Missing note to set placeName';
    const note = await allowedNote(trc, ctx, id, 'canUpdateMetadata', 'cannot edit note metadata', missing);
    return plain(update(ctx, note, { 'Attributes.Location.placeName': placeName || null }));
  },
});
/**
 * A missing date clears the field, but 0 is kept as a date, unlike the reminder times below, where
 * 0 becomes null.
 */
const noteSetSubjectDate = mutator({
  needs: { note: 'ID' },
  takes: { date: 'number' },
  async execute(trc, ctx, { note: id, date }) {
    const missing = 'Missing note to set date';
    const note = await allowedNote(trc, ctx, id, 'canEditContent', 'cannot edit note content', missing);
    return plain(update(ctx, note, { 'Attributes.subjectDate': date ?? null }));
  },
});
/**
 * The date is required, so it can be changed here but not cleared. It asks for the same right as a
 * change of the title.
 */
const noteSetCreated = mutator({
  needs: { note: 'ID', created: 'number' },
  async execute(trc, ctx, { note: id, created }) {
    const missing = 'Missing note to set created timestamp';
    const note = await allowedNote(trc, ctx, id, 'canEditLabel', 'cannot edit note', missing);
    return plain(update(ctx, note, { created }));
  },
});

/**
 * A reminder exists as long as its order is set, with or without a time. For a note without one, a
 * reminderTime of 0 gives the time null and the current timestamp as order; a later call with 5000
 * changes the time and leaves that order. The done time isn't touched here, so a reminder that is
 * done stays so until noteSetReminderDone reopens it.
 */
const noteSetReminder = mutator({
  needs: { note: 'ID' },
  takes: { reminderTime: 'number', eventLabel: 'string' },
  async execute(trc, ctx, { note: id, reminderTime, eventLabel }) {
    const note = await need(trc, ctx, ref('Note', await meantNote(trc, ctx, id)), 'Missing note to set date');
    const { Reminder } = note.NodeFields.Attributes as { Reminder: { reminderOrder: number | null } };
    const action = reminderTime ? 'create-withdate' : 'create-withoutdate';
    ctx.updateAnalytics({ reminderWithDate: event('reminder', action, eventLabel, isOwnContent(note)) });
    return plain(
      update(ctx, note, {
        // 0 means a reminder without a date.
        'Attributes.Reminder.reminderTime': reminderTime || null,
        // An existing reminder keeps its place, which another device may be changing.
        ...(Reminder.reminderOrder == null && {
          'Attributes.Reminder.reminderOrder': ctx.thriftTimestamp,
        }),
      }),
    );
  },
});
/**
 * All three fields go at once. If the order stayed, noteSetReminder would take the reminder for an
 * existing one and keep its old place; if the done time stayed, the next reminder would begin as
 * done.
 */
const noteClearReminder = mutator({
  needs: { note: 'ID' },
  async execute(trc, ctx, { note: id }) {
    const note = await need(trc, ctx, ref('Note', await meantNote(trc, ctx, id)), 'Missing note to clear');
    const done = event('reminder', 'remove-reminder', note.label, isOwnContent(note));
    ctx.updateAnalytics({ removeReminder: done });
    return plain(
      update(ctx, note, {
        'Attributes.Reminder.reminderOrder': null,
        'Attributes.Reminder.reminderTime': null,
        'Attributes.Reminder.reminderDoneTime': null,
      }),
    );
  },
});
/**
 * A missing reminderTime leaves the stored time alone, while 0 clears it. So a done time of 7000
 * alone marks the reminder as done and keeps its time; a done time of 0 with a time of 5000
 * reopens it for 5000.
 */
const noteSetReminderDone = mutator({
  needs: { note: 'ID' },
  takes: { reminderDoneTime: 'number', reminderTime: 'number' },
  execute: (trc, ctx, { note, reminderDoneTime, reminderTime }) =>
    genNoteFieldsUpdate(trc, ctx, note, {
      // 0 reopens the reminder, for another time if one is given.
      'Attributes.Reminder.reminderDoneTime': reminderDoneTime || null,
      ...(reminderTime != null && { 'Attributes.Reminder.reminderTime': reminderTime || null }),
    }),
});
/**
 * The order shares its field with the timestamps that noteSetReminder writes, so it is converted
 * first to be comparable with them.
 */
const noteSetReminderOrder = mutator({
  needs: { note: 'ID', reminderOrder: 'number' },
  execute: (trc, ctx, { note, reminderOrder }) =>
    genNoteFieldsUpdate(trc, ctx, note, {
      'Attributes.Reminder.reminderOrder': orderInMilliseconds(reminderOrder),
    }),
});
const noteSetSource = mutator({
  needs: { note: 'ID', source: 'string' },
  execute: (trc, ctx, { note, source }) =>
    genNoteFieldsUpdate(trc, ctx, note, { 'Attributes.Source.source': source }),
});
/**
 * An empty class is stored as null, like a missing one, so that a note without a class has one
 * form only.
 */
const noteSetContentClass = mutator({
  needs: { note: 'ID' },
  takes: { contentClass: 'string' },
  execute: (trc, ctx, { note, contentClass }) =>
    genNoteFieldsUpdate(trc, ctx, note, { 'Attributes.contentClass': contentClass || null }),
});

/**
 * Removes just the edge between the two notes, and both stay. It is built from the ids alone,
 * without loading either note. The empty port given to link is only a filler: srcPort must come
 * after the spread, so that null replaces it.
 */
const noteUnlinkConflictBackup = mutator({
  needs: { note: 'ID', conflictNote: 'ID' },
  execute: async (_trc, _ctx, { note, conflictNote }) =>
    plain(
      modify(
        [],
        [{ ...link(ref('Note', note), '', ref('Note', conflictNote), 'sourceNote'), srcPort: null }],
      ),
    ),
});

/**
 * Makes the onService handler of the mutators below, which have no execute of their own. The note
 * is loaded first, so that a missing one is reported with its own message and the command can
 * carry its type. The params go along unchanged.
 */
const command =
  (name: string, missing: string) =>
  async (trc: Trace, ctx: MutatorContext, params: { note?: string; id?: string }) => {
    const note = await need(trc, ctx, ref('Note', (params.note ?? params.id)!), missing);
    return { command: name, nodeType: note.type, params, owner: ref('Note', note.id) };
  };
/**
 * Sharing and its end are the same command; enable tells them apart.
 */
const noteSetSharePublic = mutator({
  needs: { note: 'ID', enable: 'boolean' },
  answers: GenericMutatorResultsSchema,
  onService: command('setShare', 'Missing note to share'),
});
const noteSendByEmail = mutator({
  standsAlone: true,
  needs: { note: 'ID', emails: 'string[]' },
  takes: { subject: 'string', message: 'string', ccSelf: 'boolean' },
  words: ['subject', 'message'],
  answers: GenericMutatorResultsSchema,
  onService: command('sendByEmail', 'Missing note to send by email'),
});
const noteInvite = mutator({
  needs: { note: 'ID', privilege: Object.values(MembershipPrivilege) },
  takes: { emails: 'string[]', profileIDs: 'ID[]', message: 'string' },
  /** What names the note if it has neither a title nor words. Its newest tasks may come back later than this is sent. */
  derives: { ofTasks: 'string' },
  words: ['message'],
  answers: GenericMutatorResultsSchema,
  // If the note isn't found, ofTasks stays unset and nothing is thrown here: the handler from
  // command looks the note up again and reports it.
  async init(trc, ctx, { note }, stored) {
    const node = await ctx.fetchEntity(trc, ref('Note', note));
    if (node) stored.ofTasks = await snippetOfTasks(trc, ctx, node);
  },
  onService: command('NoteInvite', 'Missing note to invite'),
});
/**
 * Here the note's id comes as id instead of note, which is why command falls back to that name.
 */
const noteSetApplicationDataEntry = mutator({
  needs: { id: 'ID', key: 'string' },
  takes: { value: 'string' },
  answers: GenericMutatorResultsSchema,
  onService: command('noteSetAppData', 'Missing note to set application data'),
});

export const noteFieldMutators = {
  noteSetLocation,
  noteSetPlaceName,
  noteSetSubjectDate,
  noteSetCreated,
  noteSetReminder,
  noteClearReminder,
  noteSetReminderDone,
  noteSetReminderOrder,
  noteSetSource,
  noteSetContentClass,
  noteUnlinkConflictBackup,
  noteSetSharePublic,
  noteSendByEmail,
  noteInvite,
  noteSetApplicationDataEntry,
};
