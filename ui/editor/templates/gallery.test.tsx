/*
 * Renders the gallery over a replaced data layer and checks which of the two callbacks a person's
 * actions lead to, and with what template.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { TemplateGallery } from './TemplateGallery';

// Both tests have a template with the id "own" but different names, so no list may carry over.
beforeEach(destroyWatcherCache);
const open = async () => {
  const params = { didChooseTemplate: vi.fn(), didCancel: vi.fn() };
  return { ...params, ...(await show(<TemplateGallery />, { params })) };
};

test('the choice is handed over once, and only who leaves without one has cancelled', async () => {
  const own = { id: 'own', label: 'Packing', outline: 'Socks', files: [] };
  testDataLayer({
    Templates: () => ({ list: [own] }),
    Template: () => ({ label: 'Packing', content: '<qd-note>Socks</qd-note>', taskGroups: [], files: [] }),
  });
  const first = await open();
  // The second press comes while the template loads or after it, and must not hand it over again.
  await first.getByRole('button', { name: 'Packing' }).dblClick();
  await vi.waitFor(() => expect(first.didChooseTemplate).toHaveBeenCalledOnce());
  expect(first.didChooseTemplate).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Packing', qdml: '<qd-note>Socks</qd-note>' }),
  );
  // Unmounting is also how the gallery notices a cancellation, so it is tried after a choice and
  // without one.
  await first.unmount();
  expect(first.didCancel).not.toHaveBeenCalled();
  const second = await open();
  await second.unmount();
  expect(second.didCancel).toHaveBeenCalledOnce();
});

test('a template of a note without a title goes by its first line, and gives no title', async () => {
  const own = { id: 'own', label: 'Untitled', outline: 'Socks · Tent', files: [] };
  testDataLayer({
    Templates: () => ({ list: [own] }),
    Template: () => ({ label: 'Untitled', content: '<qd-note/>', taskGroups: [], files: [] }),
  });
  const { didChooseTemplate, getByRole } = await open();
  // The outline is split: Socks replaces the label and Tent is left as the text below it.
  await getByRole('button', { name: /^Socks\s+Tent$/ }).click({ timeout: 5000 });
  await vi.waitFor(() =>
    expect(didChooseTemplate).toHaveBeenCalledWith(expect.objectContaining({ title: '' })),
  );
});
