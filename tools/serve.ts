/** What `npm start` runs: the app and the local note service. */
import { join } from 'node:path';
import { localService } from './localService';
import { startServer } from './server';

const { TLS_CERT: cert, TLS_KEY: key, HOST: hostname = '127.0.0.1' } = process.env;
const { service, config, welcome } = await localService();
try {
  // Https needs both the certificate and the key; with only one of them the server speaks plain
  // http.
  const { url, close } = await startServer({
    folder: join('dist', 'app'),
    port: Number(process.env.PORT ?? 8080),
    hostname,
    service: service.handle,
    config,
    tls: cert && key ? { cert, key } : undefined,
  });
  // The address comes from the running server, since with `PORT=0` the port is chosen only then.
  console.log(`\nQuilldex is running.\n${welcome(url)}\n`);
  if (!url.startsWith('https:') && !['127.0.0.1', 'localhost', '::1'].includes(hostname))
    console.log('Other devices can run the app only over https: name a certificate in TLS_CERT and TLS_KEY.');
  console.log('Ctrl-C ends it; what you write is kept.');
  // Exits only once `close` has finished, which also cuts open connections.
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.on(signal, () => void close().then(() => process.exit(0)));
} catch (error) {
  // A taken port gets a plain hint, other errors are printed whole; either way the status is 1.
  const isTaken = (error as { code?: string }).code === 'EADDRINUSE';
  console.error(isTaken ? `Port ${process.env.PORT ?? 8080} is taken: name another one in PORT.` : error);
  process.exit(1);
}
