import type { Locator } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import type { FirstRun } from '../noteservice/accounts/experiments';
import { colleagueAccount, demoAccount, seedDemo } from '../noteservice/demo';
import { Device, startApp } from './app';

/** A person who has just made an account, on a new device. */
async function newPerson(firstRun: FirstRun) {
  const app = await startApp({ testEnvironment: false, isKept: true });
  onTestFinished(app.close);
  const device = new Device(app.url);
  onTestFinished(() => device.close());
  await device.open();
  const { id } = app.service.accounts.create({ email: 'ann@example.com', password: 'secret1', firstRun });
  await device.logIn('ann@example.com', 'secret1');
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
    /** From here on, if this is to be tried without a network. */
    async begin(isOffline: boolean) {
      if (!isOffline) return;
      await page.evaluate(() => navigator.serviceWorker.ready.then(() => {}));
      await app.stop();
    },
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
    /** The tour begins in the note, and goes on whatever was touched before. Who leaves it can write at once. */
    async writeInNote(words: string) {
      await hurryTo(page.getByText('This is your note'));
      await button('Next').click();
      await page.getByText('Add anything').waitFor();
      await page.keyboard.press('Escape');
      await page.getByText('Add anything').waitFor({ state: 'detached' });
      await device.note.click();
      await page.keyboard.type(words);
      await device.back();
      await device.showNotes();
    },
    /** It doesn't come again, and the service has the note. */
    async expectOver(isOffline: boolean) {
      if (isOffline) {
        await app.resume();
        await device.reconnect();
      }
      await expect
        .poll(() => app.service.promotion(id, 'OnboardingExperienceForNewUsers').shownCount)
        .toBeGreaterThan(0);
      await expect.poll(() => app.service.library(id).table('note').size).toBe(1);
    },
  };
}
/** One that is faded out still counts as visible. */
const opacityOf = (text: Locator) =>
  text.evaluate((element) => {
    let opacity = 1;
    for (let at: Element | null = element; at; at = at.parentElement)
      opacity *= Number(getComputedStyle(at).opacity);
    return opacity;
  });
const networks = [
  ['with', false],
  ['without', true],
] as const;

test.each(networks)('the plain first run leads straight to a note, %s a network', async (_, isOffline) => {
  const { device, button, hurryTo, begin, leaveNewNote, expectOver } = await newPerson(0);
  const { page } = device;
  await hurryTo(button('Meeting'));
  await begin(isOffline);
  await button('Meeting').click();
  await button('Take meeting notes').click();
  await device.note.getByText('Agenda', { exact: true }).waitFor();
  await leaveNewNote();
  await device.row('Meeting notes').waitFor();
  // The next notes are taught after it.
  await page.getByText('Great! Now check out some other note types.').waitFor();
  await expectOver(isOffline);
});

test('two questions lead to a note of that kind, also without a network', async () => {
  const { device, choose, begin, writeInNote, expectOver } = await newPerson(2);
  await device.page.getByText('Welcome to Quilldex').waitFor();
  await begin(true);
  await choose('School');
  await choose('Research');
  await writeInNote('Moths');
  await device.row('Research').getByText('Moths').waitFor();
  await expectOver(true);
});

test.each(networks)('people with a goal see what they have chosen, %s a network', async (_, isOffline) => {
  const { device, button, hurryTo, choose, begin, writeInNote, expectOver } = await newPerson(3);
  await device.page.getByText('Welcome to Quilldex').waitFor();
  await begin(isOffline);
  await choose('Get more organized');
  await choose('Home');
  await hurryTo(button('Create your first note'));
  await device.page.getByText('You’d like to get more organized').waitFor();
  await expect.poll(() => opacityOf(device.page.getByText('You’re all set'))).toBe(1);
  await button('Create your first note').click();
  await writeInNote('Shelves');
  await device.row('Shelves').waitFor();
  await expectOver(isOffline);
});

test('a first run that is left by a step back is over, on all devices', async () => {
  const { app, device, hurryTo, leaveNewNote, expectOver } = await newPerson(2);
  // Not before it is there to see. A key of the browser's may come a moment after the loading screen has gone.
  await device.page.evaluate(async () => {
    while (document.querySelector('[role=progressbar][aria-label=Loading]')) {
      dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
      await new Promise((done) => setTimeout(done, 5));
    }
  });
  await hurryTo(device.page.getByRole('radio', { name: 'Work' }));
  await device.page.goBack();
  await device.newNoteButton.click();
  await device.note.click();
  await device.page.keyboard.type('Mine');
  await leaveNewNote();
  await expectOver(false);

  const other = new Device(app.url);
  onTestFinished(() => other.close());
  await other.open();
  await other.signIn('ann@example.com', 'secret1');
  await other.row('Mine').click();
  await other.note.getByText('Mine').waitFor();
  expect(await other.page.getByText('Welcome to Quilldex').isVisible()).toBe(false);
});

test('the demo accounts open on their notes', async () => {
  const app = await startApp({ testEnvironment: false });
  onTestFinished(app.close);
  seedDemo(app.service);
  for (const { email, password } of [demoAccount, colleagueAccount]) {
    const device = new Device(app.url);
    onTestFinished(() => device.close());
    await device.open();
    await device.signIn(email, password);
    await device.row('Lanterns, box by box').click();
    await device.note.getByText('Box 1').waitFor();
    await device.back();
    // By now whatever would be introduced lies over it.
    await device.newNoteButton.click({ trial: true });
  }
});
