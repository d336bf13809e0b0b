import type { PageTexts } from '../protocol';
import { el } from './dom';

const english = { clip: 'Web clip', contact: 'Contact', tasks: 'Tasks' } as const;
type Named = keyof typeof english;

const idOf = (name: string) => `name-of-${name}`;

/** Gives a block a name for screen readers. */
export const namedAs = (name: Named) => ({ role: 'group', 'aria-labelledby': idOf(name) });

/** Blocks are drawn without the app's words, so they refer to these hidden ones. */
export function drawNames(place: HTMLElement, texts: PageTexts): void {
  const names = Object.entries(english).map(([name, fallback]) =>
    el('span', { id: idOf(name) }, texts[name as Named] ?? fallback),
  );
  place.replaceChildren(...names);
}
