/** What the account holds, as the lists count it; all of it is known without a network but the attachments. */
import { MILLIS_IN_ONE_DAY } from '../../../../core/time';
import {
  gql,
  notebooksCountQuery,
  notesCountQuery,
  tagsCountQuery,
  tagsRefQueryWithPageLimit,
  userCreatedTimeQuery,
  useSubscription,
} from '../../../data';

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

const oldestNoteQuery = gql(`{
  NotesNotInTrash(orderBy: created, reverseOrder: true, pageInfo: { pageSize: 1 }) { list { id created } }
}`);
const attachmentNotesQuery = gql(`{
  SearchEx(
    query: { searchStr: "contains:attachment" }
    param: { resultSpec: [{ type: NOTE, textSearchField: ALL, maxResults: 1 }] }
  ) { results { totalResultCount } }
}`);

export function useStatistics(): Statistics {
  const created = useSubscription(userCreatedTimeQuery);
  const notes = useSubscription(notesCountQuery);
  const oldest = useSubscription(oldestNoteQuery);
  const tags = useSubscription(tagsCountQuery);
  const mostUsed = useSubscription(tagsRefQueryWithPageLimit, { order: 'DESC' });
  const attachments = useSubscription(attachmentNotesQuery);
  const notebooks = useSubscription(notebooksCountQuery);
  const [firstNote] = oldest.data ?? [];
  const [tag] = mostUsed.data ?? [];
  return {
    userCreatedDate: { value: created.data ? new Date(created.data) : undefined, loading: created.loading },
    userAgeTotalDays: {
      value: created.data ? Math.ceil((Date.now() - created.data) / MILLIS_IN_ONE_DAY) : 0,
      loading: created.loading,
    },
    notesCount: { value: notes.data, loading: notes.loading },
    oldestNote: {
      value: firstNote && { id: firstNote.id, date: new Date(firstNote.created) },
      loading: oldest.loading,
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
