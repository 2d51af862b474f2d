import { spawn } from 'node:child_process';
import { setUpOrExit } from './set-up.js';

await setUpOrExit();
spawn(process.execPath, ['--import', 'tsx', 'scripts/open-demo.ts'], { stdio: 'inherit' });
