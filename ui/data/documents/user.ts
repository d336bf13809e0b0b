/*
 * Asks for facts about the signed-in user, which hang under `me`; only the last query takes an id,
 * for the profile of any person. Each query selects just a few fields, so a caller can ask for one
 * fact without the rest.
 */
import { gql } from '../client';

export const userIDAndEmailQuery = gql('{ me { id email } }');
export const userDisplayNamesQuery = gql('{ me { name email username } }');
export const userServiceLevelQuery = gql('{ me { serviceLevel } }');
export const userCreatedTimeQuery = gql('{ me { created } }');
/**
 * The fragment narrows the type: for an object that isn't a `Notebook` no `id` comes back.
 */
export const defaultNotebookIDQuery = gql('{ me { defaultNotebook { ... on Notebook { id } } } }');
export const defaultNotebookQuery = gql('{ me { defaultNotebook { ... on Notebook { id label } } } }');
export const incomingEmailAddressQuery = gql('{ me { Attributes { incomingEmailAddress } } }');
/** Without a time the address is unconfirmed. */
export const userEmailAndLastConfirmedEmailTime = gql(
  '{ me { email Attributes { emailAddressLastConfirmed } } }',
);
export const userProfileIdQuery = gql('{ me { profile { id } } }');
export const userUploadedAmountQuery = gql('{ me { accountLimits { Counts { userUploadedAmount } } } }');
/**
 * Tells the limit but not the use; what is left takes `userUploadedAmountQuery` as well.
 */
export const userUploadLimitQuery = gql(
  '{ me { accountLimits { ... on AccountLimits { Limits { uploadLimit } } } Accounting { uploadLimitEnd } } }',
);
/** The most that one file of a note may have. */
export const resourceSizeLimitQuery = gql('{ me { accountLimits { Limits { resourceSizeMax } } } }');
export const otherUsersProfileQuery = gql(
  'query Profile($id: String!) { Profile(id: $id) { id username label photoUrl email } }',
);
