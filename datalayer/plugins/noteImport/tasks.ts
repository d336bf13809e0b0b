/** The interface by which notes are copied with their tasks. The folder of the tasks does the work. */
import type { Trace } from '../../../core/trace';
import type { ExecutionResult, MutatorContext, NodeRecord, NodeRef } from '../../contracts/graph';
import type { ResolverContext } from '../../contracts/plugins';

export interface TasksExportData {
  taskGroupNoteLevelIDs: string[];
  tasks: { taskGroupNoteLevelID: string; noteLevelID?: string }[];
}
export interface TasksOfNotes<T extends TasksExportData = TasksExportData> {
  getTasksExportData(context: ResolverContext, note: NodeRecord, isMove?: boolean): Promise<T>;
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
