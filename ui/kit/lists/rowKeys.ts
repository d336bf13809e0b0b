import type { FocusEvent, KeyboardEvent } from 'react';
import { host } from '../../base/host';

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
} as object; // Only browsers have keys, so the types of views don't know of them.

export const placeOfRow = ({ target }: { target: EventTarget }): number =>
  Number(rowOf(target)?.getAttribute('aria-posinset') ?? 0);

/**
 * When the row with the focus has gone, focuses the one that took its place, or else the last. Returns false if there is
 * none.
 */
export function focusRow(list: Element, place: number): boolean {
  const rows = [...list.querySelectorAll(':scope > [role=listitem]')];
  const row = rows.findLast((row) => Number(row.getAttribute('aria-posinset')) <= place);
  const [control] = controlsOf(row);
  control?.focus({ preventScroll: true });
  return control !== undefined;
}

/**
 * Returns a function that gives the focus back to a control, or to the row that has taken its place. It returns false if
 * neither can have it any more.
 */
export function wayBackTo(control: HTMLElement): () => boolean {
  const list = rowOf(control)?.parentElement;
  const place = placeOfRow({ target: control });
  return () => {
    if (!control.isConnected) return !!list?.isConnected && focusRow(list, place);
    // After the Enter of a soft keyboard, browsers would draw the ring that shows where the keyboard is.
    const hasKeys = host().keyboard.isExternal();
    control.focus({ preventScroll: true, ...(!hasKeys && { focusVisible: false }) });
    return document.activeElement === control;
  };
}

/**
 * More rows are drawn than can be seen, and the browser has scrolled to the one that Tab has led to. Whoever comes to the
 * list finds it at `offset`, where it was left, and begins with a row in sight.
 */
export function enterRows({ target, relatedTarget, currentTarget }: FocusEvent, offset: number): void {
  const scroller = currentTarget.parentElement!.parentElement!;
  const moved = scroller.scrollTop - offset;
  if (!moved || currentTarget.contains(relatedTarget) || !target.matches(':focus-visible')) return;
  scroller.scrollTop = offset;
  const { top, bottom } = scroller.getBoundingClientRect();
  const inSight = [...currentTarget.children].filter((row) => {
    const place = row.getBoundingClientRect();
    return place.top >= top && place.bottom <= bottom;
  });
  controlsOf(inSight.at(moved > 0 ? -1 : 0))[0]?.focus({ preventScroll: true });
}
