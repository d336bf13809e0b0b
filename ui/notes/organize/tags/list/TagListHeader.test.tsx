/*
 * Renders the header over a stubbed data layer and reads the text of the create offer while first
 * the search and then the service level change.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { testDataLayer } from '../../../../data/testDataLayer';
import { show } from '../../../../kit/testScreen';
import { TagListHeader } from './TagListHeader';

test('a search offers to create a tag where the account may', async () => {
  let serviceLevel = 'PLUS';
  const data = testDataLayer({
    AllTagsWithHierarchy: () => [{ id: 'home', label: 'Home', refsCount: 1, indentationLevel: 0 }],
    me: () => ({ serviceLevel }),
  });
  const searching = (search: string) => (
    <TagListHeader search={search} onSearch={() => {}} onCreateTag={() => {}} />
  );
  // "home" differs from the stubbed label "Home" in case alone, so nothing is offered.
  const screen = await show(searching('home'));
  const offer = () => page.getByText(/Create|Error/).query()?.textContent;
  await expect.poll(offer).toBeUndefined();
  await screen.redraw(searching('a, b'));
  expect(offer()).toBe('Error: Invalid character. Tag names cannot include commas.');
  await screen.redraw(searching('Baking'));
  expect(offer()).toBe('Create “Baking”');
  // The `me` stub reads this variable when it is called, so its later answers carry the new level.
  serviceLevel = 'BUSINESS';
  await data.push();
  await expect.poll(offer).toBeUndefined();
});
