/** What the account holds, as the lists count it; all of it is known without a network but the attachments. */
import { MILLIS_IN_ONE_DAY } from '../../../../core/time';
import {
  everyItem,
  getCurrentUserQuery,
  gql,
  notebooksCountQuery,
  tagsCountQuery,
  tagsRefQueryWithPageLimit,
  userCreatedTimeQuery,
  useSubscription,
} from '../../../data';

/**
 * The value can be missing after loading too: an account without notes has no oldest one. Readers
 * therefore check both fields.
 */
export interface StatValue<T> {
  value?: T;
  loading: boolean;
}
export interface Statistics {
  userCreatedDate: StatValue<Date>;
  userAgeTotalDays: StatValue<number>;
  notesCount: StatValue<number>;
  oldestNote: StatValue<{ id: string; date: Date }>;
  tagCount: StatValue<number>;
  mostUsedTag: StatValue<{ id: string; tag: string }>;
  attachmentNotesCount: StatValue<number>;
  notebookCount: StatValue<number>;
}

/**
 * The order matters, as useStatistics takes the first own note in this list for the oldest. Owner,
 * isExternal and creator are fetched to tell own notes from others.
 */
const notesQuery = gql(`{
  NotesNotInTrash(orderBy: created, reverseOrder: true, ${everyItem}) {
    list { id created owner isExternal creator { id } }
  }
}`);
/**
 * The total is all that is read from the answer, so a single result is enough to ask for.
 */
const foundNotesCountQuery = gql(`query ($text: String!) {
  SearchEx(
    query: { searchStr: $text }
    param: { resultSpec: [{ type: NOTE, textSearchField: ALL, maxResults: 1 }] }
  ) { results { totalResultCount } }
}`);

/**
 * Every source keeps its own loading flag, so a slow one doesn't hold back the cards of the
 * others.
 */
export function useStatistics(): Statistics {
  const created = useSubscription(userCreatedTimeQuery);
  const { data: userID } = useSubscription(getCurrentUserQuery);
  const notes = useSubscription(notesQuery);
  const tags = useSubscription(tagsCountQuery);
  const mostUsed = useSubscription(tagsRefQueryWithPageLimit, { order: 'DESC' });
  // Skipped until the user's ID is known, since the search text would otherwise contain the word
  // undefined.
  const attachments = useSubscription(
    foundNotesCountQuery,
    { text: `contains:attachment creatorID:${userID}` },
    { skip: !userID },
  );
  const notebooks = useSubscription(notebooksCountQuery);
  // Stays undefined, not empty, as long as there are no notes data. The owner is made a string
  // because a strict comparison of a number with the ID would fail.
  const ownNotes = notes.data?.filter(
    ({ owner, isExternal, creator }) =>
      String(owner) === userID ||
      // In a business, all notes have the same owner, so their creators tell whose they are.
      (!isExternal && creator?.id === `Profile:USR:${userID}`),
  );
  // Taking the first of an empty list gives undefined, so without own notes there is no oldest
  // note. The tag below works the same way.
  const [firstNote] = ownNotes ?? [];
  const [tag] = mostUsed.data ?? [];
  // A day that has begun counts as a whole one: 14 days and an hour make an age of 15, which is
  // enough for the average in statCards. Without a creation time the age is 0, not undefined. The
  // most used tag counts as loading until both tag queries are done.
  return {
    userCreatedDate: { value: created.data ? new Date(created.data) : undefined, loading: created.loading },
    userAgeTotalDays: {
      value: created.data ? Math.ceil((Date.now() - created.data) / MILLIS_IN_ONE_DAY) : 0,
      loading: created.loading,
    },
    notesCount: { value: ownNotes?.length, loading: notes.loading },
    oldestNote: {
      value: firstNote && { id: firstNote.id, date: new Date(firstNote.created) },
      loading: notes.loading,
    },
    tagCount: { value: tags.data, loading: tags.loading },
    mostUsedTag: {
      value: tag && { id: tag.id, tag: tag.label },
      loading: tags.loading || mostUsed.loading,
    },
    attachmentNotesCount: {
      value: attachments.data?.[0]?.totalResultCount,
      loading: attachments.loading,
    },
    notebookCount: { value: notebooks.data, loading: notebooks.loading },
  };
}
