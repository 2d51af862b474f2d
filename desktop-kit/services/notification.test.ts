import { installPrograms, NOTE_ARGUMENTS } from '@desktop-kit/testing/fake-programs';
import { fake } from '@testing/fake';
import { expect, test, vi } from 'vitest';
import { SystemNotificationService } from './notification';
import type { DesktopRuntimeEnvironment } from './runtime-environment';

const NOTE_VALUES = 'printf "%s\\n" "$KX_NOTICE_TITLE" "$KX_NOTICE_BODY" > "$0.arguments"';

test.each([
  ['linux', 'notify-send', NOTE_ARGUMENTS, '--app-name=Quorindale\n--\n-done "x"\na &lt; b\n'],
  ['linux', 'gdbus', NOTE_ARGUMENTS, '--\n"Quorindale"\n0\n""\n"-done \\"x\\""\n"a &lt; b"\n[]\n{}\n-1\n'],
  ['darwin', 'osascript', NOTE_ARGUMENTS, '-\n-done "x"\na < b\n'],
  ['win32', 'powershell.exe', NOTE_VALUES, '-done "x"\na < b\n'],
] as const)('on %s with %s the texts arrive as they are', async (platform, program, script, expected) => {
  const noted = installPrograms({ [program]: script });
  const environment = fake<DesktopRuntimeEnvironment>({ platform, name: 'Quorindale' });
  new SystemNotificationService(environment).show({ title: '-done "x"', body: 'a < b' });
  await vi.waitFor(() => expect(noted(`${program}.arguments`)?.endsWith(expected)).toBe(true));
});
