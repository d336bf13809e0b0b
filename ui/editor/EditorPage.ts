import { createLogger } from '../../core/logger';
import type {
  PageFunctionName,
  PageFunctions,
  PageMessage,
  PageNotification,
} from '../../pages/editor/protocol';

const logger = createLogger('editor');

interface Pending {
  resolve(value: never): void;
  reject(error: Error): void;
}

/** The editor page as the app drives it. */
export class EditorPage {
  private readonly port: MessagePort;
  private readonly pending = new Map<number, Pending>();
  private counter = 0;
  isClosed = false;

  constructor(port: MessagePort, listener: (notification: PageNotification) => void) {
    this.port = port;
    port.onmessage = ({ data }: MessageEvent<PageMessage>) => {
      if ('name' in data) return listener(data);
      const waiting = this.pending.get(data.counter);
      this.pending.delete(data.counter);
      if (data.error) waiting?.reject(new Error(data.error));
      else waiting?.resolve(data.result as never);
    };
  }

  /** For commands whose outcome comes as a notification, if at all. */
  send<F extends PageFunctionName>(fn: F, ...args: Parameters<PageFunctions[F]>): void {
    if (!this.isClosed) this.port.postMessage({ fn, args });
  }
  ask<F extends PageFunctionName>(
    fn: F,
    ...args: Parameters<PageFunctions[F]>
  ): Promise<ReturnType<PageFunctions[F]>> {
    if (this.isClosed) return Promise.reject(new Error('The editor page is gone'));
    const counter = ++this.counter;
    return new Promise((resolve, reject) => {
      this.pending.set(counter, { resolve, reject });
      this.port.postMessage({ counter, fn, args });
    });
  }
  /** Whoever still waits for an answer is told that none will come. */
  close(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.port.close();
    if (this.pending.size) logger.debug(`${this.pending.size} questions to the editor page stay open`);
    for (const { reject } of this.pending.values()) reject(new Error('The editor page is gone'));
    this.pending.clear();
  }
}
