/**
 * Receives the events and metrics that an app may send, and shows them, so that people see what would leave the device.
 */

import { isAtThisMachine } from '../../mail/letters';
import type { Service } from '../../service';
import { defineFeature } from '../defineFeature';

/** The addresses of the event collector, the measuring service and the log intake. */
const INTAKE = /^\/(e|batch|v1\/input\/[^/]+)$/;
const MOST_KEPT = 500;
const LONGEST_KEPT = 64 * 1024;
/** The newest ones, only in memory. */
const received = new WeakMap<Service, string[]>();

export default defineFeature({
  answer({ service, req, res, path, body }) {
    const kept = received.get(service) ?? [];
    if (req.method === 'POST' && INTAKE.test(path)) {
      const text = new TextDecoder().decode(body.subarray(0, LONGEST_KEPT)).trim();
      received.set(service, [...kept, `${path} ${text}`].slice(-MOST_KEPT));
      res.writeHead(204).end();
      return true;
    }
    if (req.method !== 'GET' || path !== '/telemetry') return false;
    // This contains data of all users.
    const isAllowed = isAtThisMachine(req);
    res.writeHead(isAllowed ? 200 : 403, { 'Content-Type': 'text/plain; charset=utf-8' });
    res.end(isAllowed ? kept.join('\n') : 'It can be read only on the machine that runs this service.');
    return true;
  },
});
