import type { MutatorDefinition, PendingMutation } from '../../contracts/graph';
import { attachmentMutators, invitationMutators } from './attachment';
import { conflictMutators } from './conflict';
import { listMutators, ShortcutRules } from './lists';
import { noteMutators } from './note';
import { notebookMutators } from './notebook';
import { noteFieldMutators } from './noteFields';
import { noteTextMutators } from './noteText';
import { peopleMutators } from './people';
import { stackMutators } from './stack';
import { tagMutators } from './tag';
import { workspaceMutators } from './workspace';

/** All mutators of the data layer itself, by their GraphQL names. */
export const coreMutators = {
  ...noteMutators,
  ...noteTextMutators,
  ...noteFieldMutators,
  ...conflictMutators,
  ...attachmentMutators,
  ...invitationMutators,
  ...peopleMutators,
  ...listMutators,
  ...notebookMutators,
  ...stackMutators,
  ...workspaceMutators,
  ...tagMutators,
} satisfies Readonly<Record<string, MutatorDefinition>>;
export type CoreMutator = keyof typeof coreMutators;
/** Knows only names that exist, so that whoever looks for a renamed mutator doesn't compile. */
export const isCalled = ({ name }: PendingMutation, expected: CoreMutator): boolean => name === expected;

export const coreRules = [...ShortcutRules];
