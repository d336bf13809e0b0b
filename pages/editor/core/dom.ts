import type { EditorView } from 'prosemirror-view';

type Child = Node | string | null | undefined | false;

/** An element with properties and children, in one expression. */
export function el<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  properties: Partial<HTMLElementTagNameMap[K]> = {},
  ...children: Child[]
): HTMLElementTagNameMap[K] {
  const element = Object.assign(document.createElement(tag), properties);
  element.append(...children.filter((child): child is Node | string => !!child));
  return element;
}

/** Whether lines run from right to left there. */
export function isRightToLeft(view: EditorView, pos: number): boolean {
  const { node } = view.domAtPos(pos);
  return getComputedStyle(node instanceof Element ? node : node.parentElement!).direction === 'rtl';
}
