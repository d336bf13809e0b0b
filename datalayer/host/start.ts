/** The data layer on the platform of a browser. */
import type { WorkerHost } from '../../host/types';
import { browserWorkerHost } from '../../host/worker';
import type { VelloraEvent } from '../../protocol/bridge';
import { deployment, SERVICE_MOUNT } from '../../protocol/deployment';
import { fileHeadersFor, type NativeUploadRequest, uploadToService } from '../service';
import { type Assembled, assemble, type VelloraParams } from './assemble';
import { makeDeps } from './makeDeps';

/**
 * A host that is ready, and the step that builds the data layer on it once the caller can receive
 * events.
 */
export interface Started {
  host: WorkerHost;
  assemble(emit: (event: VelloraEvent, data?: unknown) => void): Promise<Assembled>;
}

export async function start(params: VelloraParams): Promise<Started> {
  const host: WorkerHost = await browserWorkerHost({
    deployment: { serviceHost: deployment.serviceHost, mount: SERVICE_MOUNT },
    // Both callbacks use host, which is assigned only when browserWorkerHost has resolved. They
    // may therefore run only after that; an earlier call would throw a ReferenceError.
    headersFor: (key) => fileHeadersFor(host.secureStore, key),
    upload: (request, file) =>
      uploadToService(host.http, request as unknown as NativeUploadRequest, file as Uint8Array),
  });
  // Dependencies are made anew for each call, on the one shared host.
  return { host, assemble: (emit) => assemble(host, params, emit, makeDeps(host, params)) };
}
