import { isNeededInSpace, Level } from '../../../protocol/rights';
import { standardCompare } from '../../data';
import { MembershipPrivilege } from '../../data/schemaEnums.generated';
import type { Membership } from './documents';

export interface Person {
  id: string;
  label: string | null;
  photoUrl: string | null;
  email: string | null;
}
export interface AccessRow {
  recipient: Person;
  isMe: boolean;
  /** Nothing for the owner, who has all rights. */
  membership?: Membership;
  /** Access comes with what the shared thing lies in, and is changed there. */
  isInherited: boolean;
}
interface Given {
  memberships: readonly Membership[];
  inherited?: readonly Membership[];
  owner?: Person | null;
  myID?: string | null;
}

const order: readonly string[] = [
  MembershipPrivilege.Read,
  MembershipPrivilege.Edit,
  MembershipPrivilege.Manage,
];
/** An invitation gives nothing before it is accepted. */
const strength = ({ hasAccepted, privilege }: Membership) => (hasAccepted ? order.indexOf(privilege) : -1);
const isPending = ({ membership }: AccessRow) => membership?.hasAccepted === false;

/** Who was just invited has access, even if the device doesn't know the name yet. */
const nobodyKnown = { label: null, photoUrl: null, email: null };

/** Everybody once: the user first, then those who have access, then those who are invited. */
export function accessRows({ memberships, inherited = [], owner, myID }: Given): AccessRow[] {
  const rows = new Map<string, AccessRow>();
  const add = (all: readonly Membership[], isInherited: boolean) => {
    for (const membership of all) {
      const { recipientIsMe } = membership;
      const recipient = membership.recipient ?? { ...nobodyKnown, id: membership.id };
      if (recipient.id === owner?.id) continue;
      const known = rows.get(recipient.id)?.membership;
      // The stronger right is the one that counts.
      if (known && strength(known) >= strength(membership)) continue;
      const isMe = recipientIsMe || recipient.id === myID;
      rows.set(recipient.id, { recipient, isMe, membership, isInherited });
    }
  };
  if (owner) rows.set(owner.id, { recipient: owner, isMe: owner.id === myID, isInherited: false });
  add(memberships, false);
  add(inherited, true);
  const name = ({ recipient }: AccessRow) => recipient.label || recipient.email || '';
  return [...rows.values()].sort(
    (a, b) =>
      Number(b.isMe) - Number(a.isMe) ||
      Number(isPending(a)) - Number(isPending(b)) ||
      standardCompare(name(a), name(b)),
  );
}

const levelOf = ({ hasAccepted, privilege }: Membership): number =>
  hasAccepted ? Level[privilege] : Level.NONE;
/** Whether the others in a space need this person, who is the only one who can manage it. */
export const isLastManager = (membership: Membership, all: readonly Membership[]): boolean =>
  isNeededInSpace(levelOf(membership), all.filter((one) => one !== membership).map(levelOf));
