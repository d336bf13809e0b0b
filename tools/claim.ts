import { constants, openSync, statSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';

/** Where sockets can have names that aren't files, and so don't outlive their process. */
const SOCKET_NAMES: Record<string, (name: string) => string> = {
  // Some versions of Node fill the name up to this length, others don't.
  linux: (name) => `\0${name}`.padEnd(108, '\0'),
  win32: (name) => `\\\\.\\pipe\\${name}`,
};
/** Elsewhere, on macOS for example, a file can be locked as it is opened. Node has no name for this. */
const O_EXLOCK = 0x20;
/** Vite reads this module anew when it restarts, which it does within its process. */
const held = globalThis as { claimedFolder?: string };

const isTaken = ({ code }: NodeJS.ErrnoException) => code === 'EADDRINUSE' || code === 'EAGAIN';

/**
 * Claims a data folder until this process ends, however that happens. Resolves to false if another process has it: each
 * service keeps all records in memory, so two would write over each other.
 */
export async function claim(folder: string): Promise<boolean> {
  // These are the same for each path that leads to the folder.
  const { dev, ino } = statSync(folder, { bigint: true });
  const name = `quilldex-${dev}-${ino}`;
  if (held.claimedFolder === name) return true;
  const socketName = SOCKET_NAMES[process.platform]?.(name);
  try {
    if (socketName)
      await new Promise<void>((resolve, reject) => {
        const server = createServer((socket) => socket.destroy()).unref();
        server.once('error', reject).listen(socketName, resolve);
      });
    else openSync(join(folder, 'claim'), constants.O_CREAT | constants.O_NONBLOCK | O_EXLOCK);
  } catch (error) {
    if (isTaken(error as NodeJS.ErrnoException)) return false;
    throw error;
  }
  held.claimedFolder = name;
  return true;
}
