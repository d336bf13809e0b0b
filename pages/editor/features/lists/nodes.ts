import type { DOMOutputSpec, NodeSpec } from 'prosemirror-model';
import { safeStyle } from '../../core/colors';
import { drawn, kept, styled } from '../../core/specs';

export const boxOf = (isChecked: boolean) => ({
  class: 'box',
  contenteditable: 'false',
  role: 'checkbox',
  'aria-checked': String(isChecked),
  tabindex: '0',
});

/** A counter for ids that connect check boxes with their text. */
let lastTodo = 0;

export const listNodes = {
  list: {
    content: 'item+',
    group: 'block',
    attrs: { kind: { default: 'ul' }, ...kept },
    parseDOM: [{ tag: 'ul' }, { tag: 'ol', attrs: { kind: 'ol' } }],
    toDOM: ({ attrs }) => [
      attrs.kind,
      // Its lines have their own direction, and the first one tells on which side the numbers stand.
      styled({ dir: 'ltr', ...drawn(attrs.rest, 'dir', 'start', 'reversed') }, safeStyle(attrs.style)),
      0,
    ],
  },

  /** `checked` null: no check box. `box`: its other attributes, as written. */
  item: {
    content: 'block+',
    defining: true,
    selectable: false,
    attrs: { checked: { default: null }, box: { default: '' }, ...kept },
    // Browsers copy an item with a check box like this.
    parseDOM: [{ tag: 'li.todo', attrs: { checked: false } }, { tag: 'li' }],
    toDOM({ attrs }): DOMOutputSpec {
      if (attrs.checked === null) return ['li', 0];
      const id = `todo-${++lastTodo}`;
      return [
        'li',
        { class: attrs.checked ? 'todo done' : 'todo' },
        ['span', { ...boxOf(attrs.checked), 'aria-labelledby': id }],
        ['div', { id }, 0],
      ];
    },
  },

  /** A check box within a line. Lists of check boxes have theirs on the item. */
  todo: {
    inline: true,
    group: 'inline',
    selectable: false,
    attrs: { checked: { default: false }, rest: { default: '' } },
    toDOM: () => ['span'],
  },
} satisfies Record<string, NodeSpec>;
