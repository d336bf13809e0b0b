/*
 * Lets Vite's dev server answer `/config.json` and all paths below `/service/` itself, and passes
 * other requests on. These answers and the welcome printed on listening share one promise, so the
 * local service starts once, for whichever asks first.
 */
import type { Plugin } from 'vite';

type Local = import('./localService').LocalService;

/** Gives the app the note service also while it is worked on (`npm run dev`). */
export function devService(): Plugin {
  return {
    name: 'dev-service',
    apply: 'serve',
    configureServer(server) {
      // Vitest sets this variable, so test runs that load the plugin start no service.
      if (process.env.VITEST) return;
      let local: Promise<Local> | undefined;
      const start = () =>
        (local ??= server
          .ssrLoadModule('/tools/localService.ts')
          .then((module) => (module as { localService(): Promise<Local> }).localService()));
      server.httpServer?.once('listening', () => {
        const address = server.httpServer?.address();
        const port = typeof address === 'object' ? address?.port : undefined;
        void start().then(({ welcome }) => console.log(`\n${welcome(`http://localhost:${port}`)}\n`));
      });
      server.middlewares.use((req, res, next) => {
        const [path = ''] = (req.url ?? '').split('?');
        if (path === '/config.json') void start().then(({ config }) => res.end(JSON.stringify(config)), next);
        else if (path.startsWith('/service/')) {
          // The handler gets paths without the prefix: `/service/a?b` becomes `/a?b`.
          req.url = req.url!.slice('/service'.length);
          void start().then(({ service }) => service.handle(req, res), next);
        } else next();
      });
    },
  };
}
