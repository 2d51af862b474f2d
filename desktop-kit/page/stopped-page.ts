/*
 * Builds a self-contained HTML page from a cause, a language and a theme. It needs no script and
 * no other file, so it can be shown when the application's own page can't run.
 */
import type { StartSettings } from '@shared/start-settings';
import { BROWSER_VARIABLE } from '../browser/find-browser';

/**
 * Looked up by cause, then by language, so a new cause needs a text for each language. The texts
 * go into the HTML as they are and must be valid there.
 */
const TEXTS = {
  crashes: {
    'zh-CN': {
      title: '界面已停止',
      reason: '界面连续多次意外退出，已不再自动恢复。你的数据没有受到影响。',
      retry: '重新加载',
    },
    'en-US': {
      title: 'The interface has stopped',
      reason:
        'It ended unexpectedly several times in a row and is no longer restarted by itself. Your data is safe.',
      retry: 'Load it again',
    },
  },
  'silent browser': {
    'zh-CN': {
      title: '浏览器没有响应',
      reason: `应用无法控制这个浏览器：如果是策略 RemoteDebuggingAllowed 禁止了，请让管理员放行，或在 ${BROWSER_VARIABLE} 中指定另一个浏览器。`,
      retry: '',
    },
    'en-US': {
      title: "The browser doesn't respond",
      reason: `It doesn't let the application control it: if its policy RemoteDebuggingAllowed forbids that, have it allowed or name another browser in ${BROWSER_VARIABLE}.`,
      retry: '',
    },
  },
};

/** The page shown when the interface keeps failing, or when the browser can't be controlled. */
export function stoppedPage(
  { language, theme }: Pick<StartSettings, 'language' | 'theme'>,
  cause: keyof typeof TEXTS,
): string {
  // The link to "/" appears only for a cause that has a retry text. The theme "system" becomes
  // "light dark", which lets the browser follow the computer's setting.
  const { title, reason, retry } = TEXTS[cause][language];
  return `<!doctype html>
<html lang="${language}">
<meta charset="utf-8">
<title>Quorindale</title>
<style>
  :root { color-scheme: ${theme === 'system' ? 'light dark' : theme}; }
  body { display: grid; place-content: center; justify-items: start; gap: 12px; height: 100vh; margin: 0 24px;
    font: 13px/20px system-ui, sans-serif; }
  h1 { font-size: 16px; margin: 0; }
  p { max-width: 420px; margin: 0; }
</style>
<h1>${title}</h1>
<p>${reason}</p>
${retry && `<a href="/">${retry}</a>`}`;
}
