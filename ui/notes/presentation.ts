import { dateIsToday } from '../data/dates';
import { formatDateToNoteListStyleRelative } from '../data/dateTexts';
import type { NoteRow } from '../data/documents';
import { NoteListPreviewEnabledElements as Element } from '../data/preferences/options';
import { nameBefore, nameOf } from './untitled';

/** What every layout of a note row draws. */
export interface RowPresentation {
  title: string;
  date: string | null;
  imageOrTextEnabled: boolean;
  /** Absent while it loads, null when the row shows none. */
  snippetContent?: string | null;
  resourceURL: string | null;
  reminderTime: number | null;
  isReminderExist: boolean;
  isReminderDone: boolean;
  isDueTodayReminder: boolean;
  isShared: boolean;
  isShortcut: boolean;
  /** New tasks go to this note. */
  isDefaultTaskNote: boolean;
  tasksCompleted: number;
  tasksTotal: number;
  tags: readonly { label: string }[];
  highlightTerms: readonly string[];
}

export const isImageOrTextEnabled = (enabledElements: number): boolean =>
  (enabledElements & (Element.BodyText | Element.Images)) !== 0;

/** So long are the beginnings of texts that the service sends, cut wherever that falls. */
const snippetLength = 160;
const endingWithAWord = (snippet: string) =>
  snippet.length < snippetLength ? snippet : `${snippet.replace(/(?:\s+·)*\s+\S*$/, '')} …`;

/** The same lists each time, so that rows without tags or terms aren't drawn again for them. */
const noTags: readonly { label: string }[] = [];
const noTerms: readonly string[] = [];

const dates: readonly ((note: NoteRow) => number | null)[] = [
  (note) => note.created,
  (note) => note.updated,
  (note) => note.deleted ?? note.updated,
];
const dateText = (time: number | null | undefined) => (time ? formatDateToNoteListStyleRelative(time) : null);

/** A row shows what the list knows until the note itself is there. */
export function presentationOf(
  item: { label?: string; updated?: number },
  note: NoteRow | undefined,
  enabledElements: number,
  dateType: number,
  highlightTerms = noTerms,
): RowPresentation {
  const basis = {
    title: nameBefore(item.label),
    date: dateText(item.updated),
    imageOrTextEnabled: isImageOrTextEnabled(enabledElements),
    resourceURL: null,
    reminderTime: null,
    isReminderExist: false,
    isReminderDone: false,
    isDueTodayReminder: false,
    isShared: false,
    isShortcut: false,
    isDefaultTaskNote: false,
    tasksCompleted: 0,
    tasksTotal: 0,
    tags: noTags,
    highlightTerms,
  };
  if (!note) return basis;
  const { Reminder, Share } = note.Attributes;
  // A reminder without a date is stored with the time 0.
  const reminderTime = Reminder?.reminderTime || null;
  const isReminderDone = Reminder?.reminderDoneTime != null;
  // A search shows passages, which may begin anywhere.
  const { title, snippet } = nameOf({
    ...note,
    isUntitled: note.isUntitled && highlightTerms.length === 0,
    snippet: endingWithAWord(note.snippet ?? ''),
  });
  return {
    ...basis,
    title,
    date: dateText(dates[dateType]?.(note)),
    snippetContent: (enabledElements & Element.BodyText && snippet) || null,
    resourceURL: (enabledElements & Element.Images && note.thumbnailUrl) || null,
    reminderTime,
    isReminderExist: Reminder?.reminderOrder != null,
    isReminderDone,
    isDueTodayReminder: !isReminderDone && reminderTime !== null && dateIsToday(reminderTime),
    isShared: Share?.shareDate != null || note.shareCount > 1,
    isShortcut: note.shortcut != null,
    isDefaultTaskNote: note.taskUserSettingsForDefaultNote != null,
    tasksCompleted: note.tasksCompleted?.count ?? 0,
    tasksTotal: note.tasksTotal?.count ?? 0,
    tags: enabledElements & Element.Tags && note.tags.length ? note.tags : noTags,
  };
}
