import type { NamedNote } from '../../qdml';
import { dateIsToday } from '../data/dates';
import { formatDateToNoteListStyleRelative } from '../data/dateTexts';
import type { NoteRow } from '../data/documents';
import { nameAbovePreview, nameBefore, nameOf } from '../data/noteNames';
import { NoteListPreviewEnabledElements as Element } from '../data/preferences/options';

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

/** The length of the previews that the service sends. They may end in the middle of a word. */
const snippetLength = 160;
/** The ellipsis never stands alone on the last line. */
const endingWithAWord = (snippet: string) =>
  snippet.length < snippetLength ? snippet : `${snippet.replace(/(?:\s+·)*\s+\S*$/, '')}\u00a0…`;

/** Always the same lists, so that rows without tags or search terms aren't redrawn for them. */
const noTags: readonly { label: string }[] = [];
const noTerms: readonly string[] = [];

const dates: readonly ((note: NoteRow) => number | null)[] = [
  (note) => note.created,
  (note) => note.updated,
  (note) => note.deleted ?? note.updated,
];
const dateText = (time: number | null | undefined) => (time ? formatDateToNoteListStyleRelative(time) : null);

/** Removes a note's name from a passage that begins with it, or with a part of it. */
const withoutName = (passage: string, name: string): string => {
  const [, start] = /^(.+)\s…$/.exec(name) ?? [];
  if (start && passage.startsWith(start)) return passage.slice(start.length).trimStart();
  const [first = '', ...others] = passage.split(' · ');
  const [, end] = /^…\s*(.+)/.exec(first) ?? [];
  return first === name || (end && name.endsWith(end)) ? others.join(' · ') : passage;
};

/**
 * Until the note itself is loaded, a row shows what the list knows. During a search, the snippet is the passage that
 * matches, and `named` tells the name of a note without a title.
 */
export function presentationOf(
  item: { label?: string; updated?: number },
  note: NoteRow | undefined,
  enabledElements: number,
  dateType: number,
  highlightTerms = noTerms,
  named?: NamedNote,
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
  const shown = { ...note, snippet: endingWithAWord(note.snippet ?? '') };
  const isPassage = note.isUntitled && highlightTerms.length > 0;
  if (isPassage && !named) return { ...basis, title: '' };
  const called = enabledElements & Element.BodyText ? nameAbovePreview : nameOf;
  const { title, snippet } = called(isPassage ? named! : shown);
  return {
    ...basis,
    title,
    date: dateText(dates[dateType]?.(note)),
    snippetContent:
      (enabledElements & Element.BodyText && (isPassage ? withoutName(shown.snippet, title) : snippet)) ||
      null,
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
