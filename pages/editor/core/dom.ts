import type { NodeSelection } from 'prosemirror-state';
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

/** When a text changes beside the caret, Chromium may show it in the right place but go on typing where it was before. */
export function placeCaretAnew(): void {
  const selection = getSelection();
  if (!selection?.isCollapsed || !selection.anchorNode) return;
  const { anchorNode, anchorOffset } = selection;
  selection.removeAllRanges();
  selection.collapse(anchorNode, anchorOffset);
}

/** What the library knows of the last key, the word being composed and a drag, and what it hasn't read yet. */
export const insidesOf = (view: EditorView) =>
  view as unknown as {
    input: { lastKeyCode: number; lastKeyDispatched: boolean; compositionID: number };
    /** The object, unless it is the selected text. */
    dragging: { node?: NodeSelection } | null;
    domObserver: { flush(): void; forceFlush(always: true): void };
  };
