/*
 * Runs a whole service over HTTP for each test and checks the pages on which notes are read in a
 * browser. Notes are made through a signed-in client's calls, and then their pages are fetched,
 * either as that client or by a plain `fetch` that carries no session. The service takes its time
 * from `now`, so a test moves the clock by changing that variable.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { deployment } from '../protocol/deployment';
import { type TestService, testService } from './testClient';

const HOUR = 3_600_000;
let now: number;
let running: TestService;
beforeEach(async () => {
  now = Date.UTC(2026, 5, 1);
  running = await testService({ now: () => now });
});
afterEach(() => running.end());

const text = (words: string) => `<qd-note><div>${words}</div></qd-note>`;

// The second case also has a slash after the guid, which the path has to allow.
test.each([
  ['as notes name each other', '?title=Ferry'],
  ['as people copy and mail it', '/?from=mail'],
])('the link to a note, %s, asks who one is and leads there, for its readers alone', async (_, end) => {
  const ann = await running.signIn();
  const { guid } = await ann.note('createNote', { note: { title: 'Ferry', content: text('7:40 & back') } });
  const path = `/shard/s1/nl/${ann.id}/${guid}${end}`;
  const page = await (await ann.get(path)).text();
  expect(page).toContain('7:40 &amp; back');
  // The app finds the note by this address.
  const address = `https://${deployment.serviceHost}/shard/s1/nl/${ann.id}/${guid}`;
  // The expected text stops before the closing quotation mark, because in the second case the
  // address ends with a slash.
  expect(page).toContain(`<form action="/"><input type="hidden" name="link" value="${address}`);
  const zoe = await running.signIn('zoe@example.com');
  expect((await zoe.get(path)).status).toBe(404);

  // This follows the redirect, so `asked.url` is the sign-in page including the target that it has
  // to remember.
  const asked = await fetch(running.url + path);
  expect(asked.url).toContain('/shard/s1/Login.action');
  const form = { method: 'POST', body: new URLSearchParams({ email: ann.email, password: 'secret1' }) };
  // The redirect is left alone here so that its location can be read. It may be relative, hence
  // the base below.
  const answer = await fetch(asked.url, { ...form, redirect: 'manual' });
  expect(new URL(answer.headers.get('location')!, asked.url).href).toBe(running.url + path);
});

test('a public note has a page for everybody, and who comes after its end reads that on one', async () => {
  const ann = await running.signIn();
  const { guid } = await ann.note('createNote', { note: { title: 'Ferry', content: text('7:40') } });
  // Only the path is kept, since the link names the public host and not the test server.
  const { pathname } = new URL((await ann.note('publishNoteLink', { guid })) as string);
  const open = () => fetch(running.url + pathname, { headers: { accept: 'text/html' } });
  expect(await (await open()).text()).toContain('<p>7:40</p>');
  await ann.note('unpublishNoteLink', { guid });
  const page = await open();
  expect(page.status).toBe(404);
  expect(await page.text()).toMatch(/<h1>There is no such note/);
});

test('the text before each sitting stays to be read', async () => {
  const ann = await running.signIn();
  const { guid } = await ann.note('createNote', { note: { title: 'Plan', content: text('first') } });
  const page = async (version = '') =>
    (await ann.get(`/shard/s1/NoteVersions.action?layout=APP&guid=${guid}${version}`)).text();
  expect(await page()).toContain('no earlier version');
  // Changes a second apart belong to one sitting, so “second” and “second and” leave no versions
  // of their own.
  for (const words of ['second', 'second and', 'second and third']) {
    now += 1000;
    await ann.note('updateNote', { note: { guid, content: text(words) } });
  }
  // The long pause ends the sitting, so the next change keeps “second and third” as a version.
  now += 2 * HOUR;
  await ann.note('updateNote', { note: { guid, content: text('last') } });
  // The page holds the links as HTML, so `&amp;` is turned back before they are requested. They
  // come newest first, as the expected order shows.
  const links = [...(await page()).matchAll(/&amp;version=(\d+)/g)].map(([, usn]) => `&version=${usn}`);
  expect(await Promise.all(links.map(page))).toEqual([
    expect.stringContaining('second and third'),
    expect.stringContaining('<p>first</p>'),
  ]);
});
