import type { NodeSpec } from 'prosemirror-model';
import { namedAs } from '../../core/names';

export const taskNodes = {
  /** A group of tasks. `source` is its markup in the note's text: only its id and a notice. */
  task_group: {
    content: 'task+',
    group: 'block',
    isolating: true,
    attrs: { id: { default: '' }, source: { default: '' } },
    toDOM: () => ['div', { class: 'tasks', ...namedAs('tasks') }, 0],
  },

  /** A task with its plain text; `data` contains the rest. It counts as code, so that text in it isn't formatted. */
  task: {
    content: 'text*',
    marks: '',
    selectable: false,
    code: true,
    attrs: { id: { default: '' }, data: { default: {} } },
    toDOM: () => ['div', { class: 'task' }, 0],
  },
} satisfies Record<string, NodeSpec>;
