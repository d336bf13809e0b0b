/** All core node types with their index configurations. */
import type { NodeIndexConfig, NodeTypeDef } from '../../contracts/graph';
import * as account from './account';
import * as containers from './containers';
import * as membership from './membership';
import * as note from './note';
import * as organization from './organization';
import * as people from './people';
import { userTypeDef } from './user';

/**
 * Shared by the types without an index configuration of their own, so it must not be changed for
 * one of them.
 */
const plain: NodeIndexConfig = { indexResolvers: {} };
/**
 * The type parameter keeps the literal type of each definition. With a plain NodeTypeDef
 * parameter, the field types derived below would lose their names.
 */
const entry = <Def extends NodeTypeDef>(typeDef: Def, indexConfig = plain) => ({ typeDef, indexConfig });

/**
 * A new node type has to be added here to be part of the list and of the field types below.
 */
export const coreTypes = [
  entry(account.accountLimitsTypeDef),
  entry(note.attachmentTypeDef, note.attachmentIndexConfig),
  entry(account.betaFeatureTypeDef, account.betaFeatureIndexConfig),
  entry(account.invitationTypeDef, account.invitationIndexConfig),
  entry(account.cadenzoPropsTypeDef),
  entry(membership.membershipTypeDef, membership.membershipIndexConfig),
  entry(people.messageTypeDef, people.messageIndexConfig),
  entry(note.noteTypeDef, note.noteIndexConfig),
  entry(containers.notebookTypeDef, containers.notebookIndexConfig),
  entry(account.preferencesTypeDef),
  entry(people.profileTypeDef, people.profileIndexConfig),
  entry(account.promotionTypeDef, account.promotionIndexConfig),
  entry(organization.savedSearchTypeDef, organization.savedSearchIndexConfig),
  entry(organization.shortcutTypeDef, organization.shortcutIndexConfig),
  entry(organization.stackTypeDef, organization.stackIndexConfig),
  entry(organization.tagTypeDef, organization.tagIndexConfig),
  entry(people.threadTypeDef, people.threadIndexConfig),
  entry(userTypeDef),
  entry(containers.workspaceTypeDef, containers.workspaceIndexConfig),
];

declare module '../../contracts/graph' {
  // Merges into the interface declared in the graph contracts, giving it the fields of each
  // definition in coreTypes. It exists for the compiler only and has no effect at run time.
  interface FieldsByType extends FieldsOf<(typeof coreTypes)[number]['typeDef']> {}
}
