/*
 * Browser tests that draw tag rows, the tag search field and the row that creates a tag, then
 * check which texts appear and what reaches the callbacks. The first test reads names from a test
 * data layer whose answer changes midway; the other two get everything through props.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { testDataLayer } from '../../../data/testDataLayer';
import { drag, show } from '../../../kit/testScreen';
import { CreateButton, createMessage } from './CreateButton';
import { TagCell } from './TagCell';
import { TagSearchInput } from './TagSearchInput';

const entry = { refsCount: 2, indentationLevel: 0, isBusiness: false, isShared: false, isPersonal: true };

test('a row follows the name of its tag, and its controls don’t press the row', async () => {
  // The handler below reads this variable whenever it is called, so once it is reassigned the next
  // answer carries the new name.
  let label = 'Travel';
  const data = testDataLayer({
    AllTagsWithHierarchy: () => [{ id: 'a', label, ...entry }],
    // Only tag a is in the list, so the name of row b can come only from this answer.
    Tag: () => ({ label: 'From elsewhere' }),
  });
  const log: unknown[] = [];
  // Logs [what, first argument, second argument]; a callback that passes one argument leaves
  // undefined in third place.
  const tell = (what: string) => (value: unknown, more?: unknown) => void log.push([what, value, more]);
  await show(
    <View>
      <TagCell
        id="a"
        refsCount={2}
        expandable
        isEditMode
        onPress={tell('press')}
        onExpand={tell('expand')}
        onPressOptionsCell={tell('options')}
        onSelectedSwipeOption={tell('swipe')}
      />
      <TagCell id="b" index={1} disabled onPress={tell('press')} />
    </View>,
  );
  await expect.element(page.getByText('Travel')).toBeVisible();
  await expect.element(page.getByText('From elsewhere')).toBeVisible();
  label = 'Journeys';
  await data.push();
  const row = page.getByRole('button', { name: /^Journeys/ });
  await row.click();
  await page.getByRole('button', { name: 'Expand' }).click();
  await page.getByRole('button', { name: 'Tag options' }).click();
  // Row b is disabled. With force the click doesn't wait for it to become enabled, and a press
  // from it would add an entry to the log.
  await page.getByText('From elsewhere').click({ force: true });
  await drag(row.element(), [
    [-30, 0],
    [-90, 0],
  ]);
  // 'Tag options' matches this pattern too, hence the last match.
  await page
    .getByRole('button', { name: /menu|more|options/i })
    .last()
    .click();
  // Compares the whole log in order: a control that also pressed its row would add a second
  // 'press' and fail here.
  expect(log).toEqual([
    ['press', 'a', 'Journeys'],
    ['expand', 'a', undefined],
    ['options', 'a', undefined],
    ['swipe', 1, undefined],
  ]);
});

/**
 * Plays the parent that owns the text, so what the input reports comes back to it as tagName.
 */
function Field({ onChange }: { onChange(text: string): void }) {
  const [tagName, setTagName] = useState('');
  const change = (next: string) => {
    onChange(next);
    setTagName(next);
  };
  return <TagSearchInput tagName={tagName} onChangeText={change} />;
}
test('a name of two words can be searched for, and blanks are no search', async () => {
  const heard: string[] = [];
  await show(<Field onChange={(next) => heard.push(next)} />);
  const field = page.getByRole('searchbox').or(page.getByRole('textbox'));
  await field.click();
  await userEvent.keyboard('  ');
  // The set ignores how often the input reported, but needs at least one report, and nothing
  // except the empty string.
  expect(new Set(heard)).toEqual(new Set(['']));
  await userEvent.keyboard('New York');
  expect(heard.at(-1)).toBe('New York');
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(heard.at(-1)).toBe('');
  await expect.element(field).toHaveValue('');
});

test.each([
  ['', 'New tag', ''],
  ['Work', 'Create “Work”', 'Work'],
])('the row that creates “%s”', async (tagName, message, bold) => {
  await show(<CreateButton tagName={tagName} message={createMessage(tagName)} onPress={() => {}} />);
  const text = page.getByText(message, { exact: true });
  await expect.element(text).toBeVisible();
  // The first nested element holds the bold part: 'Work' for the second case. Without a name it
  // may be missing, which reads as ''.
  expect(text.element().querySelector('*')?.textContent ?? '').toBe(bold);
});
