import { setUpOrExit } from './set-up.js';

await setUpOrExit();
const { register } = await import('tsx/esm/api');
register();
await import('./open-demo.ts');
