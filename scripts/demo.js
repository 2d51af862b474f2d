import { setUpOrExit } from './set-up.js';

await setUpOrExit();
await import('./load-sources.js');
await import('./open-demo.ts');
