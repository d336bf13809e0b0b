import { TextInput } from 'react-native';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { show, wait } from '../../kit/testScreen';
import { NoteEditorManager } from '../session/NoteEditorManager';
import { tellOfLeftFiles } from './takeInUnfinished';

test.each([
  ['content://picked/plan', 0],
  ['cache/picked/plan', 1],
])(
  'the app has ended with %s: whoever writes isn’t interrupted, and another try is offered if that can help',
  async (path, count) => {
    const { getByRole } = await show(<TextInput autoFocus />);
    const field = getByRole('textbox');
    destroyWatcherCache();
    testDataLayer({
      RefusedFiles: () => [{ id: path, note: 'here', files: [{ path, filename: 'plan' }], limit: null }],
    });
    const stop = tellOfLeftFiles(new NoteEditorManager(1));
    await wait(300);
    await userEvent.keyboard('plan');
    await expect.element(field).toHaveValue('plan');
    (field.element() as HTMLElement).blur();
    const close = getByRole('button', { name: 'OK' });
    await expect.element(close).toBeVisible();
    expect(getByRole('button', { name: 'Try again' }).elements()).toHaveLength(count);
    await close.click();
    stop();
  },
);
