import { createServer } from 'node:http';
import { Service, type ServiceOptions } from './service';

export { Service, type ServiceOptions } from './service';
export type { Misfortune } from './switches';

/** Starts the service on its own port, for tests. */
export async function startNoteService(
  options: ServiceOptions & { port?: number },
): Promise<{ url: string; service: Service; close(): Promise<void> }> {
  const service = new Service({ isControlled: true, ...options });
  const server = createServer(service.handle);
  // A busy test may need long between two calls, and would then use a connection that has just been closed.
  server.keepAliveTimeout = 0;
  await new Promise<void>((done) => server.listen(options.port ?? 0, '127.0.0.1', done));
  const address = server.address();
  const port = typeof address === 'object' && address ? address.port : 0;
  return {
    url: `http://127.0.0.1:${port}`,
    service,
    close: () =>
      new Promise((done) => {
        server.close(() => done());
        server.closeAllConnections();
      }),
  };
}
