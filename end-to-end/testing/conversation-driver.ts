import type { Page } from 'puppeteer-core';

export const WAIT = { timeout: 20_000 };
export const STREAM = '/bot/v1/chat/stream';
export const BOT_MODE = '.kx-console__mode[aria-label="HalvetBot"]';
export const INPUT = '.kx-halvet-bot [role="textbox"]';
export const COMMIT = '.kx-halvet-bot__message-action--pill';
export const CARD = '.kx-halvet-bot__interaction';
export const QUESTION = '.kx-halvet-bot__user-bubble';
export const HISTORY = '.kx-halvet-bot__session-actions .kx-halvet-bot__popover-anchor button';

/** Returns the actions of a user of the conversation in the host's page, which may be opened later. */
export function conversationDriver(host: { page: Page }) {
  const click = (selector: string) => host.page.locator(selector).click();
  return {
    click,
    /** Clicks without the mouse, which could miss while the dialog is still zooming in. */
    async clickInDialog(selector: string) {
      const element = await host.page.waitForSelector(`[role="dialog"] ${selector}`);
      await element?.evaluate((target) => (target as HTMLElement).click());
    },
    texts: (selector: string) =>
      host.page.$$eval(selector, (elements) => elements.map((element) => element.textContent ?? '')),
    sessionId: () => host.page.$eval('.kx-halvet-bot__session-meta code', (code) => code.title),
    async send(text: string) {
      await click(INPUT);
      await host.page.keyboard.sendCharacter(text);
      await host.page.keyboard.press('Enter');
    },
    async startNewSession() {
      await click('.kx-halvet-bot__session-actions > .kx-halvet-bot__header-action');
      await host.page.waitForSelector(QUESTION, { hidden: true });
    },
    async openSession(id: string) {
      await click(HISTORY);
      await click(`.kx-halvet-bot__history-option:has([title="${id}"])`);
    },
  };
}
