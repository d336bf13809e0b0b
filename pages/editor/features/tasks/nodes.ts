import type { NodeSpec } from 'prosemirror-model';
import { namedAs } from '../../core/names';

export const taskNodes = {
  /** A group of tasks. `source` is all that the note's text has of it: the group's id and a notice. */
  task_group: {
    content: 'task+',
    group: 'block',
    isolating: true,
    attrs: { id: { default: '' }, source: { default: '' } },
    toDOM: () => ['div', { class: 'tasks', ...namedAs('tasks') }, 0],
  },

  /** Its words are plain text; `data` holds the rest. Being code, they are taken as they are typed. */
  task: {
    content: 'text*',
    marks: '',
    selectable: false,
    code: true,
    attrs: { id: { default: '' }, data: { default: {} } },
    toDOM: () => ['div', { class: 'task' }, 0],
  },
} satisfies Record<string, NodeSpec>;
