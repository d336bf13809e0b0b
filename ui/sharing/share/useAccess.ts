import { useMemo } from 'react';
import { VAULT_USER_CONTEXT } from '../../../protocol/ids';
import {
  notebookMembershipQuery,
  noteMembershipQuery,
  otherUsersProfileQuery,
  ShareItemType,
  spaceMembershipQuery,
  userProfileIdQuery,
  useSubscription,
} from '../../data';
import { accessRows } from './accessRows';
import { type Membership, notebookSurroundingsQuery, noteSurroundingsQuery } from './documents';

interface Place {
  memberships?: readonly Membership[];
  parent?: Place | null;
}

const queries = {
  [ShareItemType.Note]: noteMembershipQuery,
  [ShareItemType.Notebook]: notebookMembershipQuery,
  [ShareItemType.Space]: spaceMembershipQuery,
};
export const useMemberships = (id: string, shareItemType: ShareItemType) =>
  useSubscription(queries[shareItemType], { id });

/** Who has access to a thing: its owner, those who were invited, and those who have access to what it lies in. */
export function useAccess(id: string, shareItemType: ShareItemType) {
  const direct = useMemberships(id, shareItemType);
  const { data: myID } = useSubscription(userProfileIdQuery);
  const note = useSubscription(noteSurroundingsQuery, { id }, { skip: shareItemType !== ShareItemType.Note });
  const notebook = useSubscription(
    notebookSurroundingsQuery,
    { id },
    { skip: shareItemType !== ShareItemType.Notebook },
  );
  // The author of a note in another person's notebook doesn't own it.
  const creator = (note.data ?? notebook.data)?.creator;
  const ownerID = note.data?.owner ? `Profile:USR:${note.data.owner}` : (creator?.id ?? '');
  const owner = useSubscription(otherUsersProfileQuery, { id: ownerID }, { skip: !ownerID });
  const place: Place | null | undefined = note.data?.parent ?? notebook.data?.parent;
  // In a business, creators have only the rights that their memberships give them. For a note that is shared alone, the
  // memberships of its notebook aren't known.
  const isBusiness = (note.data ?? notebook.data)?.syncContexts?.includes(VAULT_USER_CONTEXT) ?? false;
  const isOwned = !isBusiness || (note.data !== undefined && !place);
  const rows = useMemo(() => {
    if (!direct.data) return undefined;
    const inherited = [place, place?.parent].flatMap((each) => each?.memberships ?? []);
    const known = isOwned ? (owner.data ?? creator) : null;
    return accessRows({ memberships: direct.data, inherited, owner: known, myID });
  }, [direct.data, place, isOwned, owner.data, creator, myID]);
  const isLoading = note.loading || notebook.loading || owner.loading;
  return {
    rows: isLoading ? undefined : rows,
    memberships: direct.data ?? [],
    /** Whether somebody must remain who can manage it: without a manager, nobody could share it any more. */
    needsManager:
      shareItemType === ShareItemType.Space || (notebook.data !== undefined && !isOwned && !place),
    error: direct.error,
  };
}
