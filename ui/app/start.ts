/** Brings up the data layer; one window of the app has it at a time. */
import { createLogger } from '../../core/logger';
import type { PageHost } from '../../host/types';
import { takeOwnership } from '../../host/web/ownership';
import { stopWorker } from '../../host/web/worker';
import { connector, gql, type Variables, VelloraWorkerIPC } from '../data/client';

const logger = createLogger('AppInit');

export type StartState = 'starting' | 'ready' | 'elsewhere' | 'failed';

/** Answers "elsewhere" while another window has the data, unless it is asked to give it up. */
export async function startDataLayer(
  host: PageHost,
  isTakingOver: boolean,
  onTakenAway: () => void,
): Promise<StartState> {
  const ownership = await takeOwnership(isTakingOver);
  if (!ownership) return 'elsewhere';
  ownership.onRequest(async () => {
    await stopWorker();
    onTakenAway();
  });
  try {
    const properties = await host.startProperties();
    const worker = await host.worker.start('vellora-core.worker', { velloraParams: properties });
    const ipc = new VelloraWorkerIPC(worker, properties.ipcRendererID);
    await ipc.init();
    connector.init(ipc);
    // Tests of the whole app speak to the data layer as screens do.
    if (properties.testEnvironment)
      Object.assign(globalThis, { quilldex: (text: string, vars?: Variables) => gql(text).execute(vars) });
    return 'ready';
  } catch (error) {
    logger.error('The data layer failed to start', error);
    return 'failed';
  }
}
