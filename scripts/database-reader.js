import { setUpDatabaseReader } from './set-up.js';

await setUpDatabaseReader();
