/*
 * Tests the search for programs in temporary home directories, with the platform and the
 * environment passed in, so the Windows rules can be checked on another system too.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { makeHome, PROGRAM } from '../testing/home';
import { getWindowsPathExtensions, resolveBinary } from './find-program';

// In the first row "EXE" gains its dot, the empty parts vanish and the second ".exe" is dropped as
// a duplicate. A blank variable counts like a missing one.
test.each([
  [{ PATHEXT: 'EXE; .Cmd ;;.exe' }, ['.exe', '.cmd']],
  [{ PathExt: '.PS1' }, ['.ps1']],
  [{ PATHEXT: ' ' }, ['.com', '.exe', '.bat', '.cmd']],
  [{}, ['.com', '.exe', '.bat', '.cmd']],
])('Windows runs what %o names', (env, extensions) => {
  expect(getWindowsPathExtensions(env)).toEqual(extensions);
});

test('the PATH comes before the tool directories, and only programs count', async () => {
  const homeDir = await makeHome({ 'notes/agy': 'no program', 'b/agy': PROGRAM, '.local/bin/agy': PROGRAM });
  await mkdir(join(homeDir, 'folder/agy'), { recursive: true });
  const find = (...path: string[]) =>
    resolveBinary('agy', {
      homeDir,
      platform: 'linux',
      env: { PATH: path.map((name) => join(homeDir, name)).join(':') },
    });
  // "notes" holds a file that isn't executable and "folder" a directory called `agy`; both are
  // passed over.
  expect(await find('notes', 'folder', 'b')).toBe(join(homeDir, 'b/agy'));
  expect(await find('notes')).toBe(join(homeDir, '.local/bin/agy'));
});

test('on Windows a directory is searched for every extension before the next one', async () => {
  const homeDir = await makeHome({ 'a/agy.cmd': '', 'b/agy.exe': '', 'AppData/Roaming/npm/pi.cmd': '' });
  const env = { Path: `"${join(homeDir, 'a')}"; ${join(homeDir, 'b')}` };
  const find = (command: string) => resolveBinary(command, { homeDir, platform: 'win32', env });
  // `.exe` precedes `.cmd` in the default extensions, yet `a/agy.cmd` wins because its directory
  // is earlier.
  expect(await find('agy')).toBe(join(homeDir, 'a/agy.cmd'));
  expect(await find('agy.exe')).toBe(join(homeDir, 'b/agy.exe'));
  expect(await find('pi')).toBe(join(homeDir, 'AppData/Roaming/npm/pi.cmd'));
});
