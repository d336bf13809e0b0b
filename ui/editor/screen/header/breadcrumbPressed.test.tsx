/*
 * Checks where the first option of the breadcrumb's sheet leads, using a small made-up editor that
 * writes each step to a log.
 */
import { expect, test } from 'vitest';
import { fakeNavigation } from '../../../kit/testNavigation';
import type { Editor } from '../Editor';
import { ceBreadcrumbPressed } from './breadcrumbPressed';

test.each([
  ['work', 'back'],
  ['home', 'NoteList'],
])('“Go to notebook” in a note from the list of “%s” leads to its own: %s', async (containerId, expected) => {
  const log: string[] = [];
  // Without a noteID, the permission to move isn't queried, so the test needs no data.
  const editor = {
    state: {},
    goBack: () => log.push('back'),
    navigation: {
      ...fakeNavigation(),
      getParam: () => ({ containerId }),
      push: (route: string) => log.push(route),
      // Plays the user who picks the first option at once, so “Go to” has to stay first in the
      // sheet.
      navigate: (_: string, { sections }: { sections: { data: { onDismissAfterPress(): void }[] }[] }) =>
        sections[0]!.data[0]!.onDismissAfterPress(),
    },
  } as unknown as Editor;
  await ceBreadcrumbPressed(editor, { type: 'notebook', label: 'Work', id: 'work' });
  expect(log).toEqual([expected]);
});
