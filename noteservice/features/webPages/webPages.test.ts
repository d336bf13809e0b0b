import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { testService } from '../../testClient';
import { headOf } from './pageHead';
import { isPublic, readHead, readPage, readPicture } from './readPage';
import { Turns } from './turns';

const seen: (string | undefined)[] = [];
const site = createServer((req, res) => {
  seen.push(req.headers.authorization, req.headers.cookie);
  const { port } = site.address() as AddressInfo;
  const to = {
    '/moved': '/page',
    '/inside': `http://127.0.0.2:${port}/page`,
    '/file': 'file:///etc/hosts',
    '/round': '/round',
  }[req.url!];
  if (to) res.writeHead(302, { Location: to }).end();
  else if (req.url === '/large')
    res.writeHead(200, { 'Content-Type': 'text/html' }).end(Buffer.alloc(11 * 1024 * 1024));
  else if (req.url === '/drawing') res.writeHead(200, { 'Content-Type': 'image/svg+xml' }).end();
  else if (req.url === '/picture') res.writeHead(200, { 'Content-Type': 'image/png' }).end();
  else
    res
      .writeHead(200, { 'Content-Type': 'text/html; charset=iso-8859-1' })
      .end(Buffer.from('<title>Fl\xf6de', 'latin1'));
});
let at = '';
beforeAll(async () => {
  await new Promise<void>((done) => site.listen(0, '0.0.0.0', done));
  at = `127.0.0.1:${(site.address() as AddressInfo).port}`;
});
afterAll(() => void site.close());
const onlySite = (address: string) => address === '127.0.0.1';

test.each([
  ['8.8.8.8', true],
  ['2606:4700::1111', true],
  ['127.0.0.1', false],
  ['10.1.2.3', false],
  ['172.31.0.1', false],
  ['169.254.169.254', false],
  ['::1', false],
  ['::ffff:10.0.0.1', false],
  ['64:ff9b::a00:1', false],
  ['2002:a00:1::', false],
  ['fd00::1', false],
  ['fe80::1', false],
  ['', false],
])('whether everybody reaches %s: %s', (address, expected) => expect(isPublic(address)).toBe(expected));

test('a page is read where redirects lead, without anybody’s secrets', async () => {
  await expect(readPage(`http://ann:secret@${at}/moved`, onlySite)).resolves.toEqual({
    address: `http://${at}/page`,
    type: 'text/html; charset=iso-8859-1',
    text: '<title>Flöde',
  });
  expect(seen.filter(Boolean)).toEqual([]);
});

test.each([
  ['/inside', 'Not a public address'],
  ['/file', 'Not a web address'],
  ['/round', 'Too many redirects'],
  ['/large', 'Too large'],
  ['/picture', 'Not a page'],
])('%s is refused: %s', async (path, reason) => {
  await expect(readPage(`http://${at}${path}`, onlySite)).rejects.toThrow(reason);
});

test.each([
  [
    '<!doctype html><html><head><title>Tides &amp;\n moon</title><link rel="icon" href="i.png"></head>',
    { title: 'Tides & moon', icon: 'https://sea.example/i.png' },
  ],
  [
    `<link href=/a.png REL="apple-touch-icon"><script>if (a<b) c = '<title>No</title>'</script><body><title>x</title>`,
    { title: '', icon: 'https://sea.example/a.png' },
  ],
  [`<title>${'<b>'.repeat(1e6)}`, { title: '', icon: 'https://sea.example/favicon.ico' }],
])('a page calls itself what stands before its text: %#', (page, expected) =>
  expect(headOf(page, 'https://sea.example/a')).toEqual(expected),
);
test('only the beginning of a long page is read for its name', async () => {
  await expect(readHead(`http://${at}/large`, onlySite)).resolves.toMatchObject({ title: '' });
});

test('everybody reads one page at a time', async () => {
  const turns = new Turns(1);
  const ends: (() => void)[] = [];
  const begun: string[] = [];
  const read = (person: number, page: string) =>
    turns.take(person, () => {
      begun.push(page);
      return new Promise<void>((end) => ends.push(end));
    });
  const all = [read(1, 'first'), read(1, 'second'), read(2, 'other')];
  expect(begun).toEqual(['first', 'other']);
  ends.shift()!();
  await all[0];
  expect(begun).toEqual(['first', 'other', 'second']);
  for (const end of ends) end();
  await Promise.all(all);
});

test('pictures come as they are; what may hold scripts doesn’t', async () => {
  const { bytes, type } = await readPicture(`http://${at}/picture`, onlySite);
  expect([type, bytes.length]).toEqual(['image/png', 0]);
  for (const path of ['/page', '/drawing'])
    await expect(readPicture(`http://${at}${path}`, onlySite)).rejects.toThrow('Not a picture');
});

test('the service’s own network is closed, by whatever name, and nobody asks without an account', async () => {
  const running = await testService();
  const { port } = new URL(running.url);
  for (const host of ['localhost', '127.0.0.1', '[::1]', '2130706433', '0x7f.1'])
    await expect(readPage(`http://${host}:${port}/`)).rejects.toThrow('Not a public address');
  const answer = await fetch(`${running.url}/webPage`, { method: 'POST', body: `http://${at}/page` });
  expect(answer.ok).toBe(false);
  await running.end();
});
