/**
 * Commands that the service has carried out lately. If it is put back to a backup, it loses them, and only this device may
 * know about them.
 */
import { safeParse } from '../../../core/json';
import type { PendingMutation } from '../../contracts/graph';
import type { Disk } from './disk';
import { COMMAND_TABLE, type KeyValueTables, SENT_COMMAND_TABLE } from './keyValue';
import { OLDEST_BACKUP_MS } from './layout';

const MOST_KEPT = 3000;
const LAST_RUN = 'serviceRun';

interface SentCommand {
  command: PendingMutation;
  /** The user's change may be much older: the device may have been without a network. */
  answered: number;
}

export class SentCommands {
  private readonly disk: Disk;
  private readonly keyValues: KeyValueTables;

  constructor(disk: Disk, keyValues: KeyValueTables) {
    this.disk = disk;
    this.keyValues = keyValues;
  }

  /** Call it before the command is deleted elsewhere. */
  add(command: PendingMutation): void {
    this.disk.db.transaction(() => {
      const sent: SentCommand = { command, answered: Date.now() };
      const { path } = this.keyValues.append(SENT_COMMAND_TABLE, sent);
      const oldest = String(Number(path[1]) - MOST_KEPT).padStart(12, '0');
      this.disk.run('delete from kv where tbl = ? and key <= ?', SENT_COMMAND_TABLE, oldest);
      // With each new command, delete up to two that are too old to be needed.
      this.disk.run(
        "delete from kv where tbl = ? and key in (select key from kv where tbl = ? order by key limit 2) and json_extract(json, '$.answered') < ?",
        SENT_COMMAND_TABLE,
        SENT_COMMAND_TABLE,
        Date.now() - OLDEST_BACKUP_MS,
      );
    });
  }
  /** The run of the service that is known to have all of these commands. */
  get checkedRun(): string | null {
    return this.disk.getMeta(LAST_RUN);
  }
  /** Those that were answered within this time. If the clock was ahead then, it isn't known when that was. */
  idsWithin(time: number): string[] {
    const isMeant = ({ answered }: SentCommand) => Math.abs(Date.now() - answered) < time;
    return this.all().flatMap((sent) => (isMeant(sent) ? sent.command.mutationID : []));
  }
  /** Sends the commands that this run of the service has lost again, before all others that wait. */
  sendAgain(lost: readonly string[], run: string): void {
    const ids = new Set(lost);
    this.disk.db.transaction(() => {
      for (const { key, command } of lost.length ? this.all() : []) {
        if (!ids.has(command.mutationID)) continue;
        const value = JSON.stringify({ ...command, isLost: true });
        const place = `-${key} ${command.mutationID}`;
        this.disk.run('insert or replace into kv values(?, ?, ?)', COMMAND_TABLE, place, value);
        this.remove(key);
      }
      this.disk.setMeta(LAST_RUN, run);
    });
  }

  private all(): (SentCommand & { key: string })[] {
    return this.disk
      .rows('select key, json from kv where tbl = ? order by key', SENT_COMMAND_TABLE)
      .flatMap(([key, json]) => {
        const sent = safeParse<SentCommand>(json as string);
        return sent ? { ...sent, key: key as string } : [];
      });
  }
  private remove(key: string): void {
    this.disk.run('delete from kv where tbl = ? and key = ?', SENT_COMMAND_TABLE, key);
  }
}
