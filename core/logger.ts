/*
 * Turns log calls into lines and sends them to the console, to a sink that the caller supplies, or
 * to both. All loggers share one configuration held in this module, so a new level or sink also
 * applies to loggers created earlier. A call is first compared with the lowest level that either
 * target wants, then with each target's own, and its details are turned into text only if a target
 * takes the line. Until a sink is configured, only the console is written to. The helpers for
 * failures and slow work report through the same path.
 */
import { serializeError, toError } from './errors';

/**
 * The numbers rise with severity and also serve as positions in `methods` and in the list of these
 * keys, so the order of all three must agree.
 */
export const LogLevel = { TRACE: 0, DEBUG: 1, INFO: 2, WARN: 3, ERROR: 4, OFF: 5 } as const;
export type LogLevel = (typeof LogLevel)[keyof typeof LogLevel];

export interface Logger {
  trace(message: string, ...details: unknown[]): void;
  debug(message: string, ...details: unknown[]): void;
  info(message: string, ...details: unknown[]): void;
  warn(message: string, ...details: unknown[]): void;
  error(message: string, ...details: unknown[]): void;
  perf(message: string, ...details: unknown[]): void;
}
/** Receives finished log lines. */
export interface LogSink {
  write(level: LogLevel, line: string): void;
}
export interface LogConfig {
  name: string;
  console: { level: LogLevel };
  file: { level: LogLevel; name: string };
}

/**
 * Matches any part of a name in either case, so "accessToken" counts too.
 */
const SECRET = /token|password|secret|jwt|credential|authorization|cookie|apikey|passcode|onetimecode/i;
/** Writes details in full, except for values whose names suggest a secret. */
function detail(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Error) return value.stack ?? JSON.stringify(serializeError(value));
  try {
    return (
      JSON.stringify(value, (key, part) => {
        if (key && SECRET.test(key) && typeof part === 'string' && part) return '<hidden>';
        // An Error's message and stack aren't enumerable, so JSON would otherwise show neither.
        return part instanceof Error ? serializeError(part) : part;
      }) ?? String(value)
    );
  } catch {
    // Reached for values that JSON refuses, such as cycles and bigints.
    return String(value);
  }
}

let level: LogLevel = LogLevel.INFO;
let config: LogConfig = {
  name: 'quilldex',
  console: { level: LogLevel.INFO },
  file: { level: LogLevel.OFF, name: '' },
};
let fileSink: LogSink | null = null;
const methods: readonly ('log' | 'debug' | 'info' | 'warn' | 'error')[] = [
  'log',
  'debug',
  'info',
  'warn',
  'error',
];

function write(at: LogLevel, area: string, message: string, details: unknown[]): void {
  if (at < level) return;
  const toConsole = at >= config.console.level;
  const toFile = fileSink && at >= config.file.level;
  if (!toConsole && !toFile) return;
  const text = details.length ? `${message} ${details.map(detail).join(' ')}` : message;
  const line = area ? `[${area}] ${text}` : text;
  if (toConsole) console[methods[at] ?? 'log'](line);
  if (toFile)
    fileSink?.write(at, `${new Date().toISOString()} ${Object.keys(LogLevel)[at]} ${config.name} ${line}`);
}

export const createLogger = (area: string): Logger => ({
  trace: (message, ...details) => write(LogLevel.TRACE, area, message, details),
  debug: (message, ...details) => write(LogLevel.DEBUG, area, message, details),
  info: (message, ...details) => write(LogLevel.INFO, area, message, details),
  warn: (message, ...details) => write(LogLevel.WARN, area, message, details),
  error: (message, ...details) => write(LogLevel.ERROR, area, message, details),
  perf: (message, ...details) => write(LogLevel.DEBUG, area, message, details),
});
export const logger = {
  ...createLogger(''),
  configure(next: LogConfig, sink: LogSink | null): void {
    config = next;
    fileSink = sink;
    // With the console at WARN and the file at DEBUG this is DEBUG, so an info message passes the
    // first check in write and reaches the file alone.
    level = Math.min(next.console.level, next.file.level) as LogLevel;
  },
};
export function setLogLevel(next: LogLevel): void {
  level = next;
  config = { ...config, console: { level: next }, file: { ...config.file, level: next } };
}

/** Logs the first failure, and then one of every `limit`, with the number of those left out. */
export function rateLimitErrorLog(limit: number, text: string): (error: unknown) => void {
  let count = 0;
  return (error) => {
    // With a limit of 3, failures 1, 4 and 7 are logged, the later ones with "(2 more since)".
    if (count++ % limit === 0)
      logger.error(count === 1 ? text : `${text} (${limit - 1} more since)`, toError(error));
  };
}
/** For work whose failure needs no handling. The log says what was lost. */
export const logAndDiscardError = (pending: Promise<unknown>, text: string): Promise<void> =>
  pending.then(
    () => {},
    (error) => logger.error(text, toError(error)),
  );

/**
 * The work may fill in `details` while it runs; they are read only at the end. Slow work that
 * fails is reported too, and its error still reaches the caller.
 */
export async function logIfSlow<T>(
  label: string,
  threshold: number,
  work: (details: Record<string, unknown>) => Promise<T>,
): Promise<T> {
  const details: Record<string, unknown> = {};
  const start = Date.now();
  try {
    return await work(details);
  } finally {
    const time = Date.now() - start;
    if (time > threshold) logger.warn(`${label} took ${time} ms`, details);
  }
}
