/** Finds out which notes a search means, by the grammar that the app and the service share. */
import {
  foldWords,
  holdsWords,
  SearchPrefix,
  type SearchToken,
  termsOf,
  timeRangeOf,
} from '../../protocol/search';
import type { TTag } from '../../protocol/service';
import type { Desk } from '../desk';
import type { NoteRecord } from '../library';
import type { Service } from '../service';
import { documentOf, taskContentsOf, taskTextOf } from './documents';

/**
 * Each term becomes one of these before any note is looked at, so a range of dates is worked out
 * once and not for each note.
 */
type Test = (note: NoteRecord) => boolean;

/** Compares names regardless of capitals and accents. An asterisk stands for the rest of a name. */
const isNamed = (name: string | null | undefined, wanted: string): boolean => {
  if (!name) return false;
  // Only the end is trimmed, so `trips*` may go on with further letters or words. Without an
  // asterisk the space is put back and the name has to end there: `tag:to` doesn't find `to do`.
  const [folded, searched] = [foldWords(name), foldWords(wanted).trimEnd()];
  return wanted.endsWith('*') ? folded.startsWith(searched) : folded === `${searched} `;
};

/** All words are looked for in one note before the next, so its tasks are read only once. */
function lastOf<T>(read: (note: NoteRecord) => T): (note: NoteRecord) => T {
  // A replaced record is read afresh, but tasks that change while the same record is asked for
  // again go unnoticed, so this must not outlive a search.
  let last: { note: NoteRecord; value: T } | undefined;
  return (note) => {
    if (last?.note !== note) last = { note, value: read(note) };
    return last.value;
  };
}
const readTasks = (service: Service) => ({
  textOf: lastOf((note) => taskTextOf(service, note)),
  contentsOf: lastOf((note) => taskContentsOf(service, note)),
});

function testOf(tasks: ReturnType<typeof readTasks>, desk: Desk, { prefix, value }: SearchToken): Test {
  const { library } = desk;
  /** A shared notebook comes with its tags, a singly shared note doesn't. */
  const tagsOf = ({ tagGuids }: NoteRecord) => (desk.guest && !desk.guest.notebook ? [] : tagGuids);
  // Undefined for a missing user and for 0, so that the author can fall back on the name stored
  // with the note.
  const nameOf = (userID: number | null | undefined) => (userID ? desk.people.user(userID)?.name : undefined);
  const date = (read: (note: NoteRecord) => number | null | undefined): Test => {
    // The asterisk asks whether there is a date at all; 0 counts as none.
    if (value === '*') return (note) => Boolean(read(note));
    const { from, to } = timeRangeOf(value, library.now());
    return (note) => {
      const time = read(note);
      // The start belongs to the range, the end doesn't. A missing date is refused first: with an
      // open start, null would compare as 0 and lie before the end.
      return Boolean(time) && (from === null || time! >= from) && (to === null || time! < to);
    };
  };
  const attribute =
    (read: (note: NoteRecord) => string | null | undefined): Test =>
    (note) =>
      isNamed(read(note), value);

  // Compares exactly, capitals included. An empty word never reaches the comparison of beginnings,
  // so `*` doesn't find notes without a space or creator.
  const isWanted = (word: string) =>
    word !== '' && value.endsWith('*') ? word.startsWith(value.slice(0, -1)) : word === value;

  switch (prefix) {
    case SearchPrefix.TITLE:
      return (note) => holdsWords(documentOf(library, note).title, value);
    case SearchPrefix.NOTEBOOK:
      return attribute((note) => desk.placeOf(note).notebook?.name);
    case SearchPrefix.NOTEBOOK_GUID:
      return ({ notebookGuid }) => isWanted(notebookGuid);
    case SearchPrefix.STACK:
      return attribute((note) => desk.placeOf(note).stack);
    case SearchPrefix.SPACE:
      return attribute((note) => desk.placeOf(note).space?.name);
    case SearchPrefix.SPACE_GUID:
      return (note) => isWanted(desk.placeOf(note).space?.guid ?? '');
    case SearchPrefix.TAG:
      return (note) =>
        tagsOf(note).some((guid) => isNamed(library.table<TTag>('tag').get(guid)?.name, value));
    case SearchPrefix.TAG_GUID:
      return (note) => tagsOf(note).some(isWanted);
    case SearchPrefix.AUTHOR:
      return attribute(({ attributes }) => nameOf(attributes.creatorId) ?? attributes.author);
    case SearchPrefix.CREATOR:
      return ({ attributes }) => isWanted(String(attributes.creatorId ?? ''));
    case SearchPrefix.SHARED_BY:
      // The value is a user's number and has to be equal; an asterisk has no effect. Either the
      // note itself or its whole notebook may have been shared.
      return ({ guid, notebookGuid }) =>
        desk.sharesOf(guid).some(({ sharer }) => String(sharer) === value) ||
        [...desk.shares()].some(
          (share) => share.notebookGuid === notebookGuid && String(share.sharer) === value,
        );
    case SearchPrefix.CONTAINS:
      return (note) => [...documentOf(library, note).contents, ...tasks.contentsOf(note)].some(isWanted);
    case SearchPrefix.RESOURCE:
      return (note) => documentOf(library, note).mimes.some(isWanted);
    case SearchPrefix.SOURCE:
      // A source that begins with the value matches, with or without an asterisk.
      return ({ attributes }) => attributes.source?.startsWith(value.replace(/\*$/, '')) ?? false;
    case SearchPrefix.CREATED:
      return date(({ created }) => created);
    case SearchPrefix.UPDATED:
      return date(({ updated }) => updated);
    case SearchPrefix.REMINDER_ORDER:
      return date(({ attributes }) => attributes.reminderOrder);
    case SearchPrefix.REMINDER_TIME:
      return date(({ attributes }) => attributes.reminderTime);
    case SearchPrefix.REMINDER_DONE_TIME:
      return date(({ attributes }) => attributes.reminderDoneTime);
    case SearchPrefix.IN_TRASH:
      return ({ deleted }) => deleted !== null;
    default:
      // A quoted phrase has to be wholly in the text or wholly in the tasks, which are read only
      // when the text lacks it.
      return (note) =>
        holdsWords(documentOf(library, note).text, value) || holdsWords(tasks.textOf(note), value);
  }
}

interface Matcher {
  test: Test;
  /** The plain words, by which results are ranked. */
  words: string[];
  /**
   * Makes the search look among deleted notes instead of the others.
   */
  isInTrash: boolean;
}
export function matcherOf(service: Service, desk: Desk, text: string): Matcher {
  const { isAny, terms } = termsOf(text);
  const tasks = readTasks(service);
  const tests = terms.map(({ isExcluded, ...token }): Test => {
    const test = testOf(tasks, desk, token);
    // A note that lacks the date, tag or name altogether passes an excluded term.
    return isExcluded ? (note) => !test(note) : test;
  });
  // Without terms every note matches, even if any one would do, where `some` alone would find
  // none.
  return {
    test: (note) =>
      tests.length === 0 || (isAny ? tests.some((test) => test(note)) : tests.every((test) => test(note))),
    words: terms.filter(({ prefix, isExcluded }) => !prefix && !isExcluded).map(({ value }) => value),
    isInTrash: terms.some(({ prefix, isExcluded }) => prefix === SearchPrefix.IN_TRASH && !isExcluded),
  };
}
