import { expect, test } from 'vitest';
import { REMOTE_AGENTS_PROBE_PY } from './detection/remote-findings';
import installScript from './installer/run-install-script.sh?raw';
import { listUserToolDirs } from './tool-directories';

test('an agent found here is found by the scripts that run without us', async () => {
  const directories = await listUserToolDirs('~', 'darwin');
  expect(directories.filter((path) => !REMOTE_AGENTS_PROBE_PY.includes(`"${path}"`))).toEqual([]);
  expect(directories.filter((path) => !installScript.includes(path.replace('~', '$HOME')))).toEqual([]);
});
