/// <reference path="../../host/web/virtual.d.ts" />
import html from 'virtual:editor-page';
import { cdp } from 'vitest/browser';
import type {
  CeSetupConfig,
  PageFunctionName,
  PageFunctions,
  PageMessage,
  PageNotification,
  PageNotificationName,
  PageNotifications,
} from './protocol';

/** What a browser says of its device, and by which the page's keys are told apart. */
const devices = {
  android: { userAgent: 'Android 14 Chrome/150' },
  ios: { userAgent: 'Version/18 Mobile/15E148', platform: 'iPhone', vendor: 'Apple Computer, Inc.' },
  mac: { userAgent: 'Chrome/150', platform: 'MacIntel' },
  /** Too busy to draw a frame. */
  busy: { userAgent: 'Android 14 Chrome/150' },
  /** Nobody has touched the page yet. */
  safari: { userAgent: 'Version/26 Safari/605.1.15', vendor: 'Apple Computer, Inc.' },
};
export type Device = keyof typeof devices;

/** Copies and pastes with a clipboard of its own, since the browser has only one for all tests. */
let clipboard: Record<string, string> = {};
const answerClipboard = `addEventListener('message', ({ data }) => {
  if (!data?.clipboard) return;
  const clipboardData = new DataTransfer();
  for (const [type, text] of Object.entries(data.clipboard)) clipboardData.setData(type, text);
  const event = new ClipboardEvent(data.act, { clipboardData, bubbles: true, cancelable: true });
  const isLeft = document.activeElement.dispatchEvent(event);
  // Without an answer, the browser copies what is selected.
  if (isLeft && data.act === 'copy' && String(getSelection())) clipboardData.setData('text/plain', getSelection());
  parent.postMessage(clipboardData.types.map((type) => [type, clipboardData.getData(type)]), '*');
})`;

function pageFor(device: Device): string {
  const names = Object.entries(devices[device]).map(([name, value]) => `${name}:{value:'${value}'}`);
  const drawing = device === 'busy' ? 'requestAnimationFrame = () => 0;' : '';
  const focus = device === 'safari' ? 'HTMLElement.prototype.focus = () => {};' : '';
  const script = `<script>Object.defineProperties(navigator,{${names}});${drawing}${focus}${answerClipboard}</script>`;
  return html
    .replace(/script-src '[^']*'/, "script-src 'unsafe-inline'")
    .replace('<body>', (body) => body + script);
}

/** The page in its sandboxed frame, driven over its port as the app does. */
export class TestPage {
  readonly frame = document.createElement('iframe');
  readonly notifications: { name: string; info: unknown }[] = [];
  /** Notifications that were sent together. */
  readonly together: (readonly PageNotification[])[] = [];
  private readonly port: MessagePort;
  private readonly answers = new Map<
    number,
    { resolve: (value: never) => void; reject: (error: Error) => void }
  >();
  private readonly waiting = new Set<() => void>();
  private counter = 0;

  private constructor(device?: Device) {
    const { port1, port2 } = new MessageChannel();
    this.port = port1;
    port1.onmessage = ({ data }: MessageEvent<PageMessage>) => {
      if ('length' in data || 'name' in data) {
        const told = 'length' in data ? data : [data];
        this.notifications.push(...told);
        this.together.push(told);
        if (told.some(({ name }) => name === 'wayOutWanted')) void this.call('setViewMode', true);
        if (told.some(({ name }) => name === 'focusRefused')) this.frame.focus();
      } else if (data.error) this.answers.get(data.counter)?.reject(new Error(data.error));
      else this.answers.get(data.counter)?.resolve(data.result as never);
      for (const check of this.waiting) check();
    };
    this.frame.sandbox.add('allow-scripts');
    this.frame.style.cssText = 'position:fixed;inset:0;width:100%;height:100%;border:0';
    this.frame.onload = () => this.frame.contentWindow!.postMessage(null, '*', [port2]);
    this.frame.srcdoc = device ? pageFor(device) : html;
    document.body.append(this.frame);
  }

  static async open(config?: CeSetupConfig, device?: Device): Promise<TestPage> {
    const page = new TestPage(device);
    await page.next('ready');
    if (config) {
      await page.call('setup', config);
      await page.next('contentLoaded');
    }
    return page;
  }

  /** Opens a note with this body, ready to type at its end. */
  static async edit(body: string, config: CeSetupConfig = {}, device?: Device): Promise<TestPage> {
    const rte = { qdml: `<qd-note>${body}</qd-note>`, viewMode: false, ...config.rte };
    const page = await TestPage.open({ ...config, rte }, device);
    await page.call('focus', 'notebody');
    // Wait for the focus, or the first keys would go to the page around the frame.
    const hasFocus = async () =>
      document.activeElement === page.frame && (await page.call('focusState')).focus;
    for (let i = 0; i < 100 && !(await hasFocus()); i++)
      await new Promise((resolve) => setTimeout(resolve, 10));
    return page;
  }

  call<F extends PageFunctionName>(
    fn: F,
    ...args: Parameters<PageFunctions[F]>
  ): Promise<ReturnType<PageFunctions[F]>> {
    return this.bring(undefined, fn, ...args);
  }
  /** Sends a command that brings an addition. */
  bring<F extends PageFunctionName>(
    addition: string | undefined,
    fn: F,
    ...args: Parameters<PageFunctions[F]>
  ): Promise<ReturnType<PageFunctions[F]>> {
    const counter = ++this.counter;
    return new Promise((resolve, reject) => {
      this.answers.set(counter, { resolve, reject });
      this.port.postMessage({ counter, fn, args, ...(addition && { addition }) });
    });
  }

  /** Returns what the clipboard holds then. Only works if the page was opened with a named device. */
  async use(act: 'copy' | 'cut' | 'paste'): Promise<Record<string, string>> {
    const answered = new Promise<MessageEvent<[type: string, text: string][]>>((resolve) => {
      const hear = (event: MessageEvent) => {
        if (event.source !== this.frame.contentWindow) return;
        removeEventListener('message', hear);
        resolve(event);
      };
      addEventListener('message', hear);
    });
    this.frame.contentWindow!.postMessage({ act, clipboard: act === 'paste' ? clipboard : {} }, '*');
    clipboard = Object.fromEntries((await answered).data);
    return clipboard;
  }

  infos<N extends PageNotificationName>(name: N): PageNotifications[N][] {
    return this.notifications.filter((n) => n.name === name).map((n) => n.info) as PageNotifications[N][];
  }

  /** The first notification of this name that came or comes, after `skip` others. */
  async next<N extends PageNotificationName>(name: N, skip = 0): Promise<PageNotifications[N]> {
    await new Promise<void>((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error(`No ${name}`)), 20_000);
      const check = () => {
        if (this.infos(name).length <= skip) return;
        clearTimeout(timer);
        this.waiting.delete(check);
        resolve();
      };
      this.waiting.add(check);
      check();
    });
    return this.infos(name)[skip]!;
  }

  /** What stands between the root's tags. */
  async body(): Promise<string> {
    const { qdml } = await this.call('snapshot');
    return /<qd-note[^>]*>([\s\S]*)<\/qd-note>/.exec(qdml)![1]!;
  }

  /** A real tap or click at a point of the page. */
  async tap(x: number, y: number, clickCount = 1): Promise<void> {
    const types = ['mousePressed', 'mouseReleased'];
    await this.pointAt(x, y, 'Input.dispatchMouseEvent', types, { button: 'left', clickCount });
  }

  /** Drops text from another program, or files. */
  async drop(x: number, y: number, data: string, files: string[] = []): Promise<void> {
    const items = data ? [{ mimeType: 'text/plain', data }] : [];
    const dragged = { items, files, dragOperationsMask: 1 };
    const types = ['dragEnter', 'dragOver', 'drop'];
    await this.pointAt(x, y, 'Input.dispatchDragEvent', types, { data: dragged });
  }

  private async pointAt(x: number, y: number, method: string, types: string[], event: object) {
    // The browser finds a new frame at this point only once it was drawn.
    await new Promise((resolve) => setTimeout(resolve, 100));
    const outer = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth, innerHeight);
    const scale = outer.width / innerWidth;
    const at = { x: outer.x + x * scale, y: outer.y + y * scale };
    const devtools = cdp() as unknown as { send(method: string, params: object): Promise<void> };
    for (const type of types) await devtools.send(method, { type, ...at, ...event });
    await new Promise((resolve) => setTimeout(resolve, 50));
  }

  close(): void {
    this.port.close();
    this.frame.remove();
  }
}
