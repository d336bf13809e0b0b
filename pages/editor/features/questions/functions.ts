/*
 * Passes the host's replies to the one `answer` of the open questions, which finds the question by
 * its id.
 */
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';

/**
 * `answer` is an arrow function, so it still works when taken from its object.
 */
export function questionFunctions({ questions: { answer } }: Editor) {
  return {
    resolveAlert: answer,
    resolveToast: answer,
    resolveForm: answer,
    resolveOptionsPopup: answer,
    resolveDueDatePicker: answer,
    resolveReminderPicker: answer,
    resolveCalendarEventParticipants: () => {},
    resolveCalendarFullView: () => {},
    resolveUseGoogleDriveData: (data) => answer(data.correlationId, data),
  } satisfies Partial<PageFunctions>;
}
