/*
 * Follows tasks and notes across two devices that share one account, from typing on the first to
 * reading on the second. The first test is about reminders and about writing in one note at the
 * same time, the second about tasks made without a network, the third about everything a phone can
 * put into a note. A service is started for each test and closed after it; the devices belong to
 * the test that opens them. As data travels between devices in its own time, nearly all checks
 * poll or wait.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { chromium } from '../tools/chromium';
import { beginNote, Device, startApp } from './app';

// In browsers of phones the editor can't rely on keys, and reads what was typed from the page.
chromium.args.push(
  '--user-agent=Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0.0.0 Mobile Safari/537.36',
);

let app: Awaited<ReturnType<typeof startApp>>;
// A second try finds nothing of the first.
beforeEach(async () => {
  app = await startApp({ isKept: true });
  // Vitest runs a function returned here after the test, as its cleanup.
  return app.close;
});
async function openDevices(): Promise<[Device, Device]> {
  const devices: [Device, Device] = [new Device(app.url), new Device(app.url)];
  // Registered before the devices open, so that a device is closed even if opening the other one
  // fails.
  for (const device of devices) onTestFinished(() => device.close());
  await Promise.all(devices.map((device) => device.open()));
  return devices;
}

test('tasks are written and ticked on two devices, whose reminders then fall silent, and no line gets lost', async () => {
  const [a, b] = await openDevices();
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  await Promise.all([a, b].map((device) => device.signIn('ann@example.com', 'secret1')));

  await beginNote(a);
  await a.page.keyboard.type('This week');
  await a.page.getByRole('button', { name: 'Insert', exact: true }).click();
  await a.page.getByRole('button', { name: 'Task', exact: true }).click();
  await a.note.getByRole('checkbox').waitFor();
  await a.page.keyboard.type('Book the train');
  // Enter at the end of a task begins the next one, so 'Pack' becomes a task of its own.
  await a.page.keyboard.press('Enter');
  await a.page.keyboard.type('Pack');
  await a.back();

  // Gives undefined as long as the device doesn't list the task, which ring polls for.
  const idOf = async (label: string) => {
    const tasks = await a.ask<{ id: string; label: string }[]>('{ TaskList { list { id label } } }');
    return tasks.find((one) => one.label === label)?.id;
  };
  const ring = async (label: string) => {
    // The note may still be saving them.
    await expect.poll(() => idOf(label)).toBeTruthy();
    // The reminder is due in an hour, far beyond the time limit of the test. So it can't leave the
    // list by going off.
    await a.ask(
      `mutation ($source: String!, $reminderDate: Float!) {
        reminderCreate(source: $source, reminderDate: $reminderDate, reminderDateUIOption: date_time) { result }
      }`,
      { source: await idOf(label), reminderDate: Date.now() + 3_600_000 },
    );
  };
  await ring('Book the train');
  await ring('Pack');
  /** What the browser will show. */
  const waiting = () =>
    a.page.evaluate(() => {
      // Reads the planned notifications from the page's storage. If nothing was ever stored there,
      // the empty object leads to an empty list.
      const all = JSON.parse(localStorage.getItem('LocalNotifications') ?? '{}') as object;
      return Object.values(all).map(({ message }) => message as string);
    });
  await expect.poll(async () => (await waiting()).sort()).toEqual(['Book the train', 'Pack']);

  await b.openNote('This week');
  await b.note.getByRole('checkbox', { name: 'Book the train' }).click();
  // The task was ticked on the other device. This one has to learn of it and withdraw the
  // notification, and the one for 'Pack' has to stay.
  await expect.poll(waiting).toEqual(['Pack']);
  // And so it is in the note itself, where it is read next.
  await a.openNote('This week');
  const boxes = a.note.getByRole('checkbox', { checked: true });
  await expect.poll(() => boxes.count()).toBe(1);

  // Both write on in it at once, each below another task.
  const write = async (device: Device, task: string, lines: readonly string[]) => {
    // Goes to the end of the given task and adds its lines there, one new task for each Enter.
    await device.page.getByRole('button', { name: 'Edit', exact: true }).click();
    await device.note.getByText(task).click();
    await device.page.keyboard.press('End');
    for (const line of lines) {
      await device.page.keyboard.press('Enter');
      await device.page.keyboard.type(line, { delay: 30 });
    }
  };
  const linesOf = (who: string) => [1, 2, 3, 4].map((i) => `${who} writes line ${i}`);
  await Promise.all([write(a, 'Book the train', linesOf('Ann')), write(b, 'Pack', linesOf('Bob'))]);
  // Neither device's lines may be lost, mixed or moved: each block stays below the task where it
  // was written.
  const all = ['Book the train', ...linesOf('Ann'), 'Pack', ...linesOf('Bob')];
  // Both devices are compared with the same list, so they also have to agree with each other.
  for (const { note } of [a, b])
    await expect.poll(() => note.locator('.task > [dir]').allInnerTexts()).toEqual(all);
}, 240_000);

test('tasks from the button, the list and a note are the same everywhere, also after a while without a network', async () => {
  const [a, b] = await openDevices();
  const { id } = app.service.accounts.create({ email: 'cleo@example.com', password: 'secret1' });
  const content = '<qd-note><div>Monday to Friday</div></qd-note>';
  app.service.library(id).createNote({ seed: 'week', title: 'This week', content });
  await Promise.all([a, b].map((device) => device.signIn('cleo@example.com', 'secret1')));

  // Takes the first match, since several screens may have a button of the same name. For a
  // pattern, exact has no effect.
  const press = ({ page }: Device, name: string | RegExp) =>
    page.getByRole('button', { name, exact: true }).first().click();
  const openTasks = async (device: Device) => {
    await press(device, 'Menu');
    await device.page.getByRole('link', { name: /^Tasks/ }).click();
  };
  const field = ({ page }: Device) => page.getByPlaceholder('What needs to be done?');
  const save = async (device: Device) => {
    await press(device, 'Save');
    // Waits until the form is gone from the page, or the next press could still meet it.
    await field(device).waitFor({ state: 'detached' });
  };
  const chooseNote = async (device: Device, title: string) => {
    await press(device, /^Note: /);
    // Narrows the list to the title first, so that the note needn't be in view.
    await device.page.getByPlaceholder('Find notes').fill(title);
    await device.page.getByRole('radio', { name: title }).click();
    await press(device, 'Done');
  };
  const writeInList = async (device: Device, label: string, note?: string) => {
    await press(device, 'Options for tasks');
    await press(device, 'New task');
    await field(device).fill(label);
    // Without a note, the task is saved with whatever the form has chosen by itself.
    if (note) await chooseNote(device, note);
    await save(device);
  };
  /** Under their notes, the latest note first. */
  const listed = ({ page }: Device) =>
    page
      .getByRole('checkbox')
      .evaluateAll((boxes) => boxes.map((box) => box.getAttribute('aria-label')).sort());

  await press(a, 'New note options');
  await a.page.getByRole('menuitem', { name: 'New task' }).click();
  await field(a).fill('Call Maren');
  await save(a);
  // Its text is on this device then.
  await b.openNote('This week');
  await b.note.getByText('Monday').waitFor();
  await b.back();
  await Promise.all([a, b].map(openTasks));
  for (const device of [a, b]) await expect.poll(() => listed(device)).toEqual(['Call Maren']);

  // Only then the device has the screens that weren't opened there yet.
  for (const { page } of [a, b]) {
    // The result is dropped because a registration can't be handed out of the page.
    await page.evaluate(async () => void (await navigator.serviceWorker.ready));
    // A worker that is ready may not yet be in charge of this page. Without a controller, requests
    // would go past it and fail once the service is stopped.
    await expect.poll(() => page.evaluate(() => navigator.serviceWorker.controller !== null)).toBe(true);
  }
  // From here to resume, each device changes tasks that the other can't hear of: one adds a task,
  // the other ticks one and adds another.
  await app.stop();
  await writeInList(a, 'Water the plants');
  await b.page.getByRole('checkbox', { name: 'Call Maren' }).click();
  await writeInList(b, 'Buy tape', 'This week');
  // The ticked task leaves the list at once, and the one added on the other device isn't known
  // here yet.
  await expect.poll(() => listed(b)).toEqual(['Buy tape']);
  await app.resume();
  // Both are told to connect again now, instead of at a moment of their own choosing. Then the
  // lists have to hold both new tasks, and the ticked one must not return.
  await Promise.all([a, b].map((device) => device.reconnect()));
  for (const device of [a, b])
    await expect.poll(() => listed(device)).toEqual(['Buy tape', 'Water the plants']);

  await press(b, /^Water the plants/);
  // Moves a task that was made without choosing a note into the one where 'Buy tape' already is.
  await chooseNote(b, 'This week');
  await save(b);
  await press(a, /^This week/);
  await a.note.getByText('Monday to Friday').waitFor();
  // The moved task has to stand in the note's text too, below the one that was there before.
  await expect
    .poll(() => a.note.locator('.task > [dir]').allInnerTexts())
    .toEqual(['Buy tape', 'Water the plants']);
  // Ticked in the note this time, and the list on the other device has to follow.
  await a.note.getByRole('checkbox', { name: 'Buy tape' }).click();
  await expect.poll(() => listed(b)).toEqual(['Water the plants']);
}, 240_000);

/**
 * Serves twice: within the pasted web page, and as the file chosen from the photos.
 */
const photo = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAoAAAAKCAYAAACNMs+9AAAAFUlEQVR42mNk+M9Qz0AEYBxVSF+FABJADveWkH6oAAAAAElFTkSuQmCC',
  'base64',
);
/**
 * Holds a picture as a data address, a word in italics and a script. The other device is later
 * asked for the sentence and the picture.
 */
const webPage =
  `<article><h1>High water</h1><img src="data:image/png;base64,${photo.toString('base64')}">` +
  '<p>The moon pulls, and the sea <em>follows</em>.</p><script>x()</script></article>';
/**
 * Word writes lists this way: as paragraphs with a style, the bullet being text in a span marked
 * to be ignored. It has to become a real list item.
 */
const officePage =
  "<h1>Choir trip<o:p></o:p></h1><p class=MsoListParagraph style='mso-list:l0 level1 lfo1'>" +
  "<span style='mso-list:Ignore'>·&nbsp;&nbsp;</span>Black shoes</p>";

test('a phone and one thumb are enough for a week of notes, and another device has them all', async () => {
  app.service.accounts.create({ email: 'ben@example.com', password: 'secret1' });
  const [phone, other] = await openDevices();
  await Promise.all(
    [phone, other].map(async (device) => {
      // Before the sign-in, so that the first screen after it is already that of a phone.
      await device.becomePhone();
      await device.signIn('ben@example.com', 'secret1');
    }),
  );
  const { page } = phone;
  const { keyboard } = page;
  // The clipboard is needed for the link that is copied in one note and pasted in another, the
  // microphone for the recording.
  await page.context().grantPermissions(['microphone', 'clipboard-read', 'clipboard-write']);
  await page.evaluate(() => {
    // A microphone, and a sound to record.
    navigator.mediaDevices.enumerateDevices = async () => [{ kind: 'audioinput' } as MediaDeviceInfo];
    // An oscillator takes the place of a voice, so the recording needs no device. These
    // replacements live in the page and would be lost with a reload.
    navigator.mediaDevices.getUserMedia = async () => {
      const audio = new AudioContext();
      const sound = audio.createOscillator();
      const microphone = audio.createMediaStreamDestination();
      sound.connect(microphone);
      sound.start();
      return microphone.stream;
    };
  });
  const tap = (name: string) => phone.tap(page.getByRole('button', { name, exact: true }));
  // The keyboard goes away while the menu is open, so a step that types afterwards has to bring it
  // back first.
  const insert = async (what: string) => {
    await tap('Insert');
    await phone.showKeyboard(false);
    await tap(what);
  };
  /** As people do, who write on once they see it. */
  const startWriting = async (thing: 'checkbox' | 'table') => {
    await phone.note.getByRole(thing).waitFor();
    await phone.showKeyboard();
  };
  const title = (device: Device) => device.note.getByRole('textbox', { name: 'Title' });
  const finish = async () => {
    await tap('Done');
    await phone.showKeyboard(false);
  };
  const write = async (name: string, writeText: () => Promise<void>) => {
    await phone.tap(phone.newNoteButton);
    // The toolbar shows that the editor is there. Touching the title earlier could come to
    // nothing.
    await page.getByRole('button', { name: 'Bold' }).waitFor();
    await phone.showKeyboard();
    // Chooses the title on purpose, as the new note may have put the cursor elsewhere. Enter then
    // leads from the title into the text.
    await phone.tap(title(phone));
    await keyboard.type(name);
    await keyboard.press('Enter');
    await writeText();
    await finish();
  };
  const leave = () => tap('Return to previous screen');
  // Sends the event a browser sends on pasting, with HTML alone and no plain text. It can be
  // cancelled, which lets the editor take over from the browser.
  const paste = (html: string) =>
    phone.note.locator('[contenteditable=true]').evaluate((text, html) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/html', html);
      text.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    }, html);

  await write('Shopping', async () => {
    await tap('Checklist');
    await startWriting('checkbox');
    await keyboard.type('Flour');
    await keyboard.press('Enter');
    // It can't be pressed now, and the keyboard stays.
    await phone.touchOnce(page.getByRole('button', { name: 'Redo' }));
    await page.waitForTimeout(300);
    // Typed without another touch: had the press on Redo taken the focus, these letters would be
    // missing from the second item.
    await keyboard.type('Leeks');
  });
  await phone.tap(phone.note.getByRole('checkbox', { name: 'Leeks' }));
  await tap('Note menu options');
  // Puts the link on the clipboard, where it has to stay until the next note pastes it.
  await tap('Copy internal link');
  // On a fast phone, it would still cover the next note's title.
  await phone.tap(page.getByText('Link copied to clipboard'));
  await leave();

  await write('Letter to Ruth', async () => {
    await keyboard.type('Dear Ruth, bring what is on ');
    await insert('Link');
    await phone.showKeyboard();
    await page.getByRole('textbox', { name: 'Title' }).fill('the list');
    await phone.tap(page.getByRole('textbox', { name: 'URL' }));
    await keyboard.press('Control+v');
    await tap('Apply');
    await phone.note.getByRole('link', { name: 'the list' }).waitFor();
  });
  await phone.tap(phone.note.getByRole('link', { name: 'the list' }));
  const list = page.locator('iframe[title="Shopping"]');
  // The linked note opens in a frame named after it, and has to show the item ticked earlier or
  // not.
  await list.contentFrame().getByRole('checkbox', { name: 'Leeks' }).waitFor();
  await leave();
  // The first step back has to close the linked note before the second one leaves the letter.
  await list.waitFor({ state: 'detached' });
  await leave();

  await write('House meeting', async () => {
    await insert('Table');
    await startWriting('table');
    await keyboard.type('Who');
    // Tab goes on to the next cell, which is later looked for on the other device.
    await keyboard.press('Tab');
    await keyboard.type('Ada mends the stairs');
    // Waiting begins before the menu is used, because the event would be missed if it came first.
    // It is awaited only after the tap that causes it.
    const choice = page.waitForEvent('filechooser');
    await insert('Photos');
    await (await choice).setFiles({ name: 'stairs.png', mimeType: 'image/png', buffer: photo });
    await phone.note.getByRole('img', { name: 'stairs.png' }).waitFor();
  });
  await tap('Note menu options');
  await tap('Find and replace');
  const find = page.getByPlaceholder('Find in note');
  // The field has to have the focus by itself, for the next line types without touching it.
  await expect.poll(() => find.evaluate((field) => field === document.activeElement)).toBe(true);
  // Part of a word is enough: 'mend' is found once, in 'Ada mends the stairs'.
  await keyboard.type('mend');
  await page.getByText('1 of 1').waitFor();
  await tap('Cancel');
  await leave();

  await write('Lecture on tides', async () => {
    await insert('Audio');
    await phone.showKeyboard();
    // On a busy machine a second may pass unseen.
    await page.getByText(/00:(?!00)\d\d/).waitFor();
    // The clock has passed 00:00 by now, so there is sound to keep. Typing goes on during the
    // recording and must not disturb it.
    await keyboard.type('Spring tides come twice a month');
    await tap('Stop recording');
    // The finished recording shows its length and kind, such as 0:02 · M4A, which tells that it
    // has become a file of the note.
    await phone.note.getByText(/^\d:\d\d · M4A · /).waitFor();
    for (const html of [webPage, officePage]) {
      // Puts each paste on a line of its own, below what came before.
      await keyboard.press('Enter');
      await paste(html);
    }
  });
  await leave();

  await write('This week', async () => {
    await insert('Task');
    await startWriting('checkbox');
    await keyboard.type('Return the drill');
    await keyboard.press('Enter');
    await keyboard.type('Call the school');
  });
  await phone.tap(phone.note.getByRole('checkbox', { name: 'Return the drill' }));
  await leave();

  // Checks the title before handing out the note, since the one opened before could still be on
  // the screen and answer in its place.
  const seen = async (name: string) => {
    await other.openNote(name);
    await expect.poll(() => title(other).inputValue()).toBe(name);
    return other.note;
  };
  // Asks for the tick as well as the item, so an item that arrived unticked isn't enough.
  const isTicked = { checked: true } as const;
  await (await seen('This week')).getByRole('checkbox', { name: 'Return the drill', ...isTicked }).waitFor();
  const lecture = await seen('Lecture on tides');
  await lecture.getByRole('button', { name: /\.m4a/ }).waitFor();
  await lecture.getByText('Spring tides come twice a month').waitFor();
  // The sentence has to be whole although one of its words was in italics.
  await lecture.getByText('The moon pulls, and the sea follows.').waitFor();
  // The pasted picture had no name of its own, and this is the one it is expected to have.
  await lecture.getByRole('img', { name: 'Attachment.png' }).waitFor();
  await lecture.getByRole('heading', { name: 'Choir trip' }).waitFor();
  // Looks for the words within a list item, so a paragraph with a typed bullet would not do.
  await lecture.getByRole('listitem').getByText('Black shoes').waitFor();
  const meeting = await seen('House meeting');
  await meeting.getByRole('cell', { name: 'Ada mends the stairs' }).waitFor();
  await meeting.getByRole('img', { name: 'stairs.png' }).waitFor();
  await (await seen('Letter to Ruth')).getByRole('link', { name: 'the list' }).waitFor();
  await (await seen('Shopping')).getByRole('checkbox', { name: 'Leeks', ...isTicked }).waitFor();
}, 240_000);
