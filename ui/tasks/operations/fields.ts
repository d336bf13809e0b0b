/** What people choose of a task, as `protocol/tasks.ts` lists it. */
import { defaultForType, parseFieldType } from '../../../core/fieldTypes';
import { type ChosenField, chosenFieldGroups, taskFields } from '../../../protocol/tasks';
import type { ChosenChanges, ChosenFields } from './types';

const names = chosenFieldGroups.flat();
/** Without a task, what a new one begins with. */
export const chosenOf = (task?: ChosenChanges) =>
  Object.fromEntries(
    names.map((name) => [name, task?.[name] ?? defaultForType(taskFields[name])]),
  ) as ChosenFields;

function typeFor(mutator: string, name: ChosenField): string {
  const type = parseFieldType(taskFields[name]);
  if (type.kind !== 'scalar') return `${mutator}_${name}`;
  return { string: 'String', boolean: 'Boolean' }[type.base] ?? 'Float';
}
/** For documents that write these fields: their variables, and how the mutator gets them. */
export const chosenVariables = (mutator: 'TaskCreate' | 'TaskUpdate'): string =>
  names.map((name) => `$${name}: ${typeFor(mutator, name)}`).join(' ');
export const chosenArguments = names.map((name) => `${name}: $${name}`).join(' ');
