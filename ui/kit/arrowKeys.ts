import type { KeyboardEvent } from 'react';
import type { View } from 'react-native';

const enabled = ':not(:disabled, [aria-disabled=true], [aria-hidden=true] *)';
const controls = `:is(button, a, [tabindex="0"])${enabled}`;

const keysBetween = (back: string, forth: string) => ({
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    // A view within this one has already handled the key, as the days of a month do.
    if (event.defaultPrevented) return;
    const way = event.key === forth ? 1 : event.key === back ? -1 : 0;
    const target = event.target as HTMLElement;
    if (event.key === ' ' && target.matches('[role=menuitem]')) {
      // Browsers only press buttons by themselves.
      event.preventDefault();
      target.click();
    }
    if (!way || event.altKey || event.ctrlKey || event.metaKey || target.matches('input, textarea')) return;
    const all = [...event.currentTarget.querySelectorAll<HTMLElement>(controls)];
    const at = all.indexOf(target);
    // If the focus is on the view itself, the first step goes to one end.
    const next = at < 0 ? all.at(way === 1 ? 0 : -1) : all[at + way];
    if (!next) return;
    event.preventDefault();
    next.focus();
  },
});
// Only browsers have keys, so the types of views don't know of them.
/** For a view with controls below each other, such as a menu: the up and down keys move between them. */
export const arrowKeys = keysBetween('ArrowUp', 'ArrowDown') as object;
/** For a view with controls side by side. */
export const sideKeys = keysBetween('ArrowLeft', 'ArrowRight') as object;
/** For the days of a month: the up and down keys move by a week. */
export const weekKeys = {
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };
    const days = [...event.currentTarget.querySelectorAll('button')];
    const next = days[days.indexOf(event.target as HTMLButtonElement) + (steps[event.key] ?? 0)];
    if (!next || next.disabled || next === event.target) return;
    event.preventDefault();
    next.focus();
  },
} as object;

/** Moves the focus to the selected control in the view, or else to the first one. */
export function focusFirst(view: View | null): void {
  const element = view as unknown as HTMLElement | null;
  const chosen = element?.querySelector<HTMLElement>('[role=radio][aria-checked=true]');
  (chosen ?? element?.querySelector<HTMLElement>(`${controls}, input${enabled}`))?.focus();
}
