import type { PageTexts } from '../protocol';
import { el } from './dom';

const english = { clip: 'Web clip', contact: 'Contact', tasks: 'Tasks', image: 'Image' } as const;
type Named = keyof typeof english;

const idOf = (name: string) => `name-of-${name}`;

/** Gives a block a name for screen readers. */
export const namedAs = (name: Named) => ({ role: 'group', 'aria-labelledby': idOf(name) });

/** For words that stand in the text itself. */
export const nameOf = (name: Named): string =>
  document.getElementById(idOf(name))?.textContent ?? english[name];

/** Blocks are drawn without the app's words, so they refer to these hidden ones. */
export function drawNames(place: HTMLElement, texts: PageTexts): void {
  const names = Object.entries(english).map(([name, fallback]) =>
    el('span', { id: idOf(name) }, texts[name as Named] ?? fallback),
  );
  place.replaceChildren(...names);
}
