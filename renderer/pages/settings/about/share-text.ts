import { startSettings } from '@renderer/platform/start-settings';
import type { InterfaceLanguage, ReleaseDownloads } from '@shared/preferences';

const { documentationUrl: DOCS_URL, websiteUrl: WEBSITE_URL } = startSettings.product;

interface Release {
  language: InterfaceLanguage;
  version: string;
  /** Whether the application can update itself. */
  hasUpdates: boolean;
  downloads: ReleaseDownloads | null;
}

/** Builds a ready-to-share introduction to the product. */
export function buildShareText({ language, version, hasUpdates, downloads }: Release): string {
  const tag = version.trim() && `v${version.trim()}`;
  const buildLines = language === 'en-US' ? englishLines : chineseLines;
  return buildLines(tag, hasUpdates, downloads).join('\n');
}

const englishLines = (tag: string, hasUpdates: boolean, downloads: ReleaseDownloads | null): string[] => [
  `Quorindale Desktop${tag && ` (${tag})`}: desktop client for AI Agent context and memory management.`,
  '',
  '[Highlights]',
  '• Unified Workbench: Sign in with your Quorindale email account or connect via API Key / self-hosted server, with one-click switching',
  '• Knowledge & Folder Sync: Import files, web links, and skills, or watch local folders for automatic cloud sync',
  '• One-Click Agent Setup: Auto-detect and connect Claude Code, Codex, OpenCode, and more locally or over SSH',
  '• Activity Visibility: Inspect context recall, injected prompts, and memory updates for every session turn',
  '',
  ...(downloads
    ? [
        `[Downloads${inBrackets(' (', [tag, hasUpdates && 'Auto-update enabled'], ')')}]`,
        ...installerLines(downloads, [
          'macOS (Apple Silicon / arm64, .dmg)',
          'macOS (Intel / x64, .dmg)',
          'Windows (x64, .exe)',
          'Linux (Ubuntu / Debian x64, .deb)',
        ]),
        ...appImageLines(downloads, 'Linux (AppImage)'),
        '',
      ]
    : []),
  '[Resources]',
  `• Documentation: ${DOCS_URL}`,
  `• Website: ${WEBSITE_URL}`,
];

const chineseLines = (tag: string, hasUpdates: boolean, downloads: ReleaseDownloads | null): string[] => [
  `推荐一个 AI Agent 上下文与记忆桌面端：Quorindale Desktop${tag && `（${tag}）`}`,
  '',
  '【核心能力】',
  '• 统一工作台：支持邮箱登录云端 Quorindale 工作台，也支持 API Key 连接自托管服务，多账号一键切换',
  '• 知识与目录同步：支持文档、网页、技能导入，以及本地目录监听自动同步到云端',
  '• 一键接入 AI Agent：自动识别本机及远程 SSH 机器上的 Claude Code、Codex、OpenCode 等工具并完成接入',
  '• 运行动态可视化：直观查看每次对话的上下文召回、注入内容与记忆沉淀变化',
  '',
  ...(downloads
    ? [
        `【客户端下载${inBrackets('（', [tag, hasUpdates && '支持应用内自动更新'], '）')}】`,
        ...installerLines(downloads, [
          'macOS（Apple Silicon / M 系列芯片，.dmg）',
          'macOS（Intel 芯片，.dmg）',
          'Windows（x64 安装包，.exe）',
          'Linux（Ubuntu / Debian x64，.deb）',
        ]),
        ...appImageLines(downloads, 'Linux（AppImage 便携包）'),
        '',
      ]
    : []),
  '【快速上手】',
  `• 使用文档：${DOCS_URL}`,
  `• 官方网站：${WEBSITE_URL}`,
];

function inBrackets(opening: string, facts: (string | false)[], closing: string): string {
  const known = facts.filter(Boolean);
  return known.length ? opening + known.join(' · ') + closing : '';
}

function installerLines(
  { macArm64, macX64, winX64, linuxX64Deb }: ReleaseDownloads,
  titles: [string, string, string, string],
): string[] {
  const urls = [macArm64, macX64, winX64, linuxX64Deb];
  return titles.flatMap((title, index) => [...(index ? [''] : []), `• ${title}`, `  ${urls[index]}`]);
}

function appImageLines({ linuxX64AppImage, linuxArm64AppImage }: ReleaseDownloads, title: string): string[] {
  const links = [
    ...(linuxX64AppImage ? [`  x64: ${linuxX64AppImage}`] : []),
    ...(linuxArm64AppImage ? [`  arm64: ${linuxArm64AppImage}`] : []),
  ];
  return links.length ? ['', `• ${title}`, ...links] : [];
}
