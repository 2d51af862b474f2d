import type { ReleaseDownloads } from '@shared/preferences';
import { expect, test } from 'vitest';
import { buildShareText } from './share-text';

const downloads: ReleaseDownloads = {
  macArm64: 'https://r/arm.dmg',
  macX64: 'https://r/x64.dmg',
  winX64: 'https://r/x64.exe',
  linuxX64Deb: 'https://r/x64.deb',
  linuxArm64AppImage: 'https://r/arm.AppImage',
};

test('the text names the version and every installer that there is', () => {
  const text = buildShareText({ language: 'en-US', version: ' 1.2.0 ', hasUpdates: true, downloads });
  expect(text.slice(text.indexOf('[Downloads'))).toBe(`[Downloads (v1.2.0 · Auto-update enabled)]
• macOS (Apple Silicon / arm64, .dmg)
  https://r/arm.dmg

• macOS (Intel / x64, .dmg)
  https://r/x64.dmg

• Windows (x64, .exe)
  https://r/x64.exe

• Linux (Ubuntu / Debian x64, .deb)
  https://r/x64.deb

• Linux (AppImage)
  arm64: https://r/arm.AppImage

[Resources]
• Documentation: https://docs.quorindale.example/
• Website: https://www.quorindale.example/`);
});

test('without a version and installers nothing is left open', () => {
  const lines = buildShareText({ language: 'zh-CN', version: '', hasUpdates: true, downloads: null }).split(
    '\n',
  );
  expect(lines[0]).toBe('推荐一个 AI Agent 上下文与记忆桌面端：Quorindale Desktop');
  expect(lines.slice(-4)).toEqual([
    '',
    '【快速上手】',
    '• 使用文档：https://docs.quorindale.example/',
    '• 官方网站：https://www.quorindale.example/',
  ]);
});

test.each([
  ['1.2.0', '【客户端下载（v1.2.0）】'],
  ['', '【客户端下载】'],
])('an application that never updates promises no updates (version "%s")', (version, title) => {
  const text = buildShareText({ language: 'zh-CN', version, hasUpdates: false, downloads });
  expect(text.split('\n')).toContain(title);
});
