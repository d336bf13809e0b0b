/*
 * Checks what happens at the start after the app ended in the middle of an addition: the alert
 * about refused files, and the rescue of a recording. The test data layer supplies what was left
 * over, and the code under test runs with a new NoteEditorManager.
 */
import { TextInput } from 'react-native';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { NotFoundError } from '../../../core/errors';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { host } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import { NoteEditorManager } from '../session/NoteEditorManager';
import { RECORDER } from './audio/recordings';
import { takeInUnfinished, tellOfLeftFiles } from './takeInUnfinished';

test.each([
  ['content://picked/plan', 0],
  ['cache/picked/plan', 1],
])(
  'the app has ended with %s: whoever writes isn’t interrupted, and another try is offered if that can help',
  async (path, count) => {
    const { getByRole } = await show(<TextInput autoFocus />);
    const field = getByRole('textbox');
    // Keeps the refusals of the row before from being answered again.
    destroyWatcherCache();
    testDataLayer({
      RefusedFiles: () => [{ id: path, note: 'here', files: [{ path, filename: 'plan' }], limit: null }],
    });
    const stop = tellOfLeftFiles(new NoteEditorManager(1));
    // Gives an alert that doesn't wait time to appear and take the focus. The typing below would
    // then miss the field.
    await wait(300);
    await userEvent.keyboard('plan');
    await expect.element(field).toHaveValue('plan');
    // Now nobody writes, and the alert may come.
    (field.element() as HTMLElement).blur();
    const close = getByRole('button', { name: 'OK' });
    await expect.element(close).toBeVisible();
    expect(getByRole('button', { name: 'Try again' }).elements()).toHaveLength(count);
    await close.click();
    stop();
  },
);

test('a recording is kept though the app ended and its note was deleted for good before the next start', async () => {
  destroyWatcherCache();
  const talk = { identifier: 'talk', path: 'cache/talk.m4a', filename: 'talk.m4a', mime: 'audio/mp4' };
  vi.spyOn(host().audio, 'getUnfinished').mockResolvedValue([talk]);
  // The addition is found by the recording's identifier and still names its note, though reading
  // that note fails.
  const { additions } = testDataLayer(
    {
      Note({ id }) {
        throw new NotFoundError(String(id));
      },
      additionFinish: () => ({ note: null, attachments: [], refused: [], limit: null }),
    },
    new Map([[talk.identifier, { note: 'gone', title: 'Talk', maker: RECORDER }]]),
  );
  await takeInUnfinished(new NoteEditorManager(1));
  // The identifier is the addition's key, so the file is kept without it.
  const { identifier: _, ...file } = talk;
  // The data layer makes a note for it.
  expect(additions.get('talk')).toEqual({ note: 'gone', title: 'Talk', files: [file] });
});
