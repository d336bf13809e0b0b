import type { FocusEvent, KeyboardEvent } from 'react';

const controlsOf = (row: Element | null | undefined) =>
  row ? [...row.querySelectorAll<HTMLElement>('button, a, input, [tabindex="0"]')] : [];

const rowOf = (element: EventTarget) => (element as Element).closest('[role=listitem]');

/**
 * A long list is one stop on a keyboard's way through the screen: else nobody would reach what comes behind it. The
 * arrows lead from row to row, and Tab out of the list, over what else the row has. The view with the rows stands
 * between two that can take the focus.
 */
export const rowKeys = {
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const { key, shiftKey, target, currentTarget } = event;
    const row = rowOf(target);
    if (!row || event.altKey || event.ctrlKey || event.metaKey) return;
    if (key === 'Tab') {
      if (target !== controlsOf(row).at(shiftKey ? 0 : -1)) return;
      // The browser itself goes on from there.
      const edge = shiftKey ? currentTarget.previousElementSibling : currentTarget.nextElementSibling;
      (edge as HTMLElement).focus({ preventScroll: true });
    } else if (key === 'ArrowDown' || key === 'ArrowUp') {
      const next = key === 'ArrowDown' ? row.nextElementSibling : row.previousElementSibling;
      const [control] = controlsOf(next);
      if (!control) return;
      event.preventDefault();
      control.focus();
    }
  },
  /** More rows are drawn than can be seen: whoever comes from behind the list begins with the last in sight. */
  onFocus({ target, relatedTarget, currentTarget }: FocusEvent<HTMLElement>) {
    if (currentTarget.contains(relatedTarget)) return;
    const view = currentTarget.parentElement!.parentElement!.getBoundingClientRect();
    const isInSight = (row: Element) => {
      const { top, bottom } = row.getBoundingClientRect();
      return top >= view.top && bottom <= view.bottom;
    };
    const row = rowOf(target);
    if (!row || isInSight(row)) return;
    controlsOf([...currentTarget.children].findLast(isInSight))[0]?.focus({ preventScroll: true });
  },
} as object; // Only browsers have keys, so the types of views don't know of them.
