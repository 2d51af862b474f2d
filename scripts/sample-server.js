import { installDependencies, setUpOrExit } from './set-up.js';

await setUpOrExit(installDependencies);
await import('./load-sources.js');
await import('../sample-server/main.ts');
