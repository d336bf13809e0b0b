/*
 * Turns the statistics into a list of cards in a fixed order and leaves out those with nothing to
 * tell. Each entry is either a card or a falsy value, and the falsy ones are filtered out at the
 * end. Dates, counts of notes and notebooks keep a place while they load; the average, tags and
 * attachments appear once they are known, as they may turn out to be absent. Buttons call the
 * actions passed in, so nothing here depends on navigation.
 */
import { formatLongDateForLocale } from '../../../data/dateTexts';
import { getSystemLocale, textsOf } from '../../../i18n';
import type { Statistics, StatValue } from './statistics';

const text = textsOf('UserActivity');

/**
 * A loading card has its stat filled in too, but StatsCard shows a placeholder instead. Without a
 * buttonTitle no button is drawn, and onPress goes unused.
 */
export interface StatData {
  /** One stretch is marked as the highlight. */
  stat: string;
  buttonTitle?: string;
  onPress?: () => void;
  loading?: boolean;
}
/**
 * Some of these are handed to cards as bare functions, so an implementation must not rely on this.
 */
export interface StatActions {
  showNote(id: string): void;
  showTags(): void;
  showTag(id: string, label: string): void;
  showAttachments(): void;
  showNotes(): void;
  showNotebooks(): void;
}

const DAYS_IN_A_WEEK = 7;
/** In its first days an account has no habits. */
const FEWEST_DAYS_FOR_AVERAGE = 14;

/** Notes a week. */
export function calculateAverageNotesPerDay(
  notesCount: StatValue<number>,
  userAgeTotalDays: StatValue<number>,
): StatValue<number> {
  // Days of 0 or undefined are returned as they are, which avoids a division by zero. Otherwise 10
  // notes in 35 days give 10 / (35 / 7) = 2.
  const days = userAgeTotalDays.value;
  return {
    value: days ? (notesCount.value ?? 0) / (days / DAYS_IN_A_WEEK) : days,
    loading: notesCount.loading && userAgeTotalDays.loading,
  };
}

/**
 * Cards are built while their dates may still be loading, so a missing date has to be accepted.
 */
const dateOf = (date?: Date): string => (date ? formatLongDateForLocale(date) : '');
/**
 * Grouping and the decimal sign follow the system's locale. An undefined count is written as zero.
 */
const numberOf = (value = 0): string => value.toLocaleString(getSystemLocale(), { maximumFractionDigits: 1 });

/** What there is to tell, in this order. */
export function statCards(stats: Statistics, actions: StatActions): StatData[] {
  const { userCreatedDate, userAgeTotalDays, notesCount, oldestNote, notebookCount } = stats;
  const { tagCount, mostUsedTag, attachmentNotesCount } = stats;
  const average = calculateAverageNotesPerDay(notesCount, userAgeTotalDays);
  // Both numbers have to be there, as one alone gives no average.
  const isAverageKnown = !notesCount.loading && !userAgeTotalDays.loading;
  const note = oldestNote.value;
  // Being a constant, it stays narrowed by the check on its tag, so the button's callback can read
  // it without checking again.
  const tag = mostUsedTag.value;
  const cards: (StatData | false | undefined)[] = [
    {
      stat: text('joinedQuilldexOn', { DATE: dateOf(userCreatedDate.value) }),
      loading: userCreatedDate.loading,
    },
    (oldestNote.loading || note) && {
      stat: text('oldestNote', { DATE: dateOf(note?.date) }),
      buttonTitle: text('seeNote'),
      // The card also exists while the note is loading, and then a press does nothing.
      onPress: () => note && actions.showNote(note.id),
      loading: oldestNote.loading,
    },
    isAverageKnown &&
      (average.value ?? 0) > 1 &&
      (userAgeTotalDays.value ?? 0) > FEWEST_DAYS_FOR_AVERAGE && {
        stat: text('averageWeekNotes', { N: numberOf(average.value) }),
      },
    !tagCount.loading &&
      (tagCount.value ?? 0) > 0 && {
        stat: text('createdTags', { N: tagCount.value }),
        buttonTitle: text('seeTags'),
        onPress: actions.showTags,
      },
    !mostUsedTag.loading &&
      !!tag?.tag && {
        stat: text('mostUsedTag', { TAG: tag.tag }),
        buttonTitle: text('seeTag'),
        onPress: () => actions.showTag(tag.id, tag.tag),
      },
    !attachmentNotesCount.loading &&
      (attachmentNotesCount.value ?? 0) > 0 && {
        stat: text('addedAttachementsToNotes', { N: numberOf(attachmentNotesCount.value) }),
        buttonTitle: text('seeNotes'),
        onPress: actions.showAttachments,
      },
    (notesCount.loading || !!notesCount.value) && {
      stat: text('createdNotes', { N: numberOf(notesCount.value) }),
      buttonTitle: text('seeNotes'),
      onPress: actions.showNotes,
      loading: notesCount.loading,
    },
    {
      stat: text('createdNotebooks', { N: numberOf(notebookCount.value) }),
      buttonTitle: text('seeNotebooks'),
      onPress: actions.showNotebooks,
      loading: notebookCount.loading,
    },
  ];
  // The check narrows the type as well, from optional entries to StatData.
  return cards.filter((card) => !!card);
}
