import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { browserHttp } from './http';

let server: Server;
let url: string;
beforeAll(async () => {
  server = createServer((req, res) => {
    res.writeHead(200);
    let parts = 0;
    const timer = setInterval(() => {
      res.write('part ');
      if (++parts < 20 && req.url === '/slow') return;
      clearInterval(timer);
      if (req.url === '/slow') res.end();
    }, 100);
  });
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

test('a slow answer may take its time, a stalled one may not', async () => {
  const reports: boolean[] = [];
  const network = {
    isInternetReachable: null,
    onChange: () => () => {},
    report: (is: boolean) => void reports.push(is),
  };
  const http = browserHttp((address) => address, network);
  const get = (path: string) => http.request({ method: 'GET', url: url + path, timeout: 1500 });
  await expect(get('/slow').then((answer) => answer.text())).resolves.toBe('part '.repeat(20));
  await expect(get('/stalled')).rejects.toMatchObject({
    name: 'NetworkFailure',
    message: 'No answer in time',
  });
  expect(reports).toEqual([true, false]);
});
