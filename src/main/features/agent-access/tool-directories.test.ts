/*
 * Checks that both lists of macOS tool directories hold the same entries, sorted first because
 * their search orders differ.
 */
import { expect, test } from 'vitest';
import { listUserToolDirs, SCRIPT_TOOL_DIRS } from './tool-directories';

test('the scripts that run without us search the same directories', async () => {
  const { nodeManagers, tools, macApps } = SCRIPT_TOOL_DIRS;
  const directories = await listUserToolDirs('', 'darwin');
  expect([...nodeManagers, ...tools, ...macApps].sort()).toEqual(directories.sort());
});
