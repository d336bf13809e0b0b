/** A service in a folder of its own that can be put back to a backup. It keeps its address. */
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startNoteService } from '.';

export async function serviceWithBackup() {
  const top = mkdtempSync(join(tmpdir(), 'restored-'));
  const dataDir = join(top, 'now');
  let running = await startNoteService({ dataDir });
  const { url } = running;
  const port = Number(new URL(url).port);
  const end = async () => {
    await running.close();
    running.service.journal.close();
  };
  const restart = async (meanwhile: () => void = () => {}) => {
    await end();
    meanwhile();
    running = await startNoteService({ dataDir, port });
    // Node keeps the broken connections until they are used once.
    for (let i = 0; i < 12; i++) await fetch(url).catch(() => {});
  };
  return {
    url,
    dataDir,
    service: () => running.service,
    restart,
    save(backup = 'backup') {
      rmSync(join(top, backup), { recursive: true, force: true });
      cpSync(dataDir, join(top, backup), { recursive: true });
    },
    putBack: (backup = 'backup') =>
      restart(() => {
        rmSync(dataDir, { recursive: true });
        cpSync(join(top, backup), dataDir, { recursive: true });
      }),
    async end() {
      await end();
      rmSync(top, { recursive: true });
    },
  };
}
