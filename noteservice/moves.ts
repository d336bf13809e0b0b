/**
 * What becomes of the rights to a business's notebook when it changes its place. An invitation goes with the notebook:
 * "Who has access" shows it there, and whoever manages the notebook can end it. All other rights belong to the place. In a
 * space its members have them, elsewhere whoever has made the notebook, has taken it there, or has joined it while it was
 * published.
 */
import { TSharedNotebookPrivilegeLevel } from '../protocol/service';
import type { Desk, ShareRecord, SpaceRecord } from './desk';
import type { NotebookRecord } from './library';

/** What people have given to themselves, instead of being invited by somebody. */
const ownShares = (desk: Desk, { guid }: NotebookRecord): ShareRecord[] =>
  [...desk.shares()].filter(({ notebookGuid, person, sharer }) => {
    const user = notebookGuid === guid && desk.people.user(sharer);
    return user && desk.people.ofUser(user).id === person;
  });

/** Moves a notebook into a space, or out of its own. Then it belongs to the caller. */
export function moveNotebook(desk: Desk, notebook: NotebookRecord, to: string | null): void {
  const { library, people, actor } = desk;
  const { workspaceGuid: from, published: _, businessNotebook: __, ...rest } = notebook;
  const space = library.table<SpaceRecord>('workspace').get(from ?? '');
  const members = Object.keys(space?.members ?? {}).flatMap((id) => people.user(Number(id)) ?? []);
  const losing = members.filter(({ id }) => id !== actor.id).map((user) => people.ofUser(user).id);
  const ended = ownShares(desk, notebook);
  library.commit(() => {
    if (to) return desk.withdraw({ ...rest, workspaceGuid: to }, ended, losing);
    const taker = people.ofUser(actor).id;
    const share = desk.share(notebook.guid!, taker, TSharedNotebookPrivilegeLevel.FULL_ACCESS);
    library.put('share', share.globalId, { ...share, sharer: actor.id });
    const others = ended.filter(({ person }) => person !== taker);
    desk.withdraw(rest, others, losing);
  });
}

/** Ends what somebody could do with a notebook as a member of its space. */
export function leaveNotebook(desk: Desk, notebook: NotebookRecord, person: number): void {
  // Older versions gave a share to whoever made a notebook in a space.
  const ended = ownShares(desk, notebook).filter((share) => share.person === person);
  desk.withdraw(notebook, ended, [person]);
}
