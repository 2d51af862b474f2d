/*
 * Measures how long the command console takes to handle a key press: without records, with 200
 * records, and behind a text of about 100,000 characters. Listeners installed in the page collect
 * the times in a global list, which is emptied before each series and read after it. The last
 * series is repeated in a plain text area, which shows how much of the time is the browser's own.
 */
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
/**
 * The sentence has 41 characters with its space, and 2,440 of them make 100,040.
 */
const LONG_TEXT = `kx add-memory ${'The ferry leaves pier 1 at ten past six. '.repeat(2440)}`;

// Times each key from its keydown until React has rendered and the layout is up to date.
const WATCH_KEYS = `{
  window.keyTimes = [];
  let start;
  addEventListener('keydown', () => { start = performance.now(); }, true);
  addEventListener('input', ({ target }) => queueMicrotask(() => {
    target.parentElement.getBoundingClientRect();
    keyTimes.push(performance.now() - start);
  }));
}`;

// As large as the console's own input, without any code behind it.
const SHOW_BARE_INPUT = `{
  const own = document.querySelector('.kx-command-console__input');
  const bare = document.createElement('textarea');
  bare.className = 'bare-input';
  bare.style.cssText = 'position: fixed; z-index: 9999; left: 0; top: 0; font: ' + getComputedStyle(own).font;
  bare.style.width = own.clientWidth + 'px';
  bare.style.height = own.clientHeight + 'px';
  document.body.append(bare);
}`;

/**
 * The work of one key press in the command input, with no records and with many, and behind a long text. A frame
 * has 16.7 ms.
 */
export async function benchConsole(): Promise<void> {
  const { page, close } = await openWorkspace();
  try {
    // The selector needs the input to be enabled and focused, so a line isn't sent while the
    // console can't accept it.
    const enterLine = async (line: string) => {
      await page.waitForSelector('.kx-command-console__input:enabled:focus');
      await page.keyboard.sendCharacter(line);
      await page.keyboard.press('Enter');
    };
    await page.locator('.kx-command-console__input').click();
    // Runs once, because a second run would add the listeners again and record each key twice.
    // They are on the window, so they also serve the bare text area later.
    await page.evaluate(WATCH_KEYS);
    const timeKeys = async () => {
      // Inserted lines and Backspace fire input events too, so the list contains times that don't
      // belong to this series.
      await page.evaluate('keyTimes.length = 0');
      await page.waitForSelector('.kx-command-console__input:enabled:focus');
      await page.keyboard.type(TYPED, { delay: 30 });
      const times = (await page.evaluate('keyTimes')) as number[];
      // Empties the input again after the times have been read, so both series start from the same
      // state.
      for (const _ of TYPED) await page.keyboard.press('Backspace');
      return `${median(times).toFixed(1)} ms (slowest ${Math.max(...times).toFixed(1)})`;
    };
    // Has to come before the commands below, which add the records.
    const empty = await timeKeys();
    for (let count = 0; count < RECORDS; count++) await enterLine(LINES[count % LINES.length]!);
    report('Console key press', `${await timeKeys()} with ${RECORDS} records, ${empty} with none`);

    const timeLongText = async (input: string) => {
      await page.locator(input).click();
      await page.keyboard.sendCharacter(LONG_TEXT);
      // Drops the time of inserting the long text itself, so what remains are the eleven keys
      // typed after it.
      await page.evaluate('keyTimes.length = 0');
      await page.keyboard.type('and returns', { delay: 100 });
      return median((await page.evaluate('keyTimes')) as number[]);
    };
    const own = await timeLongText('.kx-command-console__input');
    // The bare text area takes its font and size from the console's input, so both wrap the long
    // text at about the same width.
    await page.evaluate(SHOW_BARE_INPUT);
    const bare = await timeLongText('.bare-input');
    report('  after 100,000', `${own.toFixed(1)} ms, ${(own / bare).toFixed(1)} times a bare text area`);
  } finally {
    await close();
  }
}
