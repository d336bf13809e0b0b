/** The data layer's program. The page starts it once, and it closes when another page takes over. */
import { isDiskError, toError } from '../../core/errors';
import { createLogger, type LogConfig, LogLevel, type LogSink, logger } from '../../core/logger';
import type { TraceConfig } from '../../core/trace';
import { FileRefusal, type WorkerHost } from '../../host/types';
import type { VelloraEvent } from '../../protocol/bridge';
import type { Assembled, VelloraParams } from './assemble';
import { MessageBridge, TraceController } from './bridge';
import { fetchFile } from './fetchFile';
import { start } from './start';

interface StartPayload {
  velloraParams: VelloraParams;
  loggerParams?: { logLevel: LogLevel; logFile: string };
  tracingConfig?: TraceConfig;
  keychainAccessGroup?: string;
  shouldLogBridgeActivity?: boolean;
}
interface Scope {
  postMessage(message: unknown): void;
  onmessage: ((event: MessageEvent) => void) | null;
}
const scope = self as unknown as Scope;
const log = createLogger('vellora-core');

/** Holds a few weeks of log lines. Beyond this size the older half is deleted. */
const LONGEST_LOG_BYTES = 4_000_000;
/**
 * Does nothing for a missing or short file. Otherwise it looks for the first line break from the
 * middle on and keeps what follows, so no line is cut in two: of 6,000,000 characters it drops the
 * first 3,000,000 and the rest of that line. Without a break, indexOf gives -1, the slice starts
 * at 0 and the text stays whole.
 */
async function shorten(files: WorkerHost['files'], path: string): Promise<void> {
  if (!(await files.exists(path)) || (await files.size(path)) < LONGEST_LOG_BYTES) return;
  const text = await files.readText(path);
  await files.write(path, text.slice(text.indexOf('\n', text.length / 2) + 1));
}

function configureLogger(host: WorkerHost, params: StartPayload['loggerParams']): LogSink {
  const { logLevel = LogLevel.INFO, logFile = 'quilldex.log' } = params ?? {};
  const config: LogConfig = {
    name: 'vellora-core',
    console: { level: logLevel },
    file: { level: logLevel, name: logFile },
  };
  const { files } = host;
  const path = `${files.documentsDir}/${logFile}`;
  let lines: string[] = [];
  // A chain in which each append waits for the one before. It begins with the shortening, since a
  // line appended during that rewrite would be lost. Each link catches its error, so one failed
  // write does not block the later ones.
  let written = shorten(files, path).catch(() => {});
  const file: LogSink = {
    write(_level, line) {
      // All lines of a moment are written together.
      if (lines.push(line) > 1) return;
      setTimeout(() => {
        const text = lines.map((one) => `${one}\n`).join('');
        // Emptied before the append begins. Lines that arrive while it runs form the next batch
        // with a timer of their own.
        lines = [];
        written = written.then(() => files.append(path, text)).catch(() => {});
      }, 500);
    },
  };
  logger.configure(config, file);
  return file;
}

/**
 * The order matters: start() yields the host, the logger needs its files, and the bridge must
 * exist before assemble() because events may be emitted during it. The handlers for messages come
 * last, when there is an engine to serve them.
 */
async function onInitialized(payload: StartPayload, platform: MessagePort): Promise<void> {
  const { host, assemble } = await start(payload.velloraParams);
  const logFile = configureLogger(host, payload.loggerParams);
  const trace = new TraceController(host.files);
  if (payload.tracingConfig) await trace.startTracing(payload.tracingConfig);
  log.debug('Engine parameters', Object.keys(payload.velloraParams));

  // Filled in after the bridge is made, as each needs the other. The bridge therefore gets a
  // function that reads the variable when a message needs the engine.
  let assembled: Assembled | undefined;
  const bridge = new MessageBridge(
    () => assembled!.engine,
    (text) => scope.postMessage(text),
    trace,
    payload.shouldLogBridgeActivity
      ? (text) => logFile.write(LogLevel.INFO, `${new Date().toISOString()} BridgeActivity ${text}`)
      : undefined,
  );
  assembled = await assemble((event: VelloraEvent, data?: unknown) =>
    bridge.broadcastVelloraEvent(event, data),
  );
  scope.onmessage = (event: MessageEvent<string>) => void bridge.receive(event.data);
  // Assigning onmessage also starts the port, so calls queued before this moment are delivered
  // now. Calls may overlap and finish in any order; the page matches an answer to its call by the
  // id, which is sent back on failure too.
  platform.onmessage = async (event: MessageEvent<{ id: number; method: string; args: string[] }>) => {
    const { id, method, args } = event.data;
    try {
      if (method === 'fetchResource') await fetchFile(host, assembled!.engine, args[0] ?? '');
      else if (method === 'writeLog') logFile.write(LogLevel.INFO, args[0] ?? '');
      else if (method === 'close') await assembled?.close().finally(host.sql.close);
      else throw new Error(`No platform call ${method}`);
      platform.postMessage({ id });
    } catch (error) {
      // Only a refused file carries a status; for other errors the field is undefined and the
      // message has to do.
      const status = error instanceof FileRefusal ? error.status : undefined;
      platform.postMessage({ id, error: toError(error).message, status });
    }
  };
  // Only the worker calls the service; the page shows whether it can.
  host.network.onChange((isReachable) => {
    // Null means that nothing is known about the connection yet, and the page is not told.
    if (isReachable !== null) platform.postMessage({ isReachable });
  });
  host.onPageEvent((event) => platform.postMessage({ event }));
  log.info('Initialized VelloraCore worker');
}

/** Handles the page's first message, and answers it. */
export async function run(
  first: MessageEvent<{ payload: StartPayload; platform: MessagePort }>,
): Promise<void> {
  // A failure is turned into an answer instead of a rejection, so the page hears of it and need
  // not wait in vain.
  try {
    await onInitialized(first.data.payload, first.data.platform);
    scope.postMessage({ started: true });
  } catch (error) {
    log.error('Error initializing vellora-core worker: ', error);
    const { name, message } = toError(error);
    // The disk check looks at the original error, as the answer itself carries just a name and a
    // message.
    scope.postMessage({ started: false, name, error: message, isDiskFull: isDiskError(error) });
  }
}
