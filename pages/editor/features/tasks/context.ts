/*
 * Wraps the task found at the selection's start; the context is empty where there's none.
 */
import type { Selected } from '../../core/selected';
import { taskAt } from './commands';
import { taskOf } from './groups';

export function taskContext({ $from }: Selected) {
  const task = taskAt($from);
  return { context: task ? { task: { value: { task: taskOf(task.node) } } } : {} };
}
