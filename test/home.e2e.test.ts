import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { buildWith, Device, startApp } from './app';

const folder = mkdtempSync(join(tmpdir(), 'home-app-'));
let app: Awaited<ReturnType<typeof startApp>>;
beforeAll(() => buildWith('home', folder), 120_000);
afterAll(() => rmSync(folder, { recursive: true, force: true }));
beforeEach(async () => {
  app = await startApp({ folder });
  return app.close;
});

async function openDevice(): Promise<Device> {
  const device = new Device(app.url);
  onTestFinished(() => device.close());
  await device.open();
  await device.signIn('ann@example.com', 'secret1');
  return device;
}

test('widgets arranged by finger and by keys, and a background, arrive on the other device', async () => {
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  const here = await openDevice();
  const there = await openDevice();
  const heads = ({ page }: Device) => page.getByRole('heading').allTextContents();
  const order = async (device: Device) => (await heads(device)).filter((text) => /^[A-Z ]+$/.test(text));
  await expect.poll(() => order(there)).toHaveLength(7);
  const usual = await order(there);
  const [first, second, third, ...others] = usual;

  const press = (name: string) => here.page.getByRole('button', { name, exact: true }).first().click();
  await press('Customize Home');
  const grips = here.page.getByRole('button', { name: /^Move/ });
  const middleOf = async (at: number) => {
    const { x, y, width, height } = (await grips.nth(at).boundingBox())!;
    return { x: x + width / 2, y: y + height / 2 };
  };
  await expect.poll(() => grips.count()).toBe(7);
  await here.swipe(await middleOf(0), await middleOf(2));
  await grips.nth(0).press('ArrowDown');
  await here.page.getByRole('button', { name: /^Hide/ }).last().click();
  await press('Change background');
  await press('Picture 3');
  await press('Done');
  await press('Done');

  await expect.poll(() => order(there)).toEqual([third, second, first, ...others.slice(0, -1)]);
  await expect.poll(() => order(here)).toEqual(await order(there));
  const picture = there.page.locator('img[src^="blob:"]').first();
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
