/*
 * Gives an event a note, either a new one or one that exists, and records the link in the calendar
 * store. Both ways first pass through askForWhich, whose answer decides whether the link, and the
 * title of a new note, are for one event or the whole series.
 */
import { createLogger } from '../../../core/logger';
import { createNoteMutation, formatLongDateForLocale } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { showAlert } from '../../kit';
import { useCalendarConfig } from '../settings/calendarConfig';
import type { CalendarEvent } from '../store/events';
import { useCalendarStore } from '../store/useCalendar';

const logger = createLogger('calendar');
const text = textsOf('CalendarWidget');

/** For an event of a series, people choose whether the note belongs to all of them. */
function askForWhich(event: CalendarEvent, go: (isForAll: boolean) => void): void {
  // A single event continues at once, within the same call. For a series `go` waits for the
  // choice, and the cancel button never calls it, so nothing is created or attached.
  if (!event.recurrentEventId) return go(false);
  showAlert(
    text('recurringEventDialogTitle'),
    text('recurringEventDialogSubtitle'),
    [
      { text: text('recurringEventDialogThisEventOnlyOption'), onPress: () => go(false) },
      { text: text('recurringEventDialogAllEventsOption'), onPress: () => go(true) },
      { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
    ],
    { cancelable: false },
  );
}

export function useEventNotes() {
  const store = useCalendarStore();
  const [{ useTemplateForNewNote }] = useCalendarConfig();

  const create = async (event: CalendarEvent, isForAll: boolean) => {
    // The template's code is loaded only if the setting is on. Otherwise `template` is falsy and
    // the spread below adds no noteContent.
    const template =
      useTemplateForNewNote &&
      (await import('../../onboarding/microtemplates/bodies')).MeetingMicrotemplate();
    // A note for the whole series is named after the event alone, as one date wouldn't fit them
    // all.
    const note = await createNoteMutation.execute({
      label: isForAll
        ? event.summary
        : text('noteTitlePattern', {
            EVENT_TITLE: event.summary,
            FORMATTED_DATE: formatLongDateForLocale(event.startTimestamp),
          }),
      untitledNoteLabel: translate(I18NTable.NoteEditor, 'untitledNoteLabel'),
      ...(template && { noteContent: template }),
    });
    // Stops before anything is attached, and ends in the same alert as a failed creation.
    if (!note) throw new Error('The note has no id');
    store.attachNoteToEvent(event, note, isForAll);
    return note;
  };
  return {
    /** `then` gets the new note's id. */
    createNoteAndAttachToEvent: (event: CalendarEvent, then: (noteID: string) => void) =>
      askForWhich(event, (isForAll) => {
        // The error handler is the second argument, not a catch, so it reports failures of
        // `create` but not errors thrown by the caller's `then`.
        create(event, isForAll).then(then, (error) => {
          logger.error('No note for an event', error);
          showAlert(text('noteFailed'), error instanceof Error ? error.message : '');
        });
      }),
    linkNoteToEvent: (event: CalendarEvent, noteID: string, then: () => void) =>
      askForWhich(event, (isForAll) => {
        store.attachNoteToEvent(event, noteID, isForAll);
        then();
      }),
  };
}
