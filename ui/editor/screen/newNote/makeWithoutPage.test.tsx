/*
 * Expects text that was typed early to be in the note exactly once, even though the note already
 * has a line with the same letters.
 */
import { expect, test } from 'vitest';
import type { NoteEditorManager } from '../../session/NoteEditorManager';
import { makeWithoutPage } from './makeWithoutPage';

const line = '<div>Ann</div>';
const noteOf = (lines: string) => `<qd-note>${lines}</qd-note>`;

test.each([
  ['has taken it', line + line],
  ['hasn’t', line],
])('what was typed early is in the note once, beside the same letters, if the page %s', async (_, lines) => {
  // Plays the stored note: changeText rewrites this string, which begins with or without the early
  // line.
  let text = noteOf(lines);
  const changeText: NoteEditorManager['changeText'] = async (_noteID, change) => {
    text = await change(text);
  };
  await makeWithoutPage({
    manager: { changeText } as NoteEditorManager,
    newNote: { noteContent: noteOf(line) },
    steps: undefined,
    earlyText: 'Ann',
    make: async () => 'n',
  });
  expect(text).toBe(noteOf(line + line));
});
