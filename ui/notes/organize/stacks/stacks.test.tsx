/*
 * Tests the two stack screens against a made-up data layer: choosing a stack for a notebook, and
 * renaming a stack. Both tests collect the requests sent to the server and compare them at the
 * end, which also shows that no press sent more than it should. The navigation log tells how far
 * back each screen went.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { testDataLayer } from '../../../data/testDataLayer';
import { show, wait } from '../../../kit/testScreen';
import { Framed } from '../../testFramed';
import { StackOperations } from './operations';
import { StackCreation } from './StackCreation';
import { StackSelectionView } from './StackSelectionView';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const isOff = (name: string) => button(name).element().matches(':disabled, [aria-disabled=true]');
const field = () => page.getByPlaceholder('Stack Name');

test('a notebook goes into one stack, its own to begin with', async () => {
  const asked: unknown[] = [];
  testDataLayer({
    Notebook: () => ({ label: 'Garden', stack: { id: 'Stack:Home' } }),
    // The second stack is itself named “Stack: old”. Only the first prefix of the id may be cut
    // off for its label.
    StackList: () => ({ list: ['Stack:Home', 'Stack:Stack: old'].map((id) => ({ id, type: 'Stack' })) }),
    stackAddNotebook: ({ stackName }) => asked.push(stackName) && { result: stackName },
  });
  const { log } = await show(<Framed Content={StackSelectionView} />, { params: { id: 'garden' } });
  const home = page.getByRole('radio', { name: 'Home' });
  await expect.element(home).toBeChecked();
  // A tap on the checked stack clears it, and with no stack chosen there is nothing to confirm.
  await home.click();
  await expect.poll(() => isOff('Done')).toBe(true);
  await page.getByRole('radio', { name: 'Stack: old' }).click();
  await expect.poll(() => isOff('Done')).toBe(false);
  await button('Done').click();
  await expect.element(page.getByText('Added to stack “Stack: old”')).toBeVisible();
  // The server gets the full id, not the name that the row shows.
  expect(asked).toEqual(['Stack:Stack: old']);
  expect(log).toContain('popToTop');
});

test('a stack gets a free name, and whoever asked gets its notes under the new id', async () => {
  const asked: unknown[] = [];
  let isRefused = true;
  testDataLayer({
    // The delay leaves time to press Enter before the answer. Only “Work” exists; for other names
    // the error says that they are free.
    async Stack({ id }) {
      await wait(100);
      if (id === 'Stack:Work') return { label: 'Work' };
      throw Object.assign(new Error('Missing'), { name: 'NotFoundError' });
    },
    // With no shortcuts, the rename has none to move.
    ShortcutList: () => ({ count: 0, list: [] }),
    stackRename({ stack, name }) {
      asked.push([stack, name]);
      if (isRefused) throw new Error('Not now');
      return { result: `Stack:${name}` };
    },
  });
  const returned: unknown[] = [];
  const { log } = await show(<Framed Content={StackCreation} />, {
    params: {
      mode: StackOperations.Rename,
      containerID: 'Stack:Home',
      originalStackName: 'Home',
      onReturn: (query: { containerId: string }) => returned.push(query.containerId),
    },
  });
  expect(isOff('Rename')).toBe(true);
  await field().fill(' Work ');
  // Nobody has said yet whether there is one: the two would become one stack.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('already a stack named “Work”');
  await expect.poll(() => isOff('Rename')).toBe(true);
  // The space at the end is typed on purpose: the request and the new id below have “House”
  // without it.
  await field().fill('House ');
  await expect.poll(() => isOff('Rename')).toBe(false);
  await button('Rename').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Not now');
  // The refusal leaves the button on, so the same name can be sent again without typing.
  isRefused = false;
  expect(isOff('Rename')).toBe(false);
  // A second press that comes soon counts as part of the first.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Renamed stack to “House”')).toBeVisible();
  const renaming = ['Stack:Home', 'House'];
  // One entry is the refused attempt and one the successful one. The early Enter on “Work” sent
  // nothing, and neither did the extra Enter after the click.
  expect(asked).toEqual([renaming, renaming]);
  expect(returned).toEqual(['Stack:House']);
  // The caller that receives the notes has to stay open, so the screen must not go back to the
  // top.
  expect(log).not.toContain('popToTop');
});
