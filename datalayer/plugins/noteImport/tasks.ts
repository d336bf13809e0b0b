/** The interface by which notes are copied with their tasks. The folder of the tasks does the work. */
import type { Trace } from '../../../core/trace';
import type { ExecutionResult, MutatorContext, NodeRecord, NodeRef } from '../../contracts/graph';
import type { ResolverContext } from '../../contracts/plugins';

export interface TasksExportData {
  taskGroupNoteLevelIDs: string[];
  tasks: { taskGroupNoteLevelID: string; noteLevelID?: string }[];
}
export interface TasksOfNotes<T extends TasksExportData = TasksExportData> {
  getTasksExportData(context: ResolverContext, note: NodeRecord): Promise<T>;
  /** Before a note goes to another account. Then the answer gives its reminders to the tasks of the new note. */
  takeReminders(context: ResolverContext, note: NodeRecord): Promise<(newNoteID: string) => Promise<void>>;
  parseAndValidateTasksExportData(text: string | null | undefined): T | null;
  genTasksDataCreateOps(
    trc: Trace,
    ctx: MutatorContext,
    data: T,
    noteID: string,
    result: ExecutionResult,
    owner: NodeRef | number,
  ): Promise<void>;
}
