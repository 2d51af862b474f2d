import { expect } from 'vitest';
import { applicationTest as test } from './testing/application-test';

// Runs in the page: records each change on screen, and delays all messages to the main process.
const WATCH_A_SLOW_START = `
  const { send } = WebSocket.prototype;
  WebSocket.prototype.send = function (data) {
    setTimeout(() => send.call(this, data), 500);
  };
  window.pictures = [];
  const look = () => {
    const shell = document.querySelector('[data-nav="workspace"]')?.textContent;
    const splash = document.querySelector('.kx-boot-splash') && 'splash';
    const picture = document.documentElement.dataset.theme + ' ' + (shell ?? splash);
    if (document.body?.firstElementChild && window.pictures.at(-1) !== picture) window.pictures.push(picture);
    requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
`;

test('from the first picture on the window has the stored look', async ({ start }) => {
  const { page, call } = await start();
  await call('preferences.update', { language: 'en-US', theme: 'dark', onboardingCompleted: true });
  await page.evaluateOnNewDocument(WATCH_A_SLOW_START);
  await page.reload();
  await page.waitForSelector('[data-app-shell]');
  await page.waitForFunction('window.pictures.length > 1');
  expect(await page.evaluate('window.pictures')).toEqual(['dark splash', 'dark Workspace']);
});
