import type { MembershipPrivilege } from '../../data/schemaEnums.generated';
import type { Contact } from '../contacts';

/** An invitation as it was written. */
export interface Draft {
  selectedContacts: readonly Contact[];
  privilege: MembershipPrivilege;
  message: string;
  /** Under which the message is kept until it is sent. */
  formKey: string;
}
