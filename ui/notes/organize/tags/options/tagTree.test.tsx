/*
 * Runs the real tag moves and deletions against a small tag tree in memory, then compares the
 * whole tree and the words on the page with what is expected. A string such as "c<b<a" is read
 * into a map of parents, the test data layer answers queries and mutations from that map, and the
 * function that comes back writes the map as a string again. The last table uses the same tree to
 * see which options of a tag are disabled under different rights and plans.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { testDataLayer } from '../../../../data/testDataLayer';
import { show } from '../../../../kit/testScreen';
import { moveTagToTopLevel, moveTagUnder } from '../move/moveTag';
import { deleteTagAndSubTags, deleteTagOnly } from './deletion';
import { showTagOptions } from './tagOptions';

/** Tags as "c<b<a": c below b below a. What is in `stuck` can't be changed. */
async function tagTree(
  lines: string,
  { stuck = '', serviceLevel = 'FREE', shareCount = 0, canTag = true, isPersonal = true } = {},
) {
  // Keeps the order in which the ids were first named, even when a parent changes. That is why
  // "b<a d" reads "b<d a d" after b has moved under d.
  const parents = new Map<string, string | undefined>();
  // The last id of a path keeps the parent it already has. In "c<b b<a" the first path leaves b
  // without a parent and the second gives it a.
  for (const line of lines.split(' '))
    line.split('<').forEach((id, i, path) => void parents.set(id, path[i + 1] ?? parents.get(id)));
  const childrenOf = (id: unknown) =>
    [...parents].filter(([, parent]) => parent === id).map(([id]) => ({ id }));
  // Refuses before anything is written, so a stuck tag leaves the map as it was.
  const change = (id: unknown, act: (id: string) => void) => {
    if (stuck.includes(String(id))) throw new Error('refused');
    act(String(id));
    return { success: true, result: true };
  };
  testDataLayer({
    Tag: ({ id }) => ({
      label: id,
      parent: parents.get(String(id)) ? { id: parents.get(String(id)), type: 'Tag' } : null,
      children: childrenOf(id),
      refs: [{ id: 'n', shareCount, memberships: [], CommandPolicy: { canTag } }],
    }),
    TagList: () => ({ count: parents.size }),
    AllTagsWithHierarchy: () =>
      [...parents.keys()].map((id) => ({ id, isPersonal, isBusiness: serviceLevel === 'BUSINESS' })),
    me: () => ({ serviceLevel }),
    Note: () => ({ label: 'A note' }),
    tagRemoveNote: () => ({ result: true }),
    tagRemoveParent: ({ tag }) => change(tag, (id) => parents.set(id, undefined)),
    tagAddChildTag: ({ parent, child }) => change(child, (id) => parents.set(id, String(parent))),
    tagDelete: ({ tagID }) =>
      change(tagID, (id) => {
        // Makes the order of deletion matter: a tag can go only after its children have gone or
        // have moved elsewhere.
        if (childrenOf(id).length) throw new Error('It still holds tags');
        parents.delete(id);
      }),
  });
  await show(null);
  // Reads the map when it is called, so one function serves before and after a change.
  return () => [...parents].map(([id, parent]) => (parent ? `${id}<${parent}` : id)).join(' ');
}
const close = () => {};
const ref = (id: string) => ({ id, label: id });

// A tag that goes below one of its own descendants must not form a loop. For "c<b<r" with b moved
// under c, c first takes b's place under r, which gives "c<r b<c r".
test.each([
  ['under another', 'b<a d', () => moveTagUnder('b', ref('d'), close), 'b<d a d', 'moved under'],
  ['under its child', 'c<b<r', () => moveTagUnder('b', ref('c'), close), 'c<r b<c r', 'moved under'],
  [
    'from the top under its grandchild',
    'c<b<a',
    () => moveTagUnder('a', ref('c'), close),
    'c b<a a<c',
    'moved under',
  ],
  ['to the top', 'b<a', () => moveTagToTopLevel('b', close), 'b a', 'moved to top level'],
  ['deleted alone', 'c<b<a', () => deleteTagOnly('b', 'b', [ref('c')]), 'c<a a', 'Deleted tag'],
  ['deleted alone from the top', 'b<a', () => deleteTagOnly('a', 'a', [ref('b')]), 'b', 'Deleted tag'],
  ['deleted with all below it', 'c<b<a', () => deleteTagAndSubTags('a', 'a', [ref('b')]), '', 'and subtags'],
])('a tag is %s', async (_, before, act, after, toast) => {
  const tree = await tagTree(before);
  await act();
  expect(tree()).toBe(after);
  await expect.element(page.getByText(toast)).toBeVisible();
});

test('what could not be done is said, and no tag goes before those below it', async () => {
  // Only d can go. As c refuses, b still holds it and a still holds b, so "c<b b<a a" is left.
  const tree = await tagTree('c<b<a d<a', { stuck: 'c' });
  await deleteTagAndSubTags('a', 'a', [ref('b'), ref('d')]);
  expect(tree()).toBe('c<b b<a a');
  await expect.element(page.getByText('can’t be deleted')).toBeVisible();
  await moveTagUnder('c', ref('a'), close);
  expect(tree()).toBe('c<b b<a a');
});

// The last column lists the disabled keys in the order of the rows, since toEqual compares the
// order too.
test.each([
  ['one of several', 'a b', {}, []],
  ['the only one', 'a', {}, ['moveTagAction']],
  ['shared with one person', 'a b', { shareCount: 1 }, ['moveTagAction', 'deleteTagAction']],
  [
    'somebody else’s',
    'a b',
    { isPersonal: false, canTag: false },
    ['moveTagAction', 'renameTagActionTitle', 'removeTagAction', 'deleteTagAction'],
  ],
  [
    'of a business',
    'a b',
    { serviceLevel: 'BUSINESS', shareCount: 1 },
    ['moveTagAction', 'renameTagActionTitle', 'deleteTagAction'],
  ],
])('the options of a tag that is %s', async (_, tags, more, disabled) => {
  await tagTree(tags, more);
  const opened: { sections: { data: { key: string; isDisabled?: boolean }[] }[] }[] = [];
  // Stands in for navigation and keeps the parameters, so the rows can be read without drawing the
  // options.
  const push = (_: string, params: unknown) => void opened.push(params as never);
  await showTagOptions('a', 'a', { push: push as never });
  const rows = opened[0]!.sections[0]!.data;
  expect(rows.filter(({ isDisabled }) => isDisabled).map(({ key }) => key)).toEqual(disabled);
});
