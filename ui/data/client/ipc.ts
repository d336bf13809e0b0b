/*
 * Carries requests, updates and events between the page and the worker as JSON texts. A request
 * waits under its number until a message with that number settles it. Messages without a number
 * are sorted by their action and go to a watcher, the event listeners or the trace sink. Listening
 * begins in the constructor, and `init` resolves once the worker has returned the greeting.
 */
import { deserializeError, type SerializedError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { safeParse } from '../../../core/json';
import { logger } from '../../../core/logger';
import { setTraceSink } from '../../../core/trace';
import type { WorkerHandle } from '../../../host/types';
import { type Envelope, IPCMessageID, type VelloraEvent } from '../../../protocol/bridge';
import type { Update } from '../../../protocol/updates';

type Message = Envelope['message'];

/** The page's side of the message bridge. */
export class VelloraWorkerIPC {
  private readonly worker: WorkerHandle;
  private readonly sender: string;
  private last = 0;
  private readonly waiting = new Map<number, { resolve(result: never): void; reject(error: Error): void }>();
  private readonly watchers = new Map<string, (update: Update) => void>();
  private readonly eventListeners = new Set<(event: VelloraEvent, data: unknown) => void>();
  private onHello: (() => void) | null = null;

  constructor(worker: WorkerHandle, ipcRendererID: string) {
    this.worker = worker;
    // `receive` drops envelopes with another sender, so an id is made up if none is given.
    this.sender = ipcRendererID || uuid();
    worker.onMessage((text) => this.receive(text));
  }

  async init(): Promise<void> {
    // The resolver is in place before the greeting is sent, so the reply can't come too early.
    const greeted = new Promise<void>((resolve) => {
      this.onHello = resolve;
    });
    this.send({ action: IPCMessageID.HELLO });
    await greeted;
    addEventListener('pagehide', (event) => {
      // A persisted page may be shown again from the browser's cache, so it keeps its connection.
      if (!event.persisted) this.send({ action: IPCMessageID.GOODBYE });
    });
  }

  request<T>(action: IPCMessageID, data?: unknown): Promise<T> {
    return new Promise((resolve, reject) => {
      // Numbers start at 1. The entry is stored before sending, so that the answer finds it.
      const id = ++this.last;
      this.waiting.set(id, { resolve, reject });
      this.send({ action, id, data });
    });
  }
  /** Without an answer. */
  send(message: Message): void {
    this.worker.postMessage(JSON.stringify({ sender: this.sender, message }));
  }
  watch(watcherGuid: string, listener: (update: Update) => void): void {
    this.watchers.set(watcherGuid, listener);
  }
  unwatch(watcherGuid: string): void {
    this.watchers.delete(watcherGuid);
  }
  onVelloraEvent(listener: (event: VelloraEvent, data: unknown) => void): () => void {
    this.eventListeners.add(listener);
    return () => this.eventListeners.delete(listener);
  }

  private receive(text: string): void {
    const envelope = safeParse<Envelope>(text);
    // Without an envelope the sender is undefined, which drops the text too.
    if (envelope?.sender !== this.sender) return;
    const { action, id, data, result, error } = envelope.message;
    if (id !== undefined) {
      // The entry is removed before it is settled, so a second answer with the same number finds
      // nothing and is ignored.
      const call = this.waiting.get(id);
      this.waiting.delete(id);
      if (error) call?.reject(deserializeError(error as SerializedError));
      else call?.resolve(result as never);
      return;
    }
    switch (action) {
      case IPCMessageID.HELLO:
        this.onHello?.();
        return;
      case IPCMessageID.WATCHER_UPDATE: {
        const { watcherGuid, newData } = data as { watcherGuid: string; newData: Update };
        // An update that was still on its way when `unwatch` ran finds no listener and is dropped.
        this.watchers.get(watcherGuid)?.(newData);
        return;
      }
      case IPCMessageID.VELLORA_EVENT: {
        const { velloraEvent, velloraEventData } = data as {
          velloraEvent: VelloraEvent;
          velloraEventData: unknown;
        };
        for (const listener of this.eventListeners) listener(velloraEvent, velloraEventData);
        return;
      }
      case IPCMessageID.START_TRACING: {
        const { pid } = data as { pid: number };
        // The worker's `pid` comes first in the spread, so an event that has its own keeps it.
        setTraceSink((event) =>
          this.send({ action: IPCMessageID.RECORD_TRACE_EVENTS, data: { events: [{ pid, ...event }] } }),
        );
        return;
      }
      case IPCMessageID.STOP_TRACING:
        setTraceSink(null);
        return;
      default:
        logger.warn('An unexpected message arrived', action);
    }
  }
}
