import type { MutatorDefinition } from '../../contracts/graph';
import { attachmentMutators, invitationMutators } from './attachment';
import { conflictMutators } from './conflict';
import { listMutators, ShortcutRules } from './lists';
import { noteMutators } from './note';
import { notebookMutators } from './notebook';
import { peopleMutators } from './people';
import { stackMutators } from './stack';
import { tagMutators } from './tag';
import { workspaceMutators } from './workspace';

/** All mutators of the data layer itself, by their GraphQL names. */
export const coreMutators: Readonly<Record<string, MutatorDefinition>> = {
  ...noteMutators,
  ...conflictMutators,
  ...attachmentMutators,
  ...invitationMutators,
  ...peopleMutators,
  ...listMutators,
  ...notebookMutators,
  ...stackMutators,
  ...workspaceMutators,
  ...tagMutators,
};
export const coreRules = [...ShortcutRules];
