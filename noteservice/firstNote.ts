/** The note that every new account begins with. */
import type { Library } from './library';

const ITEMS = [
  'The green button begins a new note.',
  'What you write is kept as you type, also without a connection.',
  'Notebooks, tags and the trash are in the menu at the bottom left.',
];

export function writeFirstNote(library: Library): void {
  const items = ITEMS.map((item) => `<li><div>${item}</div></li>`).join('');
  library.createNote({
    title: 'Start here',
    content: `<qd-note><div>This is a note. Touch the text and write on.</div><ul>${items}</ul><div>Delete it when you don’t need it any more.</div></qd-note>`,
  });
}
