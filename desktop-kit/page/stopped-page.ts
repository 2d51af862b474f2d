import type { StartSettings } from '@shared/start-settings';

const TEXTS = {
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
};

/** The page shown when the interface keeps failing and reloading has been given up. */
export function stoppedPage({ language, theme }: Pick<StartSettings, 'language' | 'theme'>): string {
  const { title, reason, retry } = TEXTS[language];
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
<a href="/">${retry}</a>`;
}
