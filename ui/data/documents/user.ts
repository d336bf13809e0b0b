import { gql } from '../client';
import type { UserServiceLevel } from '../schemaEnums.generated';
import type { ById, ListResultWithLabel } from './shapes';

export const userIDAndEmailQuery = gql<{ id: string; email: string }>('{ me { id email } }');
export const userDisplayNamesQuery = gql<{ name: string; email: string; username: string }>(
  '{ me { name email username } }',
);
export const userBasicInfoQuery = gql<{
  name: string;
  username: string;
  label: string;
  photoUrl: string | null;
  email: string;
}>('{ me { name username label photoUrl email } }');
export const userServiceLevelQuery = gql<UserServiceLevel>('{ me { serviceLevel } }');
export const userCreatedTimeQuery = gql<number>('{ me { created } }');
export const defaultNotebookIDQuery = gql<string>('{ me { defaultNotebook { ... on Notebook { id } } } }');
export const defaultNotebookQuery = gql<ListResultWithLabel>(
  '{ me { defaultNotebook { ... on Notebook { id label } } } }',
);
export const incomingEmailAddressQuery = gql<string>('{ me { Attributes { incomingEmailAddress } } }');
/** Without a time the address is unconfirmed. */
export const userEmailAndLastConfirmedEmailTime = gql<{
  email: string;
  Attributes: { emailAddressLastConfirmed: number | null };
}>('{ me { email Attributes { emailAddressLastConfirmed } } }');
export const userProfileIdQuery = gql<string>('{ me { profile { id } } }');
export const userUploadedAmountQuery = gql<number>(
  '{ me { accountLimits { Counts { userUploadedAmount } } } }',
);
export const userUploadLimitQuery = gql<{
  accountLimits: { Limits: { uploadLimit: number | null } | null } | null;
  Accounting: { uploadLimitEnd: number | null } | null;
}>(
  '{ me { accountLimits { ... on AccountLimits { Limits { uploadLimit } } } Accounting { uploadLimitEnd } } }',
);
export const quotaLimitAndQuotaUsedQuery = gql<{
  Limits: { uploadLimit: number };
  Counts: { userUploadedAmount: number };
}>(`{
  me { accountLimits { ... on AccountLimits { Limits { uploadLimit } } Counts { userUploadedAmount } } }
}`);
export const userAccountLimitsQuery = gql<{
  maxNotebooks: number;
  maxTags: number;
  maxNotes: number;
  deviceLimit: number;
  maxWorkspaces: number;
}>(`{
  me {
    accountLimits {
      Limits {
        maxNotebooks: userNotebookCountMax
        maxTags: userTagCountMax
        maxNotes: userNoteCountMax
        deviceLimit: userDeviceLimit
        maxWorkspaces: userWorkspaceCountMax
      }
    }
  }
}`);
export const otherUsersProfileQuery = gql<
  ListResultWithLabel & { username: string; photoUrl: string | null; email: string },
  ById
>('query Profile($id: String!) { Profile(id: $id) { id username label photoUrl email } }');
export const profilesByLabelQuery = gql<ListResultWithLabel[], { label: string }>(
  `query ProfileList($label: String!) {
  ProfileList(filters: { field: label, match: { string: $label } }) { list { id label } }
}`,
);
