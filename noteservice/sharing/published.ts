/** Notebooks that are published to a business. Every member can find and join them. */
import { type TNotebook, TRecipientStatus } from '../../protocol/service';
import { type Desk, Level } from '../desk';
import { denied } from '../failures';
import type { NotebookRecord } from '../library';

const notebooksOf = (desk: Desk): NotebookRecord[] => {
  if (!desk.isBusiness) throw denied('authenticationToken');
  return [...desk.library.table<NotebookRecord>('notebook').values()].filter(({ backs }) => !backs);
};
const isPublished = ({ published, workspaceGuid }: NotebookRecord) => published === true && !workspaceGuid;

export const listPublished = (desk: Desk): TNotebook[] =>
  notebooksOf(desk)
    .filter(isPublished)
    .map((notebook) => ({
      ...desk.showNotebook(notebook),
      ...(desk.levelOfNotebook(notebook) === Level.NONE && {
        recipientSettings: { recipientStatus: TRecipientStatus.NOT_IN_MY_LIST },
      }),
    }));

/** The number of notes in each notebook that the caller sees or may join. */
export function countNotes(desk: Desk): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const notebook of notebooksOf(desk))
    if (isPublished(notebook) || desk.levelOfNotebook(notebook) > Level.NONE)
      counts[notebook.guid!] = desk.library.notesIn(notebook.guid!).filter((note) => !note.deleted).length;
  return counts;
}

/** Adds a published notebook to the caller's list, with the privilege with which it was published. */
export function joinPublished(desk: Desk, guid: string): void {
  const notebook = desk.library.notebook(guid);
  if (!desk.isBusiness || !isPublished(notebook) || desk.levelOfNotebook(notebook) > Level.NONE) return;
  desk.share(guid, desk.people.ofUser(desk.actor).id, notebook.businessNotebook?.privilege ?? 0);
}
