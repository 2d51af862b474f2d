import { setUpOrExit } from './set-up.js';

await setUpOrExit();
const { createServer } = await import('vite');
await (await createServer()).listen();
process.env.KX_DESKTOP_DEVELOPMENT = '1';
await import(new URL('../dist/app/main/main.js', import.meta.url).href);
