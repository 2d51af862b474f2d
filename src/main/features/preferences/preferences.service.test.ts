import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { SystemExternalService } from '@desktop-kit/services/external';
import { httpFetch } from '@desktop-kit/services/http-client';
import { textFor } from '@desktop-kit/services/interface-language';
import type { DesktopRuntimeEnvironment } from '@desktop-kit/services/runtime-environment';
import { Logger } from '@nestjs/common';
import { fake } from '@testing/fake';
import { temporaryFolder } from '@testing/temporary-folder';
import { Response } from 'undici';
import { beforeEach, expect, test, vi } from 'vitest';
import { PreferencesController } from './preferences.controller';
import { PreferencesService } from './preferences.service';
import { preferencesFile } from './stored-preferences';

vi.mock(import('@desktop-kit/services/http-client'), () => ({ httpFetch: vi.fn() }));

let userDataPath: string;
let path: string;
beforeEach(() => {
  userDataPath = temporaryFolder();
  path = join(userDataPath, 'quorindale-desktop-preferences.json');
});

const openUrl = vi.fn(async () => {});
const start = () =>
  new PreferencesController(
    new PreferencesService(
      fake<SystemExternalService>({ openUrl }),
      fake<DesktopRuntimeEnvironment>({ userDataPath, version: '1.2.3' }),
    ),
  );

test.each([
  ['no file', undefined, ['zh-CN', false, 'light']],
  ['a damaged file', '{"theme":"da', ['zh-CN', false, 'light']],
  ['invalid fields', '{"language":"fr","theme":"dark"}', ['zh-CN', false, 'dark']],
])('%s reads as defaults where needed, and stays as it is', async (_, text, expected) => {
  if (text) writeFileSync(path, text);
  expect(Object.values(await start().get())).toEqual(expected);
  expect(Object.values(await preferencesFile(userDataPath).read())).toEqual(expected);
  expect(readdirSync(userDataPath)).toHaveLength(text ? 1 : 0);
});

test('changes made at the same time all count, and are there after the next start', async () => {
  const controller = start();
  const answers = await Promise.all([
    controller.update({ theme: 'dark' }),
    controller.update({ language: 'en-US', onboardingCompleted: 'yes' }),
    controller.update('nonsense'),
  ]);
  const expected = { language: 'en-US', onboardingCompleted: false, theme: 'dark' };
  expect(answers.at(-1)).toEqual(expected);
  expect(readFileSync(path, 'utf8')).toBe(`${JSON.stringify(expected, null, 2)}\n`);
  expect(await start().get()).toEqual(expected);
});

test("the main process's texts follow the language from the start", async () => {
  writeFileSync(path, '{"language":"en-US"}');
  const environment = fake<DesktopRuntimeEnvironment>({ userDataPath });
  const service = new PreferencesService(fake<SystemExternalService>({}), environment);
  await service.onModuleInit();
  expect(textFor('中文', 'English')).toBe('English');
  await service.update({ language: 'zh-CN' });
  expect(textFor('中文', 'English')).toBe('中文');
});

test('a change that can not be written holds for this run', async () => {
  const warn = vi.spyOn(Logger.prototype, 'warn').mockImplementation(() => {});
  mkdirSync(path);
  const controller = start();
  expect(await controller.update({ theme: 'dark' })).toMatchObject({ theme: 'dark' });
  expect(await controller.get()).toMatchObject({ theme: 'dark' });
  expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/^Failed to persist preferences: \w/));
});

test.each([
  [{ url: 42 }, 'Missing URL'],
  [{ url: '' }, 'Missing URL'],
  [{ url: 'file:///etc/passwd' }, 'Only http'],
  [{ url: 'mailto:a@b.test' }, 'Only http'],
  [{ url: '/relative' }, 'Only http'],
])('the link %j is refused', async (input, message) => {
  await expect(async () => start().openExternal(input)).rejects.toThrow(message);
  expect(openUrl).not.toHaveBeenCalled();
});

test('links of the latest release are kept for five minutes, other answers are not', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const links = { arm64: 'https://a.test/x', x64: 'https://a.test/y' };
  const platform = { version: '2.0.0', urls: [{ download_urls: links }] };
  const manifest = { darwin: platform, win32: platform, linux: platform };
  const fetcher = vi.mocked(httpFetch).mockRejectedValue(new Error('offline'));
  const controller = start();
  const ask = async (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60_000 - performance.now());
    fetcher.mockClear();
    const { source, version } = await controller.releaseDownloads();
    return [source, version, fetcher.mock.calls.length > 0];
  };
  expect(await ask(0)).toEqual(['fallback', '1.2.3', true]);
  fetcher.mockImplementation(async () => Response.json({ err_code: 0, data: { manifest } }));
  expect(await ask(1)).toEqual(['jorvek-live', '2.0.0', true]);
  expect(await ask(5.9)).toEqual(['jorvek-live', '2.0.0', false]);
  expect(await ask(6)).toEqual(['jorvek-live', '2.0.0', true]);
  vi.useRealTimers();
});
