/*
 * Drives the home screen in browser pages against an app that is started anew for each test. Two
 * tests open two devices on one account and wait until what was done on one shows on the other;
 * the third reloads a single device to see what it remembers. openDevice only enters the
 * credentials, so a test has to create the account first. Most expectations poll, because changes
 * reach a page some time after the click that caused them.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { Device, keepsApp, startApp } from './app';

let app: Awaited<ReturnType<typeof startApp>>;
beforeEach(async () => {
  app = await startApp({ isKept: true });
  // Vitest calls a function returned from beforeEach once the test is over. It is handed over
  // without its object, so close must not rely on `this`.
  return app.close;
});

async function openDevice(): Promise<Device> {
  const device = new Device(app.url);
  // Registered before anything can fail, so the device is closed even if opening it or entering
  // the account throws.
  onTestFinished(() => device.close());
  await device.open();
  await device.enter('ann@example.com', 'secret1');
  return device;
}

test('widgets arranged by finger and by keys, and a background, arrive on the other device', async () => {
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  const here = await openDevice();
  const there = await openDevice();
  const heads = ({ page }: Device) => page.getByRole('heading').allTextContents();
  // Keeps headings made of capitals and spaces alone; one lower-case letter, digit or sign drops a
  // heading from the order.
  const order = async (device: Device) => (await heads(device)).filter((text) => /^[A-Z ]+$/.test(text));
  // allTextContents doesn't wait, so without this poll `usual` could be a half-loaded list.
  await expect.poll(() => order(there)).toHaveLength(8);
  const usual = await order(there);
  const [first, second, third, ...others] = usual;

  const press = (name: string) => here.page.getByRole('button', { name, exact: true }).first().click();
  await press('Customize Home');
  const grips = here.page.getByRole('button', { name: /^Move/ });
  // A point 40 pixels left of the grip, halfway down: a grip at x 300, y 100 and 40 high gives
  // 260, 120.
  const besideGrip = async (at: number) => {
    const { x, y, height } = (await grips.nth(at).boundingBox())!;
    return { x: x - 40, y: y + height / 2 };
  };
  await expect.poll(() => grips.count()).toBe(8);
  // With widgets 1, 2, 3 on top, the swipe gives 2, 3, 1, and the arrow key then moves the new
  // first one down: 3, 2, 1.
  await here.swipe(await besideGrip(0), await besideGrip(2));
  await grips.nth(0).press('ArrowDown');
  await here.page.getByRole('button', { name: /^Hide/ }).last().click();
  await press('Change background');
  await press('Picture 3');
  await press('Done');
  await press('Done');

  await expect.poll(() => order(there)).toEqual([third, second, first, ...others.slice(0, -1)]);
  await expect.poll(() => order(here)).toEqual(await order(there));
  const picture = there.page.locator('img[src^="blob:"]').first();
  // naturalWidth is 0 until an image has loaded, so an img element without its picture doesn't
  // pass.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(2000);

  const pressThere = (name: string | RegExp) => there.page.getByRole('button', { name }).first().click();
  await pressThere(/^Options for/);
  await pressThere('Remove widget');
  await pressThere('Remove');
  await expect.poll(() => order(here)).toEqual([second, first, ...others.slice(0, -1)]);

  await press('Customize Home');
  await press('Reset to default widgets');
  await press('Reset');
  await expect.poll(() => order(there)).toEqual(usual);
});

test('of a pad written on two devices without a network, both texts are kept', async () => {
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  const devices = [await openDevice(), await openDevice()];
  const pads = devices.map(({ page }) => page.getByRole('textbox', { name: 'Scratch pad' }));
  // Each is saved by itself, and replaces no other person's words.
  for (const words of ['Butter', 'Butter and salt', 'Milk']) {
    await pads[0]!.fill(words);
    await pads[0]!.blur();
    await pads[0]!.page().waitForTimeout(700);
  }
  // Both devices must hold the same text before the app stops, so that the two edits below start
  // from one state.
  await expect.poll(() => pads[1]!.inputValue()).toBe('Milk');

  await Promise.all(devices.map(keepsApp));
  await app.stop();
  const texts = ['Milk and honey', 'Milk & <tea>\nfor two'];
  for (const [i, pad] of pads.entries()) {
    await pad.fill(texts[i]!);
    await pad.blur();
    await expect.poll(() => pad.inputValue()).toBe(texts[i]);
  }
  await app.resume();
  for (const device of devices) await device.reconnect();

  const notes = (device: Device) => device.ask<{ label: string }[]>('{ NoteList { list { label } } }');
  await expect.poll(() => notes(devices[0]!), { timeout: 20_000 }).toHaveLength(1);
  const [note] = await notes(devices[0]!);
  const shown = async () => new Set(await Promise.all(pads.map((pad) => pad.inputValue())));
  await expect.poll(async () => (await shown()).size, { timeout: 20_000 }).toBe(1);
  const onPad = await pads[0]!.inputValue();
  // Either text may win the pad. If 'Milk & <tea>\nfor two' does, its first line is compared and
  // the note must be labelled 'Milk and honey'; sorting makes both outcomes equal.
  expect([onPad.split('\n')[0], note!.label].sort()).toEqual(['Milk & <tea>', 'Milk and honey']);
  await expect.poll(() => notes(devices[1]!)).toEqual([note]);

  const conflicts = '{ WidgetContentConflictList { list { id } } }';
  for (const device of devices) await expect.poll(() => device.ask(conflicts)).toEqual([]);
});

test('one hint a visit, and none again that was read', async () => {
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  const device = await openDevice();
  const { page } = device;
  const markShown = 'mutation { promotionMarkShown(promotion: "Promotion:HomeIntroduction") { success } }';
  expect(await device.ask(markShown)).toBe(true);
  const notesHint = page.getByText('Tap here to see all your notes');
  const padHint = page.getByText('Jot down a quick thought here');
  // In the moment it appears: on a slow machine the way from here takes as long as reading does.
  await page.waitForFunction(() => {
    // Comparing innerHTML finds the element that holds just these words, not a wrapper around it.
    const hint = [...document.querySelectorAll<HTMLElement>('[role=tooltip] *')].find(
      ({ innerHTML }) => innerHTML === 'Tap here to see all your notes',
    );
    hint?.click();
    return hint !== undefined;
  });

  await page.reload();
  // The hint was clicked away at once, so it has to come back; after the longer look below it must
  // not.
  await notesHint.waitFor();
  await page.waitForTimeout(2100);
  await notesHint.click();
  await page.getByRole('textbox', { name: 'Scratch pad' }).hover();
  await page.mouse.wheel(0, 300);
  // Gives a second hint time to appear, as a count taken at once would prove nothing.
  await page.waitForTimeout(500);
  expect(await padHint.count()).toBe(0);

  await page.reload();
  await page.getByRole('textbox', { name: 'Scratch pad' }).hover();
  await page.mouse.wheel(0, 300);
  await padHint.waitFor();
  expect(await notesHint.count()).toBe(0);
});
