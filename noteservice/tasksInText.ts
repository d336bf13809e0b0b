import { TaskStatus } from '../protocol/tasks';
import { ClientVantleTypes } from '../protocol/vantle';
import { escapeText, replaceTaskGroups } from '../qdml';
import type { Service } from './service';

/** For those who read a note without the app: its text only says where its tasks stand. */
export function withTasks({ entities }: Service, guid: string, content: string): string {
  const tasks = entities.list({ note: guid }, ClientVantleTypes.EntityType.TASK);
  return replaceTaskGroups(content, (group) =>
    tasks
      .filter(({ taskGroupNoteLevelID }) => taskGroupNoteLevelID === group)
      .sort((a, b) => (String(a.sortWeight) < String(b.sortWeight) ? -1 : 1))
      .map(
        ({ label, status }) =>
          `<div><qd-todo checked="${status === TaskStatus.completed}"/>${escapeText(String(label))}</div>`,
      )
      .join(''),
  );
}
