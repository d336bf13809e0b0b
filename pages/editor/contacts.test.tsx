/*
 * Takes one note through the contact dialog's round trip in a browser page: the page asks with a
 * correlation id and the selected contact, and an answer with that id changes the body. Each step
 * goes on from the body and the caret that the step before has left, so their order matters.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { TestPage } from './testPage';

let page: TestPage;
afterEach(() => page?.close());

const cardOf = (name: string) =>
  `<div  style="x-quilldex:contact"><div style='x-quilldex:display-as'>${name}</div></div>`;
const body = `<div>a</div>${cardOf('Ann')}<div>b</div>`;

test('the selected card says what was changed in it, and a second one comes where the caret is', async () => {
  page = await TestPage.edit(body);
  // From the end of "a", one step to the right selects the card.
  await userEvent.keyboard('{Control>}{Home}{/Control}{End}{ArrowRight}');
  const ask = async (count: number) => {
    await page.call('showContactDialog');
    return page.next('showContactDialog', count);
  };
  const { correlationId, contact } = await ask(0);
  expect(contact).toMatchObject({ fullName: 'Ann' });
  // An answer equal to what was asked leaves the body alone and reports no change.
  await page.call('resolveContactDialog', correlationId, contact);
  expect(await page.body()).toBe(body);
  expect(page.infos('contentChanged')).toEqual([]);

  const again = await ask(1);
  await page.call('resolveContactDialog', again.correlationId, { ...contact!, fullName: 'Eve' });
  expect(await page.body()).toBe(body.replace('Ann', 'Eve'));
  await page.call('performUndo');
  expect(await page.body()).toBe(body);

  await userEvent.keyboard('{Control>}{End}{/Control}');
  const third = await ask(2);
  expect(third.contact).toBeUndefined();
  await page.call('resolveContactDialog', third.correlationId, { ...contact!, fullName: 'Ben' });
  expect(await page.body()).toContain('>Ben</span>');
  // The same request gets a second answer, now with a picture alone. Its hash must come ahead of
  // Ben, who stays.
  await page.call('resolveContactDialog', third.correlationId, undefined, {
    hash: 'c0ffee',
    mime: 'image/png',
  });
  // Writing that goes on meanwhile isn't disturbed.
  await userEvent.keyboard('c');
  expect(await page.body()).toMatch(/Ann.*hash="c0ffee".*Ben.*<div>c<\/div>$/);
  expect((await page.body()).startsWith(body)).toBe(true);
});
