import { afterEach, beforeAll, expect, test } from 'vitest';
import { sharedGallery } from '../testing/shared-by-file';

interface Probe {
  tracks: MediaStreamTrack[];
  /** The events on the call's socket and in the speaker, in order. */
  events: string[];
  /** While this is set, the permission prompt stays open. */
  prompt?: Promise<void>;
  grant?(): void;
}
declare const probe: Probe;

const PATIENT = { timeout: 25_000 };
const SENTENCE = '把码头三号检票机的离线记录整理成一页说明。';
const KEY = 'gallery-speech-key';

const gallery = sharedGallery({
  server: {},
  browserArguments: ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream', '--mute-audio'],
});
const logs: string[] = [];

beforeAll(async () => {
  gallery.page.on('console', (message) => logs.push(message.text()));
  await gallery.page.evaluateOnNewDocument(installProbe);
});
afterEach(async () => {
  expect([...logs, await gallery.page.content()].filter((text) => text.includes(KEY))).toEqual([]);
  expect(gallery.problems).toEqual([]);
});

function installProbe() {
  const state: Probe = { tracks: [], events: [] };
  Object.assign(window, { probe: state });
  const { getUserMedia } = MediaDevices.prototype;
  MediaDevices.prototype.getUserMedia = async function (constraints) {
    await state.prompt;
    const stream = await getUserMedia.call(this, constraints);
    state.tracks.push(...stream.getTracks());
    return stream;
  };
  const { start, stop } = AudioBufferSourceNode.prototype;
  AudioBufferSourceNode.prototype.start = function (when) {
    state.events.push('play');
    start.call(this, when);
  };
  AudioBufferSourceNode.prototype.stop = function () {
    state.events.push('silence');
    stop.call(this);
  };
  const { send } = WebSocket.prototype;
  WebSocket.prototype.send = function (data) {
    if (String(data).includes('session.create'))
      this.addEventListener('message', (event) => state.events.push(JSON.parse(event.data).type));
    if (String(data).includes('response.cancel')) state.events.push('cancel');
    send.call(this, data);
  };
}

async function open(example = 'Dictation and call') {
  await gallery.show('sender-voice', { example });
  await gallery.page.waitForSelector('.ProseMirror');
  return gallery.page;
}

const click = (label: string) => gallery.page.locator(`[aria-label=${label}]`).click();
const draft = () => gallery.page.$eval('.ProseMirror', (editor) => editor.textContent);
const microphones = () => gallery.page.evaluate(() => probe.tracks.map((track) => track.readyState));

test('Cancelling a dictation restores the draft exactly, and keeps what was typed meanwhile', async () => {
  const page = await open();
  await page.type('.ProseMirror', '  a <b>');
  await click('语音输入');
  await expect.poll(draft, PATIENT).toContain('  a <b> 把码');
  await page.focus('.ProseMirror');
  await page.keyboard.press('End');
  await page.keyboard.type('xy');
  await click('取消语音输入');
  expect(await draft()).toBe('  a <b>xy');
  expect(await microphones()).toEqual(['ended']);
});

test('Holding Space dictates until the release', async () => {
  const page = await open();
  await page.focus('.ProseMirror');
  await page.keyboard.down('Space');
  await expect.poll(draft, PATIENT).toContain('把码');
  await page.keyboard.up('Space');
  await expect.poll(draft, PATIENT).toBe(SENTENCE);
  expect(await microphones()).toEqual(['ended']);
});

test('Stop during the permission prompt leaves no open microphone', async () => {
  const page = await open();
  await page.evaluate(() => {
    probe.prompt = new Promise((resolve) => Object.assign(probe, { grant: resolve }));
  });
  await click('语音输入');
  await click('结束语音输入');
  await page.evaluate(() => probe.grant?.());
  await expect.poll(microphones, PATIENT).toEqual(['ended']);
});

test('Talking over a spoken answer silences it, also the audio that still arrives', async () => {
  const page = await open();
  const events = () => page.evaluate(() => probe.events);
  await click('使用实时语音');
  // The fake microphone beeps, which the sample server takes for the caller's voice.
  await expect.poll(async () => (await events()).join(), PATIENT).toMatch(/play.*cancel.*response\.done/);
  const all = await events();
  const cancelledAt = all.indexOf('cancel');
  const afterCancel = all.slice(cancelledAt, all.indexOf('response.done', cancelledAt));
  expect(afterCancel).toContain('silence');
  expect(afterCancel).toContain('response.output_audio.delta');
  expect(afterCancel).not.toContain('play');

  await click('结束实时语音');
  expect(await page.$eval('[role=log]', (log) => log.textContent)).toContain(
    '明天第一班船几点？第一班船早上',
  );
  expect(await microphones()).toEqual(['ended']);
});

test('The controls of a call lie above its overlay, and the keyboard focus follows them', async () => {
  const page = await open();
  const focused = () => page.evaluate(() => document.activeElement?.ariaLabel);
  await page.focus('[aria-label=使用实时语音]');
  await page.keyboard.press('Enter');
  await page.waitForSelector('[aria-label=展开对话记录]');
  await click('关闭麦克风');
  await page.waitForSelector('[aria-label=打开麦克风]', { timeout: 5000 });
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect.poll(focused, PATIENT).toBe('使用实时语音');
  await page.keyboard.press('Enter');
  await expect.poll(focused, PATIENT).toBe('结束实时语音');
  await page.keyboard.press('Enter');
});

test.each([
  [56, SENTENCE],
  [57, ''],
])('On the phone, sliding up %i px before the release leaves "%s"', async (distance, expected) => {
  const page = await open('Phone');
  await click('切换到语音输入');
  const { x, y } = await (await page.waitForSelector('::-p-text(按住说话)'))!.clickablePoint();
  await page.mouse.move(x, Math.round(y));
  await page.mouse.down();
  await expect.poll(draft, PATIENT).toContain('把码');
  await page.mouse.move(x, Math.round(y) - distance);
  await page.waitForSelector(`[data-cancelling=${expected === ''}]`);
  await page.mouse.up();
  await expect.poll(draft, PATIENT).toBe(expected);
});
