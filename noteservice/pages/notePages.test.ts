/*
 * Opens the pages of notes as a browser would, by requests to a running test service, and examines
 * the markup that comes back. Each test has a service of its own, which is ended afterwards. Notes
 * and shares are mostly made through a signed-in client, while files, resources and tasks are put
 * straight into the service. The table of markup examples calls `noteHtml` directly instead.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { deployment } from '../../protocol/deployment';
import { TContactType } from '../../protocol/service';
import { ClientVantleTypes } from '../../protocol/vantle';
import { type TestService, testService } from '../testClient';
import { noteHtml } from './noteHtml';

const HOUR = 3_600_000;
let now: number;
let running: TestService;
beforeEach(async () => {
  now = Date.UTC(2026, 5, 1);
  // The service gets the time from this function, so a test that adds to `now` moves its clock on.
  running = await testService({ now: () => now });
});
afterEach(() => running.end());

const text = (words: string) => `<qd-note><div>${words}</div></qd-note>`;

test.each([
  ['as notes name each other', '?title=Ferry'],
  ['as people copy and mail it', '/?from=mail'],
])('the link to a note, %s, asks who one is and leads there, for its readers alone', async (_, end) => {
  const ann = await running.signIn();
  const note = { title: 'Ferry', content: text('7:40 & back') };
  const { guid, notebookGuid } = await ann.note('createNote', { note });
  const path = `/shard/s1/nl/${ann.id}/${guid}${end}`;
  const page = await (await ann.get(path)).text();
  expect(page).toContain('7:40 &amp; back');
  // The app finds the note by this address.
  const address = `https://${deployment.serviceHost}/shard/s1/nl/${ann.id}/${guid}`;
  expect(page).toContain(`<form action="/"><input type="hidden" name="link" value="${address}`);
  // Zoe asks for the same path twice. It is 404 until the notebook is shared with her and 200
  // after that, even with privilege 0.
  const zoe = await running.signIn('zoe@example.com');
  expect((await zoe.get(path)).status).toBe(404);

  const recipientContacts = [{ type: TContactType.EMAIL, id: zoe.email }];
  const shareTemplate = { notebookGuid, recipientContacts, privilege: 0 };
  await ann.note('createOrUpdateNotebookShares', { shareTemplate });
  expect((await zoe.get(path)).status).toBe(200);

  // Without a token, fetch is redirected to the login page. The address of that page carries the
  // way back, as the form below sends nothing but email and password.
  const asked = await fetch(running.url + path);
  expect(asked.url).toContain('/shard/s1/Login.action');
  expect(await asked.text()).toContain('No account yet?');
  const form = { method: 'POST', body: new URLSearchParams({ email: ann.email, password: 'secret1' }) };
  // If fetch followed the redirect, its location header couldn't be read. That may be relative, so
  // it is resolved before it is compared with the first path, query included.
  const answer = await fetch(asked.url, { ...form, redirect: 'manual' });
  expect(new URL(answer.headers.get('location')!, asked.url).href).toBe(running.url + path);
});

test('a public note has a page for everybody with its pictures, and who comes after its end reads that on one', async () => {
  const ann = await running.signIn();
  const { guid } = await ann.note('createNote', { note: { title: 'Ferry', content: text('7:40') } });
  const { pathname } = new URL((await ann.note('publishNoteLink', { guid })) as string);
  const open = (file = '') => fetch(running.url + pathname + file, { headers: { accept: 'text/html' } });
  expect(await (await open()).text()).toContain('<p>7:40</p>');

  const files = ['a map', 'taken out of the text'].map((words) => new TextEncoder().encode(words));
  // The text will name the first file alone, though both become resources of the note. The 404 for
  // the other shows that a public page gives out what its text shows, not whatever belongs to the
  // note.
  const [shown, other] = files.map((data) => running.service.files.write(data));
  await ann.note('updateNote', { note: { guid, content: `<qd-note><qd-media hash="${shown}"/></qd-note>` } });
  for (const data of files)
    running.service.library(ann.id).addResource({ noteGuid: guid!, data, mime: 'image/png', attributes: {} });
  const address = /<img src="([^"]+)"/.exec(await (await open()).text())![1]!;
  const picture = new URL(address, running.url + pathname);
  expect(await (await fetch(picture)).text()).toBe('a map');
  expect((await open(`/${other}`)).status).toBe(404);

  // A million elements are opened and none is closed, 3 million characters in all. The page must
  // still come, with a notice in place of the rest.
  await ann.note('updateNote', { note: { guid, content: text('<b>'.repeat(1e6)) } });
  expect(await (await open()).text()).toContain('The rest of this note is too long');

  // No title is sent along, yet with this quality the page takes its name from the text and has no
  // heading.
  const note = { guid, content: text('Back at 9'), attributes: { noteTitleQuality: 0 } };
  await ann.note('updateNote', { note });
  const untitled = await (await open()).text();
  expect(untitled).toContain('<title>Back at 9</title>');
  expect(untitled).not.toContain('<h1>');

  await ann.note('unpublishNoteLink', { guid });
  expect((await fetch(picture)).status).toBe(404);
  const page = await open();
  expect(page.status).toBe(404);
  expect(await page.text()).toMatch(/<h1>There is no such note/);
});

test('the page of a public note has its tasks in order, each once', async () => {
  const ann = await running.signIn();
  // The place stands twice in the text with the same group id. If the tasks were written at both,
  // their names would come again after 'Back' in the list below.
  const place = '<div style="--qd-task-group:true; --qd-id:g"></div>';
  const content = `<qd-note>${place}<p>Back at 9</p>${place}</qd-note>`;
  const { guid: note } = await ann.note('createNote', { note: { title: 'Ferry', content } });
  // They are put in as Rope, Tent, Oars, so the sort weights must bring Oars to the front.
  for (const label of ['Rope', 'Tent', 'Oars'])
    running.service.entities.put(
      {
        ref: { id: label, type: ClientVantleTypes.EntityType.TASK },
        taskGroupNoteLevelID: 'g',
        label,
        sortWeight: label,
      },
      { note: note! },
    );
  const { pathname } = new URL((await ann.note('publishNoteLink', { guid: note })) as string);
  const page = await (await fetch(running.url + pathname)).text();
  expect(page.match(/Oars|Rope|Tent|Back/g)).toEqual(['Oars', 'Rope', 'Tent', 'Back']);
});

test('the public address of a note ends with the rights of the guest who made it', async () => {
  const [ann, zoe] = [await running.signIn(), await running.signIn('zoe@example.com')];
  const { guid } = await ann.note('createNote', { note: { title: 'Ferry', content: text('7:40') } });
  const recipientContacts = [{ type: TContactType.EMAIL, id: zoe.email }];
  const share = () =>
    ann.note('createOrUpdateSharedNotes', { request: { noteGuid: guid, recipientContacts, privilege: 2 } });
  await share();
  // Publishing with this token is done by Zoe's right to the note, so the link depends on her
  // share.
  const { authenticationToken } = await zoe.note('authenticateToNote', { guid: guid! });
  const guest = running.withToken(authenticationToken!);
  const address = new URL((await guest.note('publishNoteLink', { guid })) as string).pathname;
  const isPublic = async (path = address) => (await fetch(running.url + path)).ok;
  const shareDate = async () => (await ann.note('getNote', { guid: guid! })).attributes!.shareDate ?? null;
  expect([await isPublic(), await shareDate()]).toEqual([true, expect.any(Number)]);
  await ann.note('manageNoteShares', { parameters: { noteGuid: guid, membershipsToUnshare: [zoe.id] } });
  expect([await isPublic(), await shareDate()]).toEqual([false, null]);
  // Sharing anew gives Zoe her rights again, but mustn't revive an address that has ended.
  await share();
  expect(await isPublic()).toBe(false);
  // The owner's own is another one.
  const own = new URL((await ann.note('publishNoteLink', { guid })) as string).pathname;
  expect([await isPublic(), await isPublic(own)]).toEqual([false, true]);
});

// In the fourth row the note begins with Latin letters, so the Hebrew list says rtl, once for all
// blocks inside it. In the fifth the first letter is Hebrew, which makes rtl the usual direction,
// and the table has to say ltr. Of the numbers, colspan 2 and start 3 stay, while the rowspan
// isn't a number and goes.
test.each([
  [
    '<ul><li><qd-todo checked="true"/><div>Tent &amp; rope</div></li></ul>',
    '<ul><li><input type="checkbox" disabled checked><p>Tent &amp; rope</p></li></ul>',
  ],
  ['<ol start="3" type="a"><li>Rope</li></ol>', '<ol start="3"><li>Rope</li></ol>'],
  [
    '<table style="x"><tr><td onclick="x" colspan="2" rowspan="x"><div><b>9</b></div></td></tr></table>',
    '<div class="table"><table><tr><td colspan="2"><p><b>9</b></p></td></tr></table></div>',
  ],
  [
    '<div>Rope</div><div>7:40</div><ul><li><div>חבל</div></li></ul><div>Tent</div>',
    '<p>Rope</p><p>7:40</p><ul dir="rtl"><li><p>חבל</p></li></ul><p>Tent</p>',
  ],
  [
    '<div><div>1. חבל</div><div>7:40</div></div><table><tr><td>Tent</td></tr></table>',
    '<div><p>1. חבל</p><p>7:40</p></div><div class="table" dir="ltr"><table><tr><td>Tent</td></tr></table></div>',
  ],
  ['<a href="https://a.example/?b&amp;c">map</a>', '<a href="https://a.example/?b&amp;c">map</a>'],
  ['<a href=" javascript:alert(1)">map</a><script>x</script><img src="x" onerror="y"/>', 'map'],
  ['<div style="display:none">secret</div><qd-crypt>c2VjcmV0</qd-crypt><qd-media hash="0"/>', ''],
  ['&lt;script&gt;<![CDATA[<b>]]>', '&lt;script&gt;&lt;b&gt;'],
])('a page keeps the form of a note, but nothing that could harm its reader: %s', (qdml, html) => {
  // A refused address costs the link but not its words: the javascript one leaves plain 'map'.
  const link = (address: string) => (address.startsWith('https:') ? address : null);
  expect(noteHtml(`<qd-note>${qdml}</qd-note>`, { resources: [], files: '', link }).text).toBe(html);
});

test('the links of a page lead to other notes and other sites, and to no other page of the service', async () => {
  const ann = await running.signIn();
  const here = `${running.url}/shard/s1`;
  const own = `https://${deployment.serviceHost}/shard/s1`;
  // Both `here`, where the test runs, and `own` count as the service. The first two addresses lead
  // to notes and the third to another site, where the path doesn't matter. The others lead
  // elsewhere in the service, two of them by a detour: '/sh/../setAuthToken' is '/setAuthToken'
  // once the dots are resolved, so the beginning of the written path proves nothing.
  const addresses = [
    `${own}/nl/1/a-b?title=Tent`,
    `${here}/sh/a-b/key`,
    'https://example.org/setAuthToken',
    `${own}/setAuthToken?auth=S`,
    `${own}/sh/../setAuthToken?auth=S`,
    `${here}/setAuthToken?auth=S`,
    `${running.url}/x/../Login.action`,
  ];
  const content = text(addresses.map((address) => `<a href="${address}">x</a>`).join(''));
  const { guid } = await ann.note('createNote', { note: { title: 'Links', content } });
  const { pathname } = new URL((await ann.note('publishNoteLink', { guid })) as string);
  const page = await (await fetch(running.url + pathname)).text();
  // The whole list is compared, so the other four must have lost their links. The note under `own`
  // gets a relative address, which stays on the host where the page was opened.
  expect([...page.matchAll(/<a href="([^"]+)"/g)].map(([, address]) => address)).toEqual([
    '../../nl/1/a-b?title=Tent',
    addresses[1],
    addresses[2],
  ]);
});

test('an earlier text still shows the picture that was taken out since, but not to those with whom the note is shared', async () => {
  const ann = await running.signIn();
  const library = running.service.library(ann.id);
  const data = new TextEncoder().encode('a map');
  const hash = running.service.files.write(data);
  const { guid } = library.createNote({ title: 'Ferry', content: `<qd-media hash="${hash}"/>` });
  library.addResource({ noteGuid: guid, data, mime: 'image/png', attributes: {} });
  library.updateNote({ guid, content: text('Gone') }, { deactivate: [hash] });
  const path = '/shard/s1/NoteVersions.action';
  const [, usn] = /&amp;version=(\d+)/.exec(await (await ann.get(`${path}?guid=${guid}`)).text())!;
  const page = await (await ann.get(`${path}?guid=${guid}&version=${usn}`)).text();
  const { pathname } = new URL(/<img src="([^"]+)"/.exec(page)![1]!, running.url + path);
  expect(await (await ann.get(pathname)).text()).toBe('a map');

  const zoe = await running.signIn('zoe@example.com');
  const recipientContacts = [{ type: TContactType.EMAIL, id: zoe.email }];
  const request = { noteGuid: guid, recipientContacts, privilege: 1 };
  await ann.note('createOrUpdateSharedNotes', { request });
  // Zoe may read the note as it is now, so the 404 and 403 that follow concern its past alone.
  expect((await zoe.get(`/shard/s1/nl/${ann.id}/${guid}`)).status).toBe(200);
  expect((await zoe.get(pathname)).status).toBe(404);
  expect((await zoe.get(`${path}?guid=${guid}&version=${usn}`)).status).toBe(403);
});

test('the text before each sitting stays to be read, and a long one that is deleted at once', async () => {
  const ann = await running.signIn();
  const { guid } = await ann.note('createNote', { note: { title: 'Plan', content: text('first') } });
  const page = async (version = '') =>
    (await ann.get(`/shard/s1/NoteVersions.action?layout=APP&guid=${guid}${version}`)).text();
  expect(await page()).toContain('no earlier version');
  // Three changes a second apart are one sitting, so what stays is 'first', the text before it.
  // 'second' and 'second and' are passed over.
  for (const words of ['second', 'second and', 'second and third']) {
    now += 1000;
    await ann.note('updateNote', { note: { guid, content: text(words) } });
  }
  // After two hours a new sitting begins, and the text before it, 'second and third', stays.
  now += 2 * HOUR;
  // With its 523 characters it is kept when 'last' replaces it at the same moment, within the
  // sitting. The short 'last' isn't kept when it is emptied in turn.
  const long = `An afternoon of words. ${'word '.repeat(100)}`;
  // It is deleted by mistake soon after it was written.
  for (const words of [long, 'last', ''])
    await ann.note('updateNote', { note: { guid, content: text(words) } });
  const links = [...(await page()).matchAll(/&amp;version=(\d+)/g)].map(([, usn]) => `&version=${usn}`);
  expect(await Promise.all(links.map(page))).toEqual([
    expect.stringContaining('An afternoon'),
    expect.stringContaining('second and third'),
    expect.stringContaining('<p>first</p>'),
  ]);
  // By default, dates for fa-IR have the Persian calendar and Persian digits, which \d doesn't
  // match. The list must still show a year that begins with 20, in Latin digits.
  running.service.accounts.update(ann.id, { preferredLanguage: 'fa-IR' });
  expect(await page()).toMatch(/>20\d\d\/\d/);
});
