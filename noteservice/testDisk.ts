/** Lets the disk be full for the whole process, as a program sees it: half of what it writes arrives, then nothing. */
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';

export function testDisk() {
  const { writeSync, writeFileSync, appendFileSync } = fs;
  const disk = {
    isFull: false,
    /** Gives the process its own disk back. */
    end() {
      Object.assign(fs, { writeSync, writeFileSync, appendFileSync });
      syncBuiltinESMExports();
    },
  };
  const noRoom = () => Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
  const half = <T extends string | Uint8Array>(data: T) => data.slice(0, data.length >> 1) as T;
  Object.assign(fs, {
    writeSync(file: number, data: Uint8Array, at = 0): number {
      if (!disk.isFull) return writeSync(file, data, at);
      if (at > 0) throw noRoom();
      return writeSync(file, half(data));
    },
    writeFileSync(file: string | number, data: string | Uint8Array, options?: fs.WriteFileOptions): void {
      writeFileSync(file, disk.isFull ? half(data) : data, options);
      if (disk.isFull) throw noRoom();
    },
    appendFileSync(file: string, data: string, options?: fs.WriteFileOptions): void {
      appendFileSync(file, disk.isFull ? half(data) : data, options);
      if (disk.isFull) throw noRoom();
    },
  });
  syncBuiltinESMExports();
  return disk;
}
