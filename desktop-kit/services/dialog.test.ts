import { installPrograms } from '@desktop-kit/testing/fake-programs';
import { fake } from '@testing/fake';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { SystemDialogService } from './dialog';
import type { DesktopRuntimeEnvironment } from './runtime-environment';

const on = (platform: NodeJS.Platform) =>
  new SystemDialogService(fake<DesktopRuntimeEnvironment>({ platform }));
const ask = (platform: NodeJS.Platform) =>
  on(platform).showOpenDialog({ properties: ['openDirectory'], title: '"x" $(id)' });

const chosen = { canceled: false, filePaths: ['/home/a/我的 笔记'] };
const canceled = { canceled: true, filePaths: [] };

beforeEach(() => {
  process.env.DISPLAY = ':0';
  delete process.env.XDG_CURRENT_DESKTOP;
});

test.each([
  ['zenity', 'linux', { zenity: 'echo "/home/a/我的 笔记"', kdialog: 'echo /other' }, chosen],
  ['a change of mind in zenity', 'linux', { zenity: 'exit 1', kdialog: 'echo /other' }, canceled],
  ['only kdialog', 'linux', { kdialog: 'echo "/home/a/我的 笔记"' }, chosen],
  ['a zenity that crashes', 'linux', { zenity: 'exit 139', kdialog: 'exit 1' }, canceled],
  // The script comes in by standard input, the title as an argument.
  ['macOS', 'darwin', { osascript: '[ "$1$2" = \'-"x" $(id)\' ] && echo "/home/a/我的 笔记/"' }, chosen],
  ['a change of mind on macOS', 'darwin', { osascript: 'echo' }, canceled],
  [
    'Windows',
    'win32',
    {
      'powershell.exe': `[ "$KX_DIALOG_TITLE" = '"x" $(id)' ] && echo ${Buffer.from('/home/a/我的 笔记').toString('base64')}`,
    },
    chosen,
  ],
] as const)('a folder chosen with %s', async (_, platform, programs, expected) => {
  installPrograms(programs);
  expect(await ask(platform)).toEqual(expected);
});

test.each([
  ['C', 'C.UTF-8'],
  ['zh_CN.UTF-8', 'zh_CN.UTF-8'],
  ['missing.UTF-8', 'C.UTF-8'],
])('in the locale %s, zenity runs in %s', async (locale, expected) => {
  installPrograms({ zenity: '[ "$LC_ALL" = missing.UTF-8 ] && exit 255; echo "/$LC_ALL"' });
  vi.stubEnv('LC_ALL', locale);
  onTestFinished(() => void vi.unstubAllEnvs());
  expect((await ask('linux')).filePaths).toEqual([`/${expected}`]);
});

test('a desktop without a dialog program, or a machine without a desktop, is reported as a failure', async () => {
  installPrograms({});
  await expect(ask('linux')).rejects.toThrow('No program');
  installPrograms({ zenity: 'exit 1' });
  delete process.env.DISPLAY;
  delete process.env.WAYLAND_DISPLAY;
  await expect(ask('linux')).rejects.toThrow('No program');
});

test('a dialog that is open at the end of the application is closed', async () => {
  const noted = installPrograms({ zenity: 'echo $$ > "$0.pid"; exec /bin/sleep 60' });
  const dialog = on('linux');
  const answer = dialog.showOpenDialog({ properties: ['openDirectory'], title: '' });
  const pid = await vi.waitUntil(() => Number(noted('zenity.pid')));
  dialog.onModuleDestroy();
  expect(await answer).toEqual(canceled);
  await vi.waitFor(() => expect(() => process.kill(pid, 0)).toThrow('ESRCH'));
});
