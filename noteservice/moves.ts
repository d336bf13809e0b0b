/**
 * What becomes of the rights to a business's notebook when it changes its place. Those with whom it is shared keep them:
 * "Who has access" shows them there, and whoever manages the notebook can end that. All other rights belong to the place.
 * In a space its members have them, who may have made the notebook or brought it along; where it is published, all who
 * have joined it.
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
  const own = ownShares(desk, notebook);
  const put = (share: ShareRecord) =>
    library.put('share', share.globalId, { ...share, sharer: actor.id } satisfies ShareRecord);
  library.commit(() => {
    if (to) {
      // Whose notebook it was shares it with the space from now on, unless they have brought it there themselves.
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
