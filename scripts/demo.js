import { setUpOrExit } from './set-up.js';

await setUpOrExit();
// From here on TypeScript can be imported as it is.
await import('tsx');
await import('./open-demo.ts');
