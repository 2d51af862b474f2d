import { BUILD_FOLDER } from './build-folder.js';
import { setUpDatabaseReader, setUpOrExit } from './set-up.js';

await setUpOrExit();
// Runs in the background and is aborted when the application exits.
const quit = new AbortController();
process.on('exit', () => quit.abort());
setUpDatabaseReader(quit.signal);
await import(new URL(`../${BUILD_FOLDER}/main/main.js`, import.meta.url).href);
