/*
 * Seeds a user's calendar directly in the service's journal with two events of one series, today's
 * and tomorrow's, and then drives the app in a browser. A note made from today's event has to be
 * offered as the note of tomorrow's. The page is reloaded in between, so the link must come from
 * what is stored, not from the page's memory.
 */
import { expect, test } from 'vitest';
import { connectGoogle } from '../noteservice/features/google/grants';
import { openApp } from './app';

test('a note made for a series is found again at its next event, also after a restart', async () => {
  const { app, device } = await openApp();
  const { journal, accounts } = app.service;
  const { id: user } = accounts.create({ email: 'ann@example.com', password: 'secret1' });
  connectGoogle(app.service, user, 'calendar');
  const eventOn = (day: number) => {
    const at = (minutes: number) => {
      // Rolls over at the end of a month: day 1 on the 31st gives the 1st. The events run from
      // 01:00 to 01:45 local time, written as UTC.
      const time = new Date();
      time.setDate(time.getDate() + day);
      time.setHours(1, minutes, 0, 0);
      return { dateTime: time.toISOString() };
    };
    return {
      calendar: 'ann@example.com',
      id: `meeting${day}`,
      recurringEventId: 'meeting',
      status: 'confirmed',
      created: '2026-01-01T00:00:00Z',
      updated: '2026-01-01T00:00:00Z',
      summary: 'Meeting',
      start: at(0),
      end: at(45),
    };
  };
  journal.commit(() => {
    journal.set(`calendars:${user}`, 'ann@example.com', {
      id: 'ann@example.com',
      summary: 'Ann',
      primary: true,
    });
    for (const event of [eventOn(0), eventOn(1)]) journal.set(`calendarEvents:${user}`, event.id, event);
  });
  await device.enter('ann@example.com', 'secret1');
  const { page } = device;
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click();

  await press('Calendar');
  await press('Create note: Meeting');
  await press('All events');
  await device.note.waitFor();
  await device.back();
  await page.getByRole('button', { name: 'Open note: Meeting' }).waitFor();

  await page.reload();
  // The reload may end on either screen, so whichever shows up first will do.
  await device.newNoteButton
    .or(page.getByRole('button', { name: 'Next day' }))
    .first()
    .waitFor();
  if (!(await page.getByRole('button', { name: 'Calendar options' }).isVisible())) await press('Calendar');
  await press('Next day');
  await press('Open note: Meeting');
  await device.note.waitFor();
  // Exactly one label: opening the note at the next event made no second one.
  await expect(device.ask('{ NoteList { list { label } } }')).resolves.toEqual([{ label: 'Meeting' }]);
});
