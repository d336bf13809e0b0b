/*
 * Sets a passcode and then tries many ways to reach the note without it: reloads, links, history,
 * emptied storage, a second page, leaving and returning, stray keys, signing out and wrong
 * guesses. All steps share one page and run in order, each starting where the last one ended, so
 * the code is entered again wherever the next step needs the app open. expectLocked is the usual
 * measure, and looks at what is announced as well as at what is visible.
 */
import { expect, test } from 'vitest';
import { shownPage } from '../tools/device';
import { signedIn } from './app';

test('nobody gets around the passcode', { timeout: 480_000 }, async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  app.service.library(userID).createNote({ title: 'My diary' });
  await device.row('My diary').waitFor({ timeout: 60_000 });

  const reload = async () => {
    // The app may still be bringing the browser's history in line.
    await page.waitForTimeout(700);
    await page.reload();
  };
  const press = async (digits: string, on = page) => {
    for (const digit of digits) await on.getByTestId(`passcode-key-${digit}`).click();
  };
  const settings = async () => {
    await page.getByRole('button', { name: /menu/i }).first().click();
    await page.getByRole('link', { name: 'Settings' }).click();
  };
  await settings();
  await page.getByRole('button', { name: 'Passcode' }).click();
  await page.getByRole('button', { name: 'Turn on passcode' }).click();
  await press('2580');
  // The second entry must wait for this prompt, or its digits could still count towards the first.
  await page.getByText('Re-enter passcode').waitFor();
  await press('2580');
  await page.getByText('Change passcode').waitFor();

  // A raw protocol session works in Chromium only, and belongs to this one page.
  const devtools = await page.context().newCDPSession(page);
  /** All that a screen reader could say. */
  const heard = async () => {
    const { nodes } = await devtools.send('Accessibility.getFullAXTree');
    return nodes.map(({ ignored, name }) => (ignored ? '' : String(name?.value ?? ''))).join('\n');
  };
  const expectLocked = async (what: string) => {
    // The prompt is awaited first, since isVisible and the tree below are read just once. `what`
    // names the step in a failure.
    await page.getByText('Enter your passcode').waitFor();
    expect(await device.row('My diary').isVisible(), what).toBe(false);
    const words = await heard();
    expect(words, what).toContain('Enter your passcode');
    expect(words, what).not.toMatch(/diary|Change passcode|ann@/);
  };

  await reload();
  await expectLocked('a reload');
  // An address that differs only after the # moves within the loaded document, while one with
  // another query loads the page anew.
  for (const address of ['/#/note/1', '/?note=1', '/#notification=1']) {
    await page.goto(device.url + address);
    await expectLocked('a link into the app');
  }
  await page.goBack();
  await expectLocked('a step back');
  // From a page where the app doesn't run, and so writes nothing back.
  await page.goto(`${device.url}/config.json`);
  await page.evaluate(async () => {
    localStorage.clear();
    const deletion = indexedDB.deleteDatabase('settings');
    // The next visit must not begin before the deletion is done. It would wait as long as a page
    // held the database open.
    await new Promise((resolve, reject) => {
      deletion.onsuccess = resolve;
      deletion.onerror = reject;
    });
  });
  await page.goto(device.url);
  await expectLocked('deleted settings');

  const second = await page.context().newPage();
  await second.goto(device.url);
  await second.getByRole('button', { name: 'Use here' }).click();
  await second.getByText('Enter your passcode').waitFor();
  // Once the second page has taken over, the first one, which wasn't unlocked, must not show the
  // note either.
  expect(await page.getByText('My diary').count()).toBe(0);
  await second.close();
  await page.bringToFront();
  await reload();

  await press('2580');
  await device.row('My diary').waitFor();
  // The app stays as it is behind the lock when the user returns to it.
  const setHidden = (isHidden: boolean) =>
    page.evaluate((value) => {
      // An own property hides the getter that document inherits, and `configurable` lets the next
      // call define it again. visibilityState keeps its real value.
      Object.defineProperty(document, 'hidden', { configurable: true, value });
      document.dispatchEvent(new Event('visibilitychange'));
    }, isHidden);
  await device.openNote('My diary');
  await device.note.click();
  await page.keyboard.type('kept to myself');
  const leaveAndReturn = async () => {
    await setHidden(true);
    await setHidden(false);
  };
  await leaveAndReturn();
  await expectLocked('a return');
  expect(await heard()).not.toContain('kept to myself');
  // Keys that slipped through to the note behind the lock would leave “x2580” in it, which is
  // checked once the code has opened the app.
  await page.keyboard.type('x');
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape');
  await expectLocked('Escape');
  await page.keyboard.type('2580');
  await expect.poll(() => device.note.innerText()).toContain('kept to myself');
  expect(await device.note.innerText()).not.toContain('x2580');
  await device.back();

  // A new note takes the focus, and what is typed, as soon as it can.
  await device.newNoteButton.click();
  await leaveAndReturn();
  // Gives the new note time to grab the focus behind the lock before the code is typed; the second
  // pause lets stray digits land before the note is read.
  await page.waitForTimeout(1000);
  await page.keyboard.type('2580');
  await page.getByText('Enter your passcode').waitFor({ state: 'hidden' });
  await page.waitForTimeout(1000);
  expect(await device.note.innerText()).not.toContain('2580');
  await device.back();

  // The service's page can be opened beside the app.
  const signIns = async () => (await page.context().cookies()).filter(({ value }) => value);
  const openMore = async () => {
    await page.getByRole('button', { name: 'More Settings' }).click();
    await page.frameLocator(shownPage).last().getByLabel('Name').waitFor();
    // The browser shows the page before its cookies can be read.
    await expect.poll(signIns).not.toEqual([]);
  };
  await settings();
  for (const leave of [leaveAndReturn, reload]) {
    await openMore();
    await leave();
    await expectLocked('More Settings');
    // The cookies have to go while the lock is still up, so this comes before the code is typed.
    await expect.poll(signIns).toEqual([]);
    await page.keyboard.type('2580');
  }
  await openMore();
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Done' }).click();
  await leaveAndReturn();
  await expectLocked('More Settings without a network');
  // Without a network the lock still appears, but the sign-in stays. It has to end once the
  // network is back, before anybody enters the code.
  expect(await signIns()).not.toEqual([]);
  await page.context().setOffline(false);
  await expect.poll(signIns).toEqual([]);
  await page.keyboard.type('2580');

  // The lock is the device's: signing out and in doesn't take it away.
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click();
  await page.getByPlaceholder('Email').waitFor();
  await reload();
  await page.getByText('Enter your passcode').waitFor();
  await press('2580');
  await device.signIn('ann@example.com', 'secret1');
  await reload();
  await expectLocked('signing out and in');

  // Three wrong tries, a reload and two more make five. If the reload reset the count, the maximum
  // would not be reached and the wait after the loop would time out.
  for (let i = 0; i < 5; i++) {
    await press('0000');
    await page.getByText(/Passcode incorrect|Maximum/).waitFor();
    // A reload gives no try back.
    if (i === 2) await reload();
  }
  await page.getByText('Maximum passcode attempts').waitFor();
  await reload();
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByPlaceholder('Email').waitFor();
  await device.signIn('ann@example.com', 'secret1');
  // No code is entered here: after too many tries and a new sign-in, the app opens without the
  // lock.
  await device.row('My diary').waitFor();
});
