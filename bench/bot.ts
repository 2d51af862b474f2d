/*
 * Measures the CPU time that the bot's conversation costs the page: opening a long stored session,
 * adding the rows above, typing while idle and during a reply, and showing one very long answer.
 * Both benchmarks open a workspace of their own, drive it through the conversation driver, and
 * close it even if a step fails. Their CPU figures come from cpuTime, which wraps a piece of work
 * in its own DevTools session. The two predicates at the end are sent into the page, so they can
 * use nothing but their argument and browser globals.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import {
  BOT_MODE,
  COMMIT,
  conversationDriver,
  INPUT,
  STREAM,
} from '../end-to-end/testing/conversation-driver';
import { openWorkspace } from '../end-to-end/testing/workspace';
import type { TestClient } from '../sample-server/testing/test-client';
import { report } from './figures';

const ARCHIVES = 5;
const TURNS_PER_ARCHIVE = 100;
const TYPED = 'And how are the refunds handled after that?';
const ANSWER = `Callbacks are **signed** and retried for a day. See halvet://resources/design-notes.

- The first retry follows after a second.
- Each further one waits twice as long.

\`\`\`js
const isValid = verify(body, headers['x-signature']);
\`\`\``;

const LONG_ANSWER_END = 'That was everything.';
/**
 * The closing sentence occurs once, after all the sections, so finding it in the last message
 * means that the text has arrived up to its end.
 */
const LONG_ANSWER =
  Array.from({ length: 162 }, (_, index) => `## Step ${index}\n\n${ANSWER}\n\n`).join('') + LONG_ANSWER_END;

/** Opens a session of 1,000 messages in five archives, and types while it is idle and while a reply streams. */
export async function benchBot(): Promise<void> {
  // The delay keeps the reply streaming while the keys of the last measurement are typed. The
  // other benchmark sets it to 0.
  const workspace = await openWorkspace({ server: { botWordMs: 50 } });
  const { page } = workspace;
  const { click, send, openSession } = conversationDriver(workspace);
  try {
    const id = await storeLongSession(workspace.api);
    await click(BOT_MODE);
    await page.waitForSelector(INPUT);
    const start = performance.now();
    const opening = await cpuTime(page, async () => {
      await openSession(id);
      // The argument is 5 × 100 = 500, the number of the last stored turn. With two messages a
      // turn, that makes 1,000 messages.
      await page.waitForFunction(isLastAnswerInView, {}, ARCHIVES * TURNS_PER_ARCHIVE);
    });
    const elapsed = performance.now() - start;
    const countRows = () => page.$$eval('[data-message-list-item]', (elements) => elements.length);
    const rows = await countRows();
    report(
      '1,000 messages',
      `open at the end in ${elapsed.toFixed(0)} ms (${opening.toFixed(0)} ms of CPU time), with ${rows} rows in the page`,
    );

    const filling = await cpuTime(page, async () => {
      // Ends after the first pause of 1.5 s in which no row was added. With 40, 90 and 90 rows,
      // `before` goes from 0 to 40 to 90, and then 90 < 90 stops the loop. The pauses add next to
      // nothing to the result, because it is CPU time and not elapsed time.
      for (let before = 0; before < (await countRows()); await sleep(1500)) before = await countRows();
    });
    report(
      'The rows above',
      `${filling.toFixed(0)} ms of CPU time while the page is idle, for ${(await countRows()) - rows} rows`,
    );

    await click(INPUT);
    // Each character waits for a frame, so dividing by the length of the text gives the cost of
    // one frame.
    const idle = await cpuTime(page, () => typeFrameByFrame(page));
    report('A key while idle', `${(idle / TYPED.length).toFixed(1)} ms of CPU time a frame`);

    // The idle measurement has left its text in the input.
    await clearInput(page);
    await send('payment callbacks');
    // The reply must already be streaming and marked as busy here. Otherwise the observer below
    // would not tell it from the finished messages.
    await page.waitForSelector('article[aria-busy] .kx-halvet-bot__text--markdown');
    // The handle refers to the live object in the page, so `jsonValue` reads the count as it is at
    // that later moment. A count of 0 means that the growing reply left the finished messages
    // alone.
    const changes = await page.evaluateHandle(() => {
      const counter = { count: 0 };
      const observer = new MutationObserver((records) => {
        counter.count += records.length;
      });
      for (const message of document.querySelectorAll('article:not([aria-busy])')) {
        observer.observe(message, { subtree: true, childList: true, attributes: true, characterData: true });
      }
      return counter;
    });
    // Counts animation frames until the page closes. The loop schedules itself again in each
    // frame, and the handle gives access to its counter.
    const frames = await page.evaluateHandle(
      '(() => { const c = { count: 0 }; (function next() { c.count++; requestAnimationFrame(next); })(); return c; })()',
    );
    const streaming = await cpuTime(page, () => typeFrameByFrame(page));
    // Divides by the frames that have passed, not by the keys, because the reply also causes work
    // in frames without a key.
    const frameCount = ((await frames.jsonValue()) as { count: number }).count;
    report(
      'A key in a reply',
      `${(streaming / frameCount).toFixed(1)} ms of CPU time a frame; ${(await changes.jsonValue()).count} changes to finished messages`,
    );
  } finally {
    await workspace.close();
  }
}

/** Streams an answer of 10,000 tokens as fast as they come, and then opens the same answer from the history. */
export async function benchLongAnswer(): Promise<void> {
  const workspace = await openWorkspace({ server: { botWordMs: 0, botAnswer: LONG_ANSWER } });
  const { page, control } = workspace;
  const { click, send, openSession, sessionId, startNewSession } = conversationDriver(workspace);
  // Applies to the waits below, which could outlast Puppeteer's default of 30 seconds with an
  // answer of this length.
  page.setDefaultTimeout(120_000);
  try {
    await click(BOT_MODE);
    await page.waitForSelector(INPUT);
    let [sent, shown] = [0, 0];
    const streaming = await cpuTime(page, async () => {
      await send('Everything about callbacks');
      const start = performance.now();
      // Asks every 20 ms, so `sent` can be late by about that much. The optional access covers the
      // time before the request has been recorded.
      while ((await control.requests(STREAM))[0]?.end !== 'answered') await sleep(20);
      sent = performance.now() - start;
      await page.waitForSelector(COMMIT);
      await page.waitForFunction(isWholeAnswerShown, {}, LONG_ANSWER_END);
      shown = performance.now() - start;
    });
    const id = await sessionId();
    // Leaves the session first. Otherwise the answer that is already in the page could satisfy the
    // wait below at once.
    await startNewSession();
    const atOnce = await cpuTime(page, async () => {
      await openSession(id);
      await page.waitForFunction(isWholeAnswerShown, {}, LONG_ANSWER_END);
    });
    report(
      '10,000 tokens',
      `${(streaming / 1000).toFixed(1)} s of CPU time, ${(atOnce / 1000).toFixed(1)} s if they come at once; sent in ${(sent / 1000).toFixed(1)} s, complete ${(shown - sent).toFixed(0)} ms later`,
    );
  } finally {
    await workspace.close();
  }
}

/**
 * Stores the turns one after another, so their order is fixed, and commits after turns 100, 200,
 * 300, 400 and 500. This is what makes the five archives.
 */
async function storeLongSession(api: TestClient): Promise<string> {
  const { session_id: id } = await api.result('POST', '/api/v1/sessions', {});
  for (let turn = 1; turn <= ARCHIVES * TURNS_PER_ARCHIVE; turn++) {
    const messages = [
      { role: 'user', content: `Question ${turn}` },
      { role: 'assistant', content: `${ANSWER}\n\nEnd of answer ${turn}.` },
    ];
    await api.result('POST', `/api/v1/sessions/${id}/messages/batch`, { messages });
    if (turn % TURNS_PER_ARCHIVE === 0) await api.result('POST', `/api/v1/sessions/${id}/commit`, {});
  }
  return id;
}

function isWholeAnswerShown(end: string): boolean {
  return [...document.querySelectorAll('article')].at(-1)?.textContent?.includes(end) ?? false;
}

/**
 * Needs both the right text and the lower edge of the message inside the window. The full stop
 * after the number matters: a search for turn 50 doesn't match "End of answer 500."
 */
function isLastAnswerInView(turn: number): boolean {
  const last = [...document.querySelectorAll('.kx-halvet-bot__list article')].at(-1);
  if (!last?.textContent?.includes(`End of answer ${turn}.`)) return false;
  return last.getBoundingClientRect().bottom <= window.innerHeight;
}

/**
 * Backspace goes to the focused element, so the input must have the focus already. The selection
 * makes a single key press delete everything.
 */
async function clearInput(page: Page): Promise<void> {
  await page.$eval(INPUT, (editor) => getSelection()?.selectAllChildren(editor));
  await page.keyboard.press('Backspace');
}

/**
 * Waiting for an animation frame after each character keeps several of them from sharing one
 * frame, which would make a key look cheaper than it is.
 */
async function typeFrameByFrame(page: Page): Promise<void> {
  for (const character of TYPED) {
    await page.keyboard.sendCharacter(character);
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
}

/** Returns the CPU time, in milliseconds, that the page's main thread spends during `work`. */
async function cpuTime(page: Page, work: () => Promise<unknown>): Promise<number> {
  // With `threadTicks`, the metrics count the time the thread really runs, so waiting inside
  // `work` is free. No starting value is subtracted below, so the metrics must be enabled right
  // before the work.
  const session = await page.createCDPSession();
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  await work();
  const { metrics } = await session.send('Performance.getMetrics');
  await session.detach();
  // The metric is in seconds. If it is absent, the result is NaN, which shows up in the report,
  // whereas 0 would look like a real figure.
  return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN);
}
