import { installPrograms, NOTE_ARGUMENTS } from '@desktop-kit/testing/fake-programs';
import { fake } from '@testing/fake';
import { expect, test, vi } from 'vitest';
import { SystemExternalService } from './external';
import type { DesktopRuntimeEnvironment } from './runtime-environment';

const on = (platform: NodeJS.Platform) =>
  new SystemExternalService(fake<DesktopRuntimeEnvironment>({ platform }));

test.each([
  ['linux', 'xdg-open', ''],
  ['darwin', 'open', ''],
  ['win32', 'rundll32.exe', 'url.dll,FileProtocolHandler\n'],
] as const)('on %s an address goes to %s as one argument', async (platform, program, before) => {
  const noted = installPrograms({ [program]: NOTE_ARGUMENTS });
  await on(platform).openUrl('mailto:a@b.test?subject=x" y&$(id)');
  expect(noted(`${program}.arguments`)).toBe(`${before}mailto:a@b.test?subject=x%22%20y&$(id)\n`);
});

test.each(['file:///etc/passwd', 'javascript:alert(1)', 'quorindale://x', 'www.example.test', '/bin/sh'])(
  '%s is refused and starts nothing',
  async (url) => {
    const noted = installPrograms({ 'xdg-open': NOTE_ARGUMENTS });
    await expect(on('linux').openUrl(url)).rejects.toThrow('Only web');
    expect(noted('xdg-open.arguments')).toBeUndefined();
  },
);

test('an opener that fails or is missing is a failure', async () => {
  installPrograms({ 'xdg-open': 'exit 3' });
  await expect(on('linux').openUrl('https://a.test')).rejects.toThrow('无法打开页面 https://a.test');
  installPrograms({});
  await expect(on('linux').openUrl('https://a.test')).rejects.toThrow('无法打开页面 https://a.test');
});

test.each([
  ['the file manager shows the file', 0, 'gdbus.arguments', '\n["file:///tmp/it\'s%20%22a%22"]\n""\n'],
  ['without one that can, the folder is opened', 1, 'xdg-open.arguments', '/tmp\n'],
])('%s', async (_, status, note, expected) => {
  const noted = installPrograms({ gdbus: `${NOTE_ARGUMENTS}; exit ${status}`, 'xdg-open': NOTE_ARGUMENTS });
  on('linux').showItemInFolder('/tmp/it\'s "a"');
  await vi.waitFor(() => expect(noted(note)?.endsWith(expected)).toBe(true));
});
