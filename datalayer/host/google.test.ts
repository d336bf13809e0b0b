/*
 * Checks the client's drive and calendar features against a test service that also answers in
 * Google's place. Most tests go through one signed-in user, Ann, whose connections and records
 * stay from test to test; only the mocks are restored in between. So order matters: the calendar
 * test begins by expecting that no calendar is connected yet. Records are put straight into the
 * service's journal, then read back through the client's queries.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { connectGoogle } from '../../noteservice/features/google/grants';
import { type TestService, testService } from '../../noteservice/testClient';
import { GoogleServices } from '../plugins/calendar/googleCalendar';
import { safeParseMultipartMixed } from '../plugins/google/drive';
import { type Device, signedInClient } from './testClient';

let running: TestService;
let ann: Device;
let id: number;
beforeAll(async () => {
  running = await testService();
  ({ id } = running.service.accounts.create({ email: 'ann@example.com', password: 'secret1', name: 'Ann' }));
  ann = await signedInClient(running.url, 'ann@example.com');
});
afterEach(() => {
  vi.restoreAllMocks();
});
afterAll(async () => {
  await ann.assembled.close();
  await running.end();
});
/**
 * Writes all records in one commit, under the table name joined with Ann's account id. A record
 * whose id is already there is replaced, which the drive test uses to rename a file.
 */
const put = (table: string, ...records: { id: string }[]) =>
  running.service.journal.commit(() => {
    for (const record of records) running.service.journal.set(`${table}:${id}`, record.id, record);
  });

test('files of a drive are told of one by one, and remembered for a while', async () => {
  const ask = (...ids: string[]) =>
    ann.read(
      `getGoogleDriveFiles(resourceIds: ${JSON.stringify(ids)}) { reason fileId data { label fileSize } }`,
    );
  // Without a connection the whole query fails, instead of giving a reason for each file.
  await expect(ask('a')).rejects.toThrow();
  connectGoogle(running.service, id, 'drive');
  put('drive', { id: 'a', name: 'The "big" plan', size: '12' } as { id: string });
  // The id comes from a link, which anybody may have written.
  const odd = 'x\r\n\r\nGET /elsewhere';
  // The line breaks must stay part of the id: the answer has one entry for each id asked, and the
  // odd one is merely not found. The size, stored as the text "12", arrives as a number.
  await expect(ask('a', odd)).resolves.toEqual([
    { reason: 'success', fileId: 'a', data: { label: 'The "big" plan', fileSize: 12 } },
    { reason: 'notFound', fileId: odd, data: null },
  ]);
  // The new record has no size, so the 12 expected below can come only from what was remembered.
  // The remembered file also stands first, though it was asked for second.
  put('drive', { id: 'a', name: 'New' } as { id: string });
  await expect(ask('b', 'a')).resolves.toMatchObject([
    { fileId: 'a', data: { fileSize: 12 } },
    { fileId: 'b' },
  ]);
});

test('an answer of many parts is read also when it was quoted, and part by part', () => {
  const part = (name: string, body: string) =>
    `--x\r\nContent-Type: application/http\r\nContent-ID: response-${name}\r\n\r\nHTTP/1.1 200\r\n\r\n${body}\r\n`;
  // The body of the second part breaks off in the middle. Its file id can still be told, since it
  // comes from the Content-ID header, and the first part is unharmed.
  const answer = `${part('a', '{"id":"a","name":"A"}')}${part('b', '{"id":')}--x--`;
  const read = [
    { fileId: 'a', reason: 'success', message: 'Success', data: { id: 'a', label: 'A' } },
    { fileId: 'b', reason: 'jsonParseError', message: 'Could not parse metadata' },
  ];
  expect(safeParseMultipartMixed(answer)).toEqual(read);
  // Escapes quotes and line breaks as inside a JSON string; the outer quotes are added in the call
  // below.
  const quoted = answer.replaceAll('"', '\\"').replaceAll('\r\n', '\\r\\n');
  expect(safeParseMultipartMixed(`"${quoted}"`)).toEqual(read);
  expect(safeParseMultipartMixed('{"error":{"code":401}}')).toBeNull();
});

/**
 * The fields in more come last, so an event can override the defaults, as the cancelled one does
 * with its status.
 */
const event = (event: string, calendar: string, more: object) => ({
  calendar,
  id: event,
  status: 'confirmed',
  created: '2026-01-01T00:00:00Z',
  updated: '2026-01-02T00:00:00Z',
  summary: event,
  ...more,
});

test('the events of all calendars are read, and one broken calendar keeps nobody from the others', async () => {
  await expect(ann.read('calendarAccounts { id }')).rejects.toThrow('Could not get access token');
  connectGoogle(running.service, id, 'calendar');
  put(
    'calendars',
    { id: 'home', summary: 'Home', colorId: '1', primary: true } as { id: string },
    { id: 'broken', summary: 'Broken' } as { id: string },
  );
  const hour = (n: number) => ({ dateTime: new Date(Date.UTC(2026, 0, 5, n)).toISOString() });
  // Of these, 251 timed events and the one of a whole day should come back, 252 in all. The
  // cancelled one is left out, and the mixed one, with a date as start but a time as end, is what
  // breaks its calendar.
  put(
    'calendarEvents',
    ...Array.from({ length: 251 }, (_, i) => event(`e${i}`, 'home', { start: hour(9), end: hour(10) })),
    event('day', 'home', { start: { date: '2026-01-06' }, end: { date: '2026-01-07' }, colorId: '2' }),
    event('gone', 'home', { start: hour(9), end: hour(10), status: 'cancelled' }),
    event('mixed', 'broken', { start: { date: '2026-01-05' }, end: hour(10) }),
  );
  // Spying on the prototype counts the calls of any instance and still runs the real method: one
  // for home and two for broken make 3.
  const listed = vi.spyOn(GoogleServices.prototype, 'listEvents');
  const events = await ann.read<{ id: string; summary: string }[]>(
    `calendarEvents(from: ${Date.UTC(2026, 0, 5)}) { id summary start isAllDay displayColor links }`,
  );
  // The broken calendar is tried twice.
  expect(listed).toHaveBeenCalledTimes(3);
  expect(events).toHaveLength(252);
  // Asked for alone, the broken calendar is an error, as there is no other whose events could be
  // given.
  await expect(ann.read('calendarEvents(calendar: "broken") { id }')).rejects.toThrow(
    'No calendar could be read',
  );
  // This event has no colour of its own and shows that of its calendar; the day event below has a
  // colorId, which goes first.
  expect(events[0]).toMatchObject({
    start: Date.UTC(2026, 0, 5, 9),
    isAllDay: false,
    displayColor: '#ac725e',
  });
  const day = events.find(({ summary }) => summary === 'day')!;
  expect(day).toMatchObject({
    start: Date.UTC(2026, 0, 6),
    isAllDay: true,
    displayColor: '#7ae7bf',
    links: '[]',
  });
  await expect(ann.read(`calendarEventById(id: "${day.id}") { summary status }`)).resolves.toEqual({
    summary: 'day',
    status: 'CONFIRMED',
  });
  await expect(
    ann.read('calendarAccounts { isConnected calendars { data { displayName isPrimary } } }'),
  ).resolves.toMatchObject([
    { isConnected: true, calendars: [{ data: { displayName: 'Home', isPrimary: true } }, {}] },
  ]);
  await expect(
    ann.read('calendarSettings { useTemplateForNewNote mobileReminders { openNoteMinutes } }'),
  ).resolves.toEqual({ useTemplateForNewNote: false, mobileReminders: { openNoteMinutes: 'FIVE_BEFORE' } });
});

test('who disconnects the calendar is out of it at once', async () => {
  connectGoogle(running.service, id, 'calendar');
  put('calendars', { id: 'home', summary: 'Home', primary: true } as { id: string });
  // Shows that the connection worked, so the rejection at the end can come only from
  // disconnecting.
  await ann.read('calendarAccounts { id }');
  await expect(ann.run('calendarDisconnect { success }')).resolves.toEqual({ success: true });
  await expect(ann.read('calendarAccounts { id }')).rejects.toThrow('Could not get access token');
});

test('calendar and drive are connected each alone, and left again', async () => {
  const { accounts } = running.service;
  // An account of its own, so that nothing connected for Ann in earlier tests counts here.
  const eve = accounts.create({ email: 'eve@example.com', password: 'secret1', name: 'Eve' });
  const { token, get: open, utility } = running.withToken(accounts.newToken(eve.id, 'd'));
  const code = running.service.identityToken('GOOGLE', eve.email);
  const credential = (scope: string) => utility('getScopedGoogleOAuthCredential', { secondToken: '', scope });
  const address = `/GoogleData.action?storeRefreshToken&calendarOnly=true&code=${code}`;
  // A link on a foreign page does nothing.
  const headers = { cookie: `auth="${token}"`, 'sec-fetch-site': 'cross-site' };
  expect((await fetch(running.url + address, { headers })).status).toBe(403);
  // The refused request must have left no credential behind. The same address then works through
  // open, so the code was not used up either.
  await expect(credential('/auth/calendar')).rejects.toMatchObject({ identifier: 'OAuthCredential.scope' });
  await open(address);
  const { accessToken } = await credential('/auth/calendar');
  await expect(credential('/auth/drive')).rejects.toMatchObject({ identifier: 'OAuthCredential.scope' });
  const list = () => {
    const headers = { authorization: `Bearer ${accessToken}` };
    return fetch(`${running.url}/calendar/v3/users/me/calendarList`, { headers });
  };
  // A new account has one calendar.
  expect(await (await list()).json()).toMatchObject({ items: [{ summary: 'Eve', primary: true }] });

  // A credential with a scope but no token takes the connection away.
  await utility('setOAuthCredential', { credential: { scope: '/auth/calendar' } });
  await expect(credential('/auth/calendar')).rejects.toMatchObject({ identifier: 'OAuthCredential.scope' });
  // What was issued before doesn't outlive it.
  expect((await list()).status).toBe(401);
});
