/**
 * The stream of changes, as server-sent events. Each device gets one long answer, with everything that has changed since
 * its last connection.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { safeParse } from '../../core/json';
import type { TLinkedNotebook } from '../../protocol/service';
import type { NoteShareRecord, ShareRecord } from '../desk';
import type { Change } from '../journal';
import type { Service } from '../service';
import { tokenOf } from '../signIn/tokens';
import { callerOf } from './commands';
import type { StreamedDocument } from './entities';

export const CONNECT_PATH = '/sync/v1/connect';
const BATCH = 500;
const MOST_UNREAD_BYTES = 32 * 1024 * 1024;
/** For each user. */
const MOST_STREAMS = 10;
const PING_INTERVAL_MS = 20_000;

interface Connection {
  userID: number;
  device: string | null;
  /** The numbers of the entity types that the device wants. Null for all. */
  types: ReadonlySet<number> | null;
  send(event: string, data: string | object, time?: number): void;
  /** Breaks the connection without notice, as a network does. */
  drop(): void;
  /** Closes the connection if its tokens have expired. */
  check(): void;
}

export class Streams {
  private readonly service: Service;
  private readonly connections = new Set<Connection>();
  /** The device whose call is being carried out. */
  private caller: string | null = null;

  constructor(service: Service) {
    this.service = service;
    service.entities.onDocument((userID, document) => this.deliver(userID, document));
    service.journal.follow((changes) => this.follow(changes));
  }

  connect(req: IncomingMessage, res: ServerResponse, { searchParams }: URL): void {
    const { service } = this;
    const { id: userID } = callerOf(service, req);
    const id = searchParams.get('connectionId') || randomUUID();
    const ends = Number(searchParams.get('expiration') || Number.POSITIVE_INFINITY);
    const types = safeParse<number[]>(searchParams.get('entityFilter'));
    const isGood = () => {
      try {
        callerOf(service, req);
        return service.now() < ends;
      } catch {
        return false;
      }
    };
    const connection: Connection = {
      userID,
      device: this.deviceOf(tokenOf(req)),
      types: Array.isArray(types) ? new Set(types) : null,
      send(event, data, time = 0) {
        // The connection has been closed, but its end hasn't arrived yet.
        if (res.writableEnded) return;
        const text = typeof data === 'string' ? data : JSON.stringify(data);
        // A reader that is too slow comes back and gets what it has missed.
        if (res.writableLength > MOST_UNREAD_BYTES) res.destroy();
        else res.write(`event: ${event}\nid: ${id}::${time}\ndata: ${text}\n\n`);
      },
      drop: () => res.destroy(),
      check() {
        if (res.writableEnded || isGood()) return;
        connection.send('exception', { status: 401, message: 'Authentication Expired' });
        res.end();
      },
    };
    res.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-store' });
    connection.send('connection', id);
    // If this name has changed since the last connection, devices know that commands may have been lost.
    connection.send('run', service.journal.numbers.run);
    this.sendBacklog(connection, Number(searchParams.get('lastConnection')) || 0);
    this.connections.add(connection);
    const own = [...this.connections].filter((one) => one.userID === userID);
    for (const oldest of own.slice(0, -MOST_STREAMS)) oldest.drop();
    const timer = setInterval(() => {
      connection.send('ping', '1');
      connection.check();
    }, PING_INTERVAL_MS);
    timer.unref();
    res.on('close', () => {
      clearInterval(timer);
      this.connections.delete(connection);
    });
  }
  private sendBacklog(connection: Connection, after: number): void {
    const { entities } = this.service;
    const missed = entities.since(connection.userID, after).filter((one) => isWanted(connection, one));
    for (let at = 0; at < missed.length; at += BATCH) {
      const batch = missed.slice(at, at + BATCH);
      connection.send('sync', batch, batch.at(-1)!.updated);
    }
    connection.send('complete', [], entities.newest(connection.userID));
  }

  private deliver(userID: number, document: StreamedDocument): void {
    for (const connection of this.connections) {
      if (connection.userID !== userID || !isWanted(connection, document)) continue;
      const send = () => connection.send('event', document, document.updated);
      const trouble = this.service.switches.take('event', userID);
      // If the test has ordered an HTTP status, the event gets lost.
      if (trouble?.drop === 'before') connection.drop();
      else if (trouble?.delay) setTimeout(send, trouble.delay);
      else if (!trouble?.status) send();
      if (trouble?.drop === 'after') connection.drop();
    }
  }

  // ------------------------------------------------------------------------------------------ notes

  private deviceOf(token: string): string | null {
    try {
      return this.service.accounts.session(token).device;
    } catch {
      return null;
    }
  }
  /** Carries out a call. The device that makes it isn't told of its own changes. */
  during<T>(token: string, call: () => T): T {
    this.caller = this.connections.size ? this.deviceOf(token) : null;
    try {
      return call();
    } finally {
      this.caller = null;
    }
  }
  /**
   * Devices fetch notes and messages themselves. The stream only tells them that there is something new, and which of the
   * notes that are shared singly has changed or is no longer shared: no list of changes shows that.
   */
  private follow(changes: readonly Change[]): void {
    if (this.connections.size === 0) return;
    const { caller } = this;
    const owners = new Set<number>();
    /** Messages are numbered for each user who takes part. */
    const readers = new Set<number>();
    const single: [person: number, note: string][] = [];
    /** Notebooks that somebody may no longer see. */
    const ended = new Set<string>();
    let haveSessionsEnded = false;
    for (const [table, key, value] of changes) {
      if (table.startsWith('meta:')) owners.add(Number(table.slice('meta:'.length)));
      if (table === 'events') readers.add(Number(key));
      if (table === 'sessions') haveSessionsEnded = true;
      if (table.startsWith('share:') && value === null) ended.add(key);
      if (table.startsWith('noteShare:') && value === null) {
        const [note = '', person] = key.split('/');
        single.push([Number(person), note]);
      }
      if (table.startsWith('note:'))
        for (const { noteGuid, person } of this.service.journal
          .table<NoteShareRecord>(table.replace('note', 'noteShare'))
          .values())
          if (noteGuid === key) single.push([person, key]);
    }
    this.service.journal.afterCommit(() => {
      if (haveSessionsEnded) for (const connection of this.connections) connection.check();
      for (const connection of this.connections) {
        const { userID, device } = connection;
        if (device !== null && device === caller) continue;
        for (const [person, note] of single) if (this.isPerson(userID, person)) connection.send('news', note);
        if (
          readers.has(userID) ||
          this.hasLost(userID, ended) ||
          [...owners].some((owner) => this.isReader(userID, owner))
        )
          connection.send('news', '1');
      }
    });
  }
  /** Whether the user can see anything in this library. */
  private isReader(userID: number, owner: number): boolean {
    const user = this.service.accounts.byID(userID);
    if (owner === userID || (owner < 0 && user?.business?.id === -owner)) return true;
    const library = this.service.library(owner);
    return ['share', 'noteShare'].some((table) =>
      [...library.table<ShareRecord>(table).values()].some(({ person }) => this.isPerson(userID, person)),
    );
  }
  /** Whether the user was a guest of one of these notebooks. The device removes it once it is refused there. */
  private hasLost(userID: number, ended: ReadonlySet<string>): boolean {
    if (!ended.size) return false;
    const linked = this.service.library(userID).table<TLinkedNotebook>('linked').values();
    return [...linked].some(({ sharedNotebookGlobalId }) => ended.has(sharedNotebookGlobalId ?? ''));
  }
  private isPerson(userID: number, person: number): boolean {
    const { people } = this.service;
    return people.userOf(people.known(person))?.id === userID;
  }
}

function isWanted({ types }: Connection, { instance: { ref } }: StreamedDocument): boolean {
  const ends = 'src' in ref ? [ref.src, ref.dst] : [ref];
  return types === null || ends.some(({ type }) => types.has(type));
}
