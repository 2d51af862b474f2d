import { installDependencies, setUpOrExit } from './set-up.js';

await setUpOrExit(installDependencies);
await import('./load-sources.js');
const { pageProxy } = await import('../sample-server/page-proxy.ts');
const { startSampleServer } = await import('../sample-server/start.ts');
const { createServer } = await import('vite');

const proxy = pageProxy(await startSampleServer());
const server = await createServer({ configFile: 'gallery/vite.config.ts', server: { proxy } });
await server.listen();
server.printUrls();
