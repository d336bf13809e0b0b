import { TaskStatus } from '../../protocol/tasks';
import { ClientVantleTypes } from '../../protocol/vantle';
import { escapeText, replaceTaskGroups } from '../../qdml';
import type { Service } from '../service';

/**
 * Adds the tasks to the text of a note, for people who read it without the app. The stored text only marks their places. If
 * a group has several, the first gets it: otherwise a short text could become endless.
 */
export function withTasks({ entities }: Service, guid: string, content: string): string {
  const tasks = entities
    .list({ note: guid }, ClientVantleTypes.EntityType.TASK)
    .sort((a, b) => (String(a.sortWeight) < String(b.sortWeight) ? -1 : 1));
  const groups = new Map<unknown, string>();
  for (const { taskGroupNoteLevelID: group, label, status } of tasks)
    groups.set(
      group,
      `${groups.get(group) ?? ''}<div><qd-todo checked="${status === TaskStatus.completed}"/>${escapeText(String(label))}</div>`,
    );
  return replaceTaskGroups(content, (group) => {
    const shown = groups.get(group) ?? '';
    groups.delete(group);
    return shown;
  });
}
