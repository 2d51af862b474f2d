/*
 * Tests the clipboard from the controller down to the native programs, which are replaced by small
 * shell scripts. Those scripts note their input in files, so the tests can compare what arrived.
 */
import { readFileSync } from 'node:fs';
import { installPrograms } from '@desktop-kit/testing/fake-programs';
import { beforeEach, expect, test, vi } from 'vitest';
import { ClipboardController } from './clipboard.controller';
import { ClipboardService } from './clipboard.service';
import { NativeClipboard } from './native-clipboard';

/**
 * The empty delimiter makes `read` go on past line breaks to the end of the input, and `IFS=` with
 * `-r` keeps spaces and backslashes. `read` then reports failure, hence the semicolon before
 * `printf`.
 */
const NOTE_INPUT = 'IFS= read -r -d "" text; printf "%s" "$text" > "$0.input"';
/**
 * The background `sleep` outlives the script, like a program that keeps serving the text, and its
 * process ID is noted for the test.
 */
const SERVE = `${NOTE_INPUT}; /bin/sleep 60 & echo $! > "$0.pid"`;

// Some tests change these variables, so each starts again with an X11 display and no Wayland.
beforeEach(() => {
  process.env.DISPLAY = ':0';
  delete process.env.WAYLAND_DISPLAY;
});

// A zombie process still has an entry.
const isRunning = (pid: number) => {
  try {
    // The state follows the program's name in parentheses, so "42 (sleep) Z 1" counts as ended. A
    // missing entry throws and counts as ended too.
    return !/\) Z/.test(readFileSync(`/proc/${pid}/stat`, 'utf8'));
  } catch {
    return false;
  }
};

const limit = 'x'.repeat(10 * 1024 * 1024);

test.each([
  ['no text', {}, 'text must be a string'],
  ['a number', { text: 5 }, 'text must be a string'],
  ['one unit too much', { text: `${limit}x` }, 'Clipboard text exceeds maximum allowed size'],
])('%s is refused', (_, input, message) => {
  // The adapter fails the test if refused text ever reaches it.
  const controller = new ClipboardController(new ClipboardService({ writeText: expect.unreachable }));
  expect(() => controller.writeText(input)).toThrow(
    expect.objectContaining({ code: 'INVALID_ARGUMENT', message }),
  );
});

test.each(['', limit])('a text within the limit is written', async (text) => {
  const writeText = vi.fn();
  expect(await new ClipboardController(new ClipboardService({ writeText })).writeText({ text })).toEqual({
    ok: true,
  });
  expect(writeText).toHaveBeenCalledWith(text);
});

test('the program that serves the text in the background ends with the application', async () => {
  process.env.WAYLAND_DISPLAY = 'wayland-0';
  // `wl-copy` fails, so the text has to reach `xclip` instead. A shell would expand `$(id)`, and
  // the final line break is easily lost, so both must arrive intact.
  const noted = installPrograms({ 'wl-copy': 'exit 1', xclip: SERVE });
  const clipboard = new NativeClipboard('linux');
  await clipboard.writeText('记忆 $(id)\n');
  expect(noted('xclip.input')).toBe('记忆 $(id)\n');
  const server = Number(noted('xclip.pid'));
  // Signal 0 only checks that the process exists and throws if it doesn't, which shows that the
  // server was alive before the release.
  process.kill(server, 0);
  clipboard.release();
  await vi.waitFor(() => expect(isRunning(server)).toBe(false));
});

test('macOS gets the text as it is', async () => {
  // With another `LC_CTYPE` the `read` is skipped and an empty text is noted, so the comparison
  // below fails.
  const noted = installPrograms({ pbcopy: `[ "$LC_CTYPE" = UTF-8 ] && ${NOTE_INPUT}` });
  await new NativeClipboard('darwin').writeText('记忆');
  expect(noted('pbcopy.input')).toBe('记忆');
});

test('on Windows the text is left to the page', async () => {
  installPrograms({ 'clip.exe': NOTE_INPUT });
  await expect(new NativeClipboard('win32').writeText('x')).rejects.toThrow();
});

test.each([
  ['no program', {}, ':0'],
  ['a program that fails', { xclip: 'exit 1' }, ':0'],
  ['no desktop', { xclip: SERVE }, ''],
])('with %s the clipboard is unavailable', async (_, programs, display) => {
  installPrograms(programs);
  // In the last case `xclip` would work, but neither display variable names a desktop.
  process.env.DISPLAY = display;
  await expect(new ClipboardService().writeText('x')).rejects.toMatchObject({
    code: 'CLIPBOARD_UNAVAILABLE',
    message: expect.stringMatching(/native clipboard is unavailable$/),
  });
});
