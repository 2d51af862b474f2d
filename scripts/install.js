import { installDependencies, setUpOrExit } from './set-up.js';

await setUpOrExit(installDependencies);
