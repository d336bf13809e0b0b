/**
 * Commands for things that the service doesn't know yet. It has lost them, because it was put back to a backup, and the device
 * that made them is still to bring them back.
 */
import { type CommandRequest, instanceKey } from '../../protocol/commands';
import { overLimit } from '../failures';
import type { Service } from '../service';
import type { CommandCall } from './commands';
import { runCommand } from './commands';
import type { EntityRef } from './entities';
import { forgetOld } from './once';

const TABLE = 'earlyCommands';
const MOST_FOR_ONE_THING = 200;
/** Each time, all that wait are written anew. */
const LONGEST = 16 * 1024;
interface Early {
  time: number;
  waiting: readonly { user: number; request: CommandRequest }[];
}

/** Keeps the command until the thing is there. */
export function keepForLater(call: CommandCall, ref: EntityRef): void {
  const { service, user, request } = call;
  const { journal, now } = service;
  call.awaits = ref;
  const key = instanceKey({ ...ref });
  const { waiting = [] } = journal.table<Early>(TABLE).get(key) ?? {};
  // One command may name the thing several times.
  if (waiting.at(-1)?.request === request) return;
  if (JSON.stringify(request).length > LONGEST) throw overLimit(request.name);
  forgetOld(service, TABLE);
  const latest = [...waiting, { user: user.id, request }].slice(-MOST_FOR_ONE_THING);
  journal.set(TABLE, key, { time: now(), waiting: latest } satisfies Early);
}

export function followEarlyCommands(service: Service): void {
  const { journal } = service;
  const table = journal.table<Early>(TABLE);
  const running = new Set<string>();
  const carryOut = (key: string) => {
    // The commands themselves change the thing, too.
    if (running.has(key)) return;
    running.add(key);
    const { waiting = [] } = table.get(key) ?? {};
    try {
      for (const { user: id, request } of waiting) {
        const user = service.accounts.byID(id);
        // Its own name stands for the answer that its device has got.
        const again = { ...request, mutationID: `${request.mutationID} later`, isLost: true };
        if (user) runCommand(service, user, again, !request.isLost);
      }
      journal.commit(() => journal.set(TABLE, key, null));
    } finally {
      running.delete(key);
    }
  };
  journal.follow((changes) => {
    if (!table.size) return;
    for (const [kind, key] of changes)
      if (kind === 'entities' && table.has(key)) journal.afterCommit(() => carryOut(key));
  });
  // The process was ended, or the disk was full, when they had come back.
  for (const key of [...table.keys()])
    if (journal.table('entities').has(key))
      try {
        carryOut(key);
      } catch (error) {
        console.error('A change still waits', error);
      }
}
