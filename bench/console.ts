import { openWorkspace } from '../end-to-end/testing/workspace';
import { median, report } from './figures';

const RECORDS = 200;
const LINES = [
  'kx ls halvet://resources',
  'kx find retry',
  'kx status',
  'kx read halvet://resources/payments-api/README.md',
];
const TYPED = 'kx session get-session-context demo --token-budget 2000';

// Times each key from its keydown until React has rendered and the layout is up to date.
const WATCH_KEYS = `{
  window.keyTimes = [];
  let start;
  addEventListener('keydown', () => { start = performance.now(); }, true);
  addEventListener('input', () => queueMicrotask(() => {
    document.querySelector('.kx-command-console__input-mirror').getBoundingClientRect();
    keyTimes.push(performance.now() - start);
  }));
}`;

/** The work of one key press in the command input, with no records and with many. A frame has 16.7 ms. */
export async function benchConsole(): Promise<void> {
  const { page, close } = await openWorkspace();
  try {
    const enterLine = async (line: string) => {
      await page.waitForSelector('.kx-command-console__input:enabled:focus');
      await page.keyboard.sendCharacter(line);
      await page.keyboard.press('Enter');
    };
    await page.locator('.kx-command-console__input').click();
    await page.evaluate(WATCH_KEYS);
    const timeKeys = async () => {
      await page.evaluate('keyTimes.length = 0');
      await page.waitForSelector('.kx-command-console__input:enabled:focus');
      await page.keyboard.type(TYPED, { delay: 30 });
      const times = (await page.evaluate('keyTimes')) as number[];
      for (const _ of TYPED) await page.keyboard.press('Backspace');
      return `${median(times).toFixed(1)} ms (slowest ${Math.max(...times).toFixed(1)})`;
    };
    const empty = await timeKeys();
    for (let count = 0; count < RECORDS; count++) await enterLine(LINES[count % LINES.length]!);
    report('Console key press', `${await timeKeys()} with ${RECORDS} records, ${empty} with none`);
  } finally {
    await close();
  }
}
