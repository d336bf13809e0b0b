import type { Trace } from '../../../core/trace';
import { HELD_ALONE } from '../../engine/graph/layout';
import type { GraphStore } from '../../engine/graph/store';

/** At most this many wait to be sent at the same time. The others follow at the next visits. */
const MOST_WAITING = 100;

interface Account {
  graphStorage: Pick<GraphStore, 'getCustomSyncStateKeys' | 'loadPending'>;
  /** Runs the mutator of that name. */
  di: { sendAgain(trc: Trace, id: string): Promise<unknown> };
}
/** Sends everything that the service has lost, each thing as a change of its own. */
export async function sendLostAgain(trc: Trace, { graphStorage, di }: Account): Promise<void> {
  const held = await graphStorage.getCustomSyncStateKeys(trc, null, HELD_ALONE);
  if (!held.length) return;
  const changes = graphStorage.loadPending().filter(({ name }) => name === 'sendAgain');
  const waiting = new Set(changes.map(({ params }) => params.id));
  const next = held.filter((id) => !waiting.has(id)).slice(0, MOST_WAITING - waiting.size);
  for (const id of next) await di.sendAgain(trc, id);
}
