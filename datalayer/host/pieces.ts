/** Binds the engine to this program's platform, service and plugins. */
import type { WorkerHost } from '../../host/types';
import { browserWorkerHost } from '../../host/worker';
import type { VelloraEvent } from '../../protocol/bridge';
import { deployment, SERVICE_MOUNT } from '../../protocol/deployment';
import { type Assembled, assemble, type Pieces, type VelloraParams } from './assemble';

export interface Started {
  host: WorkerHost;
  assemble(emit: (event: VelloraEvent, data?: unknown) => void): Promise<Assembled>;
}

export async function startPieces(params: VelloraParams): Promise<Started> {
  const host = await browserWorkerHost({
    deployment: { serviceHost: deployment.serviceHost, mount: SERVICE_MOUNT },
    headersFor: async () => ({}),
    upload: async () => ({ err: { masterType: 'Error', message: 'No upload' } }),
  });
  const pieces: Pieces = {
    thriftComm: {} as Pieces['thriftComm'],
    plugins: () => [],
    mutatorDefs: {},
    mutationRules: [],
    ids: { generateID: () => ['', ''], generateCustomID: () => null },
    bestContext: async () => null,
    executors: () => ({}),
    tokenOf: () => null,
    vaultUserOf: () => null,
    handleAuthError: async (_trc, error) => error,
    sync: () => ({ async start() {}, async stop() {}, suppress() {} }),
  };
  return { host, assemble: (emit) => assemble(host, params, emit, pieces) };
}
