import type { Locator } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import type { FirstRun } from '../noteservice/experiments';
import { Device, startApp } from './app';

/** Somebody who has just made an account, on a device that nobody has used. */
async function newPerson(firstRun: FirstRun) {
  const app = await startApp({ testEnvironment: false, isKept: true });
  onTestFinished(app.close);
  const device = new Device(app.url);
  onTestFinished(() => device.close());
  await device.open();
  const { id } = app.service.accounts.create({ email: 'ann@example.com', password: 'secret1', firstRun });
  await device.enter('ann@example.com', 'secret1');
  const { page } = device;
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  /** Touches the screen where there is nothing, until what was only waited for has come. */
  const hurryTo = async (wanted: Locator) => {
    while (!(await wanted.isVisible())) {
      await page.mouse.click(195, 130);
      await page.waitForTimeout(100);
    }
  };
  return {
    app,
    device,
    button,
    hurryTo,
    async choose(name: string) {
      const answer = page.getByRole('radio', { name });
      await hurryTo(answer);
      await answer.click();
      await button('Continue').click();
    },
    /** The first one that is written asks whether notes get their place. */
    async leaveNewNote() {
      await button('Done').click();
      await button('Not now').click();
      await device.back();
    },
    /** The tour begins in the note. Who leaves it can write at once. */
    async writeInNote(words: string) {
      await page.getByText('This is your note').waitFor();
      await page.keyboard.press('Escape');
      await page.getByText('This is your note').waitFor({ state: 'detached' });
      await device.note.click();
      await page.keyboard.type(words);
      await device.back();
      await device.showNotes();
    },
    /** It doesn't come again. */
    expectOver: () =>
      expect
        .poll(() => app.service.promotion(id, 'OnboardingExperienceForNewUsers').shownCount)
        .toBeGreaterThan(0),
  };
}

test('the plain first run leads straight to a note, and the next ones are taught after it', async () => {
  const { device, button, hurryTo, leaveNewNote, expectOver } = await newPerson(0);
  const { page } = device;
  await hurryTo(button('Meeting'));
  await button('Meeting').click();
  await button('Take meeting notes').click();
  await device.note.getByText('Agenda', { exact: true }).waitFor();
  await leaveNewNote();
  await device.row('Meeting notes').waitFor();
  await page.getByText('Great! Now check out some other note types.').waitFor();
  await expectOver();
});

test('two questions lead to a note of that kind, also without a network', async () => {
  const { app, device, choose, writeInNote, expectOver } = await newPerson(2);
  const { page } = device;
  await page.getByText('Welcome to Quilldex').waitFor();
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => {}));
  await app.stop();
  await choose('School');
  await choose('Research');
  await writeInNote('Moths');
  await device.row('Research').getByText('Moths').waitFor();
  await app.resume();
  await device.reconnect();
  await expectOver();
});

test('people who are asked for a goal see what they have chosen', async () => {
  const { device, button, hurryTo, choose, writeInNote, expectOver } = await newPerson(3);
  await choose('Get more organized');
  await choose('Home');
  await hurryTo(button('Create your first note'));
  await device.page.getByText('You’d like to get more organized').waitFor();
  await button('Create your first note').click();
  await writeInNote('Shelves');
  await device.row('Shelves').waitFor();
  await expectOver();
});

test('a first run that is left by a step back is over, on all devices', async () => {
  const { app, device, hurryTo, leaveNewNote, expectOver } = await newPerson(2);
  await hurryTo(device.page.getByRole('radio', { name: 'Work' }));
  await device.page.goBack();
  await device.newNoteButton.click();
  await device.note.click();
  await device.page.keyboard.type('Mine');
  await leaveNewNote();
  await expectOver();

  const other = new Device(app.url);
  onTestFinished(() => other.close());
  await other.open();
  await other.signIn('ann@example.com', 'secret1');
  await other.row('Mine').click();
  await other.note.getByText('Mine').waitFor();
  expect(await other.page.getByText('Welcome to Quilldex').isVisible()).toBe(false);
});
