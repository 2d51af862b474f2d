import { BUILD_FOLDER } from './build-folder.js';
import { setUpDatabaseReader, setUpOrExit } from './set-up.js';

await setUpOrExit();
// Nothing waits for it, and it ends with the application.
const quit = new AbortController();
process.on('exit', () => quit.abort());
setUpDatabaseReader(quit.signal);
await import(new URL(`../${BUILD_FOLDER}/main/main.js`, import.meta.url).href);
