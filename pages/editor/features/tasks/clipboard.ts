import type { Node as PMNode } from 'prosemirror-model';
import { safeParse } from '../../../../core/json';
import { escapeAttribute, escapeText } from '../../../../qdml';
import type { NoteTask } from '../../protocol';
import { taskNode, taskOf } from './groups';

/** Copies tasks as a list for other programs. The style contains the tasks themselves, for pasting them into a note. */
export function writeTasks(group: PMNode): string {
  const tasks = group.content.content.map(taskOf);
  const style = `--qd-task-group:true; --qd-id:${group.attrs.id}; --qd-tasks:${encodeURIComponent(JSON.stringify(tasks))}`;
  const lines = tasks.map(({ label }) => `<li>${escapeText(label)}</li>`);
  return `<ul style="${escapeAttribute(style)}">${lines.join('')}</ul>`;
}

/** Checks each task, since the clipboard may contain anything. */
export function copiedTasks(written: string): PMNode[] {
  const tasks = safeParse<NoteTask[]>(decode(written));
  if (!Array.isArray(tasks)) return [];
  const isTask = (task: NoteTask) =>
    typeof task?.noteLevelID === 'string' &&
    typeof task.label === 'string' &&
    typeof task.status === 'string';
  return tasks
    .filter(isTask)
    .map(({ id: _, ...task }) => taskNode({ ...task, sortWeight: String(task.sortWeight) }));
}
function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return '';
  }
}
