import { TaskStatus } from '../protocol/tasks';
import { ClientVantleTypes } from '../protocol/vantle';
import { escapeText, replaceTaskGroups } from '../qdml';
import type { Service } from './service';

/** Adds the tasks to the text of a note, for people who read it without the app. The stored text only marks their places. */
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
