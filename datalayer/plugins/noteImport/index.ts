/*
 * Builds the plugin that offers importing, copying, moving and merging notes, and registers
 * noteImportInternal, the mutator through which imports and copies create their notes.
 */
import type { Plugin } from '../../contracts/plugins';
import { noteCopyMutations } from './copyNote';
import { noteImport } from './importNote';
import { noteMerge } from './mergeNotes';
import { noteImportInternal } from './mutator';
import type { TasksOfNotes } from './tasks';

export const getNoteImportPlugin = (tasks: TasksOfNotes): Plugin => ({
  name: 'NoteImport',
  defineMutators: () => ({ noteImport, ...noteCopyMutations(tasks), noteMerge: noteMerge(tasks) }),
  mutatorDefs: () => ({ noteImportInternal: noteImportInternal(tasks) }),
});
