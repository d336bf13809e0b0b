/*
 * Checks that the browser's HTTP client gives up on an upload that stands still, but not on one
 * that is merely slow. The client is bundled in memory and put into a page of a small local
 * server, which counts the bytes it receives. The same body goes first to an address that stops
 * reading and then to one that reads on.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { chromium as browsers } from 'playwright-core';
import { build, type Rolldown } from 'vite';
import { expect, onTestFinished, test } from 'vitest';
import type { browserHttp } from '../host/browser/http';
import { chromium } from '../tools/chromium';

/**
 * The bundle is a plain script that leaves its exports in a global of this name.
 */
declare global {
  var client: { browserHttp: typeof browserHttp };
}
/**
 * The upload of 20,000,000 bytes at 5,000,000 a second takes about 4 seconds, well over twice this
 * limit of 1.5.
 */
const TIMEOUT_MS = 1500;

test('a large file may take longer than any answer may, as long as it goes on', async () => {
  const built = (await build({
    configFile: false,
    logLevel: 'error',
    build: { write: false, lib: { entry: 'host/browser/http.ts', name: 'client', formats: ['iife'] } },
  })) as Rolldown.RolldownOutput[];
  const server = createServer((req, res) => {
    // An empty page from the same server, so that the uploads stay within one origin.
    if (req.method === 'GET') return void res.setHeader('content-type', 'text/html').end('<p>');
    let size = 0;
    req.on('data', (part: Buffer) => {
      size += part.length;
      // Reading stops after the first part, so the end isn't reached and no answer is sent.
      if (req.url === '/stalled') req.pause();
    });
    req.on('end', () => res.setHeader('x-size', size).end('there'));
  });
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  const browser = await browsers.launch(chromium as never);
  onTestFinished(async () => {
    await browser.close();
    // The stalled upload would otherwise hold its connection open, and close waits for
    // connections.
    server.closeAllConnections();
    server.close();
  });
  const page = await browser.newPage();
  const session = await page.context().newCDPSession(page);
  // The browser itself is slow: the system could take over the whole file at once, and nobody would see it go.
  await session.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 0,
    downloadThroughput: -1,
    uploadThroughput: 5_000_000,
  });
  await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  await page.addScriptTag({ content: built[0]!.output[0].code });
  const send = (url: string) =>
    page.evaluate(
      async ([to, timeout]) => {
        const start = performance.now();
        const http = client.browserHttp((address) => address, { report() {} } as never);
        const body = new Uint8Array(20_000_000);
        // Success and failure both become plain lists, since an error or an answer with methods
        // wouldn't come out of the page intact.
        const answer = await http.request({ method: 'POST', url: to, body, timeout }).then(
          (one) => [one.status, one.text(), one.headers['x-size']],
          (error: Error) => [error.name, error.message],
        );
        return { answer, time: performance.now() - start };
      },
      [url, TIMEOUT_MS] as const,
    );
  // First, since a connection that has carried much takes over the whole file though nobody reads it.
  expect((await send('/stalled')).answer).toEqual(['NetworkFailure', 'No answer in time']);
  const { answer, time } = await send('/slow');
  expect(answer).toEqual([200, 'there', '20000000']);
  expect(time).toBeGreaterThan(2 * TIMEOUT_MS);
}, 120_000);
