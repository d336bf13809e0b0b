/** The note that people have at the end of their first run. */
import { isDiskError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { createNoteMutation, formatDateNumeric, timeout } from '../../data';
import { I18NTable, type TextKey, textsOf, translate } from '../../i18n';
import { showAlert } from '../../kit';
import { TemplatePickers } from './choices';

const logger = createLogger('onboarding');
const text = textsOf('PersonalizationOnboarding');
const LONGEST_WAIT_MS = 3500;

/**
 * A template without an entry here gets an empty title from `titleFor`.
 */
const titles: Partial<Record<TemplatePickers, TextKey<'PersonalizationOnboarding'>>> = {
  [TemplatePickers.MEETING_NOTE]: 'meetingNoteLabel',
  [TemplatePickers.PROJECT_PLAN]: 'projectPlanNoteLabel',
  [TemplatePickers.TODO]: 'todoListNoteLabel',
  [TemplatePickers.CLASS_NOTES]: 'classNoteLabel',
  [TemplatePickers.RESEARCH]: 'researchNoteLabel',
  [TemplatePickers.TIME_MANAGEMENT]: 'studyPlannerNoteLabel',
  [TemplatePickers.WRITING]: 'writeNoteLabel',
  [TemplatePickers.PLANNING]: 'taskPlannerNoteLabel',
  [TemplatePickers.ORGANIZING]: 'organizingNoteLabel',
};
export function titleFor(template: TemplatePickers): string {
  const key = titles[template];
  return key ? text(key, { DATE: formatDateNumeric(Date.now()) }) : '';
}

/** Answers the note's id, or nothing if that fails or takes too long. A note that comes later is handed to `onLate`. */
export async function createFirstNote({
  onLate,
  ...note
}: {
  label: string;
  noteContent?: string;
  onLate?: (id: string) => void;
}): Promise<string | null> {
  // Set by the timer and read when the note arrives. A note made after 2 seconds wins the race and
  // goes to the caller alone. One made after 5 finds the flag set and goes to `onLate`, as the
  // caller has had null since 3.5 seconds.
  let isLate = false;
  const creating = createNoteMutation
    .execute({ ...note, untitledNoteLabel: textsOf('NoteEditor')('untitledNoteLabel') })
    .then((id) => {
      if (isLate && id) onLate?.(id);
      return id;
    });
  const waiting = timeout(() => {
    isLate = true;
    return undefined;
  }, LONGEST_WAIT_MS);
  try {
    // The race doesn't stop the creation when the wait is over, so the note may still come to
    // exist.
    const id = await Promise.race([creating, waiting]);
    if (isLate) logger.error('Personalized note template creation timed out');
    return id ?? null;
  } catch (error) {
    logger.error('Error creating note in onboarding', error);
    // People are told of disk errors only. Other failures are just logged, and the caller gets
    // null for both.
    if (isDiskError(error)) showAlert(translate(I18NTable.NotebookSettings, 'storageFullTitle'));
    return null;
  }
}
