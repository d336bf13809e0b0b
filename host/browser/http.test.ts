/*
 * Runs the browser's HTTP client and its event stream against a real local server, whose answers
 * depend on the path: some end, some trickle, some fall silent. The tests share this server, which
 * starts before them and closes after them, while each makes its own client and collects what that
 * reports. Where a test waits for a silence to be noticed, it passes in a short limit.
 */
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { browserHttp, eventStream } from './http';

let server: Server;
let url: string;
function events(path: string, res: ServerResponse): void {
  if (path.endsWith('refused')) return void res.writeHead(503, 'down').end();
  // The first block must give one event with both data lines and an id that keeps its colons, the
  // block without data none. `event: pi` is cut off on purpose: the reader has to hold it until
  // the other half arrives.
  res.writeHead(200).write('event: sync\r\nid: c::7\r\ndata: [1,\r\ndata: 2]\r\n\r\n: nothing\n\nevent: pi');
  setTimeout(() => {
    res.write('ng\ndata: 1\n\n');
    // A path with neither ending leaves the response open, so only the client's own limit of 200
    // ms ends it.
    if (path.endsWith('ended')) res.end();
    if (path.endsWith('broken')) setTimeout(() => res.destroy(), 50);
  }, 20);
}
beforeAll(async () => {
  server = createServer((req, res) => {
    if (req.url?.startsWith('/events')) return events(req.url, res);
    res.writeHead(200);
    let parts = 0;
    const timer = setInterval(() => {
      res.write('part ');
      // `/slow` gets 20 parts in about 2 seconds and then its end, other paths one part and no
      // end.
      if (++parts < 20 && req.url === '/slow') return;
      clearInterval(timer);
      if (req.url === '/slow') res.end();
    }, 100);
  });
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  // Ends connections that are still in use, which `close` would otherwise wait for.
  server.closeAllConnections();
  server.close();
});

test('a silent network is told of while a call still waits, also if it has been back', async () => {
  const reports: boolean[] = [];
  const network = { isInternetReachable: null, type: 'unknown' as const, onChange: () => () => {} };
  const http = browserHttp((address) => address, { ...network, report: (is) => void reports.push(is) }, 300);
  const end = new AbortController();
  const get = (path: string) => http.request({ method: 'GET', url: url + path, signal: end.signal });
  const stalled = get('/stalled').catch(() => 'given up');
  await expect.poll(() => reports.at(-1)).toBe(false);
  // This is longer than the limit of 300 ms, so the timer looks again, but the same silence must
  // not be reported twice.
  await new Promise((done) => setTimeout(done, 400));
  expect(reports).toEqual([false]);
  // Even a 503 is an answer: it reports true and renews the last sign, from which the stalled call
  // then counts a new silence.
  await get('/events/refused');
  expect(reports.at(-1)).toBe(true);
  await expect.poll(() => reports.at(-1)).toBe(false);
  end.abort();
  expect(await stalled).toBe('given up');
});

test('a slow answer may take its time, a stalled one may not', async () => {
  const reports: boolean[] = [];
  const network = {
    isInternetReachable: null,
    type: 'unknown' as const,
    onChange: () => () => {},
    report: (is: boolean) => void reports.push(is),
  };
  const http = browserHttp((address) => address, network);
  // The timeout runs between signs, not over the whole call: `/slow` needs about 2000 ms, but each
  // part starts the 1500 ms anew.
  const get = (path: string) => http.request({ method: 'GET', url: url + path, timeout: 1500 });
  await expect(get('/slow').then((answer) => answer.text())).resolves.toBe('part '.repeat(20));
  await expect(get('/stalled')).rejects.toMatchObject({
    name: 'NetworkFailure',
    message: 'No answer in time',
  });
  // A call that its caller ends says nothing about the network.
  const given = http.request({ method: 'GET', url: `${url}/stalled`, signal: AbortSignal.timeout(50) });
  await expect(given).rejects.toMatchObject({ name: 'NetworkFailure' });
  // The third call was rejected too, but added no report because its own signal had been aborted.
  expect(reports).toEqual([true, false]);
});

test.each([
  ['ended', 'network error'],
  ['broken', 'network error'],
  ['silent', 'network error'],
  ['refused', 'down', 503],
  ['unreachable', 'network error'],
])('a stream of events that is %s says so once', async (path, message, status?) => {
  const heard: unknown[] = [];
  const address = path === 'unreachable' ? 'http://127.0.0.1:1' : `${url}/events/${path}`;
  const stream = eventStream(address, {}, 200);
  for (const name of ['sync', 'ping']) stream.on(name, (data, id) => heard.push([name, data, id]));
  const failure = await new Promise((fail) => stream.onError(fail));
  expect(failure).toEqual({ message, ...(status && { status }) });
  // A stream that opened delivers both events before it fails. The second has an empty id, since
  // each block starts without one.
  const isOpen = !status && path !== 'unreachable';
  expect(heard).toEqual(
    isOpen
      ? [
          ['sync', '[1,\n2]', 'c::7'],
          ['ping', '1', ''],
        ]
      : [],
  );
});
