/**
 * What happens to people's rights when a notebook of a business moves. People with whom it is shared keep theirs: "Who has
 * access" still lists them, and whoever manages the notebook can remove them. All other rights come from the place: in a
 * space, its members have them, including whoever created the notebook or brought it along; where it is published, everybody
 * who has joined it.
 */
import { TSharedNotebookPrivilegeLevel } from '../../protocol/service';
import type { Desk, ShareRecord, SpaceRecord } from '../desk';
import type { NotebookRecord } from '../library';

/** Shares that people got by joining, and not by an invitation. */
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
  const own = ownShares(desk, notebook);
  const put = (share: ShareRecord) =>
    library.put('share', share.globalId, { ...share, sharer: actor.id } satisfies ShareRecord);
  library.commit(() => {
    if (to) {
      // The owner now shares the notebook with the space, unless they have moved it there themselves.
      const isOwner = ({ sharer }: ShareRecord) =>
        !from && sharer !== actor.id && sharer === (notebook.keeper ?? notebook.creator);
      for (const share of own.filter(isOwner)) put(share);
      const ended = own.filter((share) => !isOwner(share));
      return desk.withdraw({ ...rest, workspaceGuid: to }, ended, losing);
    }
    const taker = people.ofUser(actor).id;
    put(desk.share(notebook.guid!, taker, TSharedNotebookPrivilegeLevel.FULL_ACCESS));
    const others = own.filter(({ person }) => person !== taker);
    desk.withdraw({ ...rest, keeper: actor.id }, others, losing);
  });
}
