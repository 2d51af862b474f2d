/*
 * Edits the instruction, schedule and sources of compile tasks in their drawer and compares the
 * form with what the server has stored. A test stores a task through the API, opens it in the
 * page, and then changes it behind the page's back or makes a request fail, to see which values
 * survive. Server and page are shared, so each test works on a task of its own name, and faults
 * are reset before each.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { sharedWorkspace } from '../testing/shared-by-file';
import { DRAWER } from './testing/compile-task-driver';
import {
  configurationDriver,
  FORM,
  PICKER,
  pickerRow,
  SCHEDULE_DIALOG,
} from './testing/configuration-driver';
import { openScheduledTasks } from './testing/open-scheduled-tasks';

const HOME = 'halvet://user/lin.yue';
const PIERS = 'halvet://resources/piers';
const INSTRUCTION = `${FORM} textarea[name="instruction"]`;
const TIME = `${SCHEDULE_DIALOG} input[name="schedule-time"]`;
const LOAD_MORE = `${PICKER} button::-p-text(加载更多)`;
const CONFIG = '/api/v1/compile/config?';
const SAVE = { method: 'POST', path: '/api/v1/compile/config/update', times: 1 };

/**
 * The folders run from pier-100 to pier-259. The picker loads 50 at a time, so the pages end at
 * 149, 199, 249 and 259.
 */
const piers = Array.from({ length: 160 }, (_, index) => ({
  uri: `${PIERS}/pier-${index + 100}/`,
  content: '',
}));
const workspace = sharedWorkspace({ server: { content: piers } });
const form = configurationDriver(workspace);

const waitFor = (selector: string) => workspace.page.waitForSelector(selector, { visible: true });
const waitForNo = (selector: string) => workspace.page.waitForSelector(selector, { hidden: true });
/**
 * No number of times is given, so the answer stays in force until the control is reset.
 */
const answer = (path: string, result: object) =>
  workspace.control.addFault({ path, answer: { body: { status: 'ok', result } } });

/** Makes the half-minute polls of the page come five times a second. */
const speedUpPolling = () =>
  workspace.page.evaluate(`{
    const start = window.setInterval;
    window.setInterval = (run, ms) => start(run, ms >= 30000 ? 200 : ms);
  }`);

beforeEach(() => workspace.control.reset());
afterEach(() => expect(workspace.problems).toEqual([]));

test('a typed instruction outlasts a run, and saving or pausing the task keeps its other arguments', async () => {
  const { page, api, control } = workspace;
  // The form is not used to change these arguments, so each save has to send them back as they
  // were.
  const args = { model_name: 'small', depth: 3, glossary: { pier: '码头' } };
  const update_schedule = { frequency: 'daily', hour: 9, minute: 0 };
  await form.store('tides', { args, auto_update: true, update_schedule });
  const { task_id } = await api.result('POST', '/api/v1/compile', { compile_name: 'tides' });
  // Until the faults are removed, the run is still going and the times of the task's runs lie in 1971.
  const run = { task_id, status: 'running', created_at: Math.floor(Date.now() / 1000) };
  await answer('/api/v1/compile/runs?compile_name=tides', { runs: [run] });
  await answer(`/api/v1/tasks/${task_id}`, run);
  // 40,000,000 seconds are about 463 days, which leads from the start of 1970 into April 1971. A
  // year that no real run shows makes it plain when the header has been refreshed.
  const times = { last_run_time: 40_000_000, task_first_create_time: 40_000_000 };
  // The stored task is read first and the fault set afterwards, so the answer is the real task
  // with two times changed.
  await answer(CONFIG, { ...(await form.stored('tides')), ...times });
  // The patch affects just the intervals that start after it, so it is handed to the opening of
  // the task instead of being run later.
  await form.openTask('tides', speedUpPolling);
  await page.type(INSTRUCTION, 'One page a pier');

  await waitFor(`${DRAWER}__header ::-p-text(1971)`);
  await control.reset();
  await page.waitForFunction(
    (drawer) => !document.querySelector(`${drawer}__header`)?.textContent.includes('1971'),
    {},
    DRAWER,
  );
  // Typed without a click, so the full stop reaches the field only if the refresh left the focus
  // and the text alone.
  await page.keyboard.type('.');

  // The sign-in page comes with a status of success, but it is no confirmation, so the form must
  // show an error and keep the text for a second try.
  await control.addFault({ ...SAVE, answer: { body: '<html>Sign in</html>' } });
  await form.click(`${FORM} .ant-btn-primary`);
  await waitFor(`${FORM} [role="alert"]`);
  await form.click(`${FORM} .ant-btn-primary:not(.ant-btn-loading)`);
  await page.waitForSelector(`${INSTRUCTION}:focus`);
  expect(await form.stored('tides')).toMatchObject({ instruction: 'One page a pier.', args });

  await page.reload();
  await openScheduledTasks(page, 'compile');
  // The same menu item first pauses the task, then resumes it. The schedule has to survive the
  // pause, or there would be nothing to resume with.
  for (const auto_update of [false, true]) {
    await form.click('.kx-compile-list ::-p-xpath(.//tr[contains(., "tides")]//button[@aria-haspopup])');
    await form.click('[role="menuitem"]');
    await form.click('.kx-task-confirm .ant-btn-primary');
    await waitForNo('.kx-task-confirm');
    expect(await form.stored('tides')).toMatchObject({ auto_update, update_schedule, args });
  }
});

test('a schedule is checked, picked by keyboard, and stays in its dialog while the server refuses it', async () => {
  const { page, control } = workspace;
  await form.store('weekly', {});
  await form.openTask('weekly');
  await form.edit('schedule');
  await form.click(`${SCHEDULE_DIALOG} label:has([value="weekly"])`);
  await form.click(`${SCHEDULE_DIALOG} [role="combobox"]`);
  await form.click('[role="option"]::-p-text(周五)');
  // One minute past the last valid time, 23:59.
  await page.locator(TIME).fill('24:00');
  await form.click(`${SCHEDULE_DIALOG} .ant-btn-primary`);
  await waitFor(`${SCHEDULE_DIALOG} ::-p-text(请输入有效时间)`);
  await waitFor(`${TIME}:focus`);

  await page.locator(TIME).fill('08:30');
  await page.keyboard.press('ArrowDown');
  await waitFor('.kx-time-picker__cell:focus');
  // The focus is on the hour 08. One step down leads to 09, Enter takes it, and Escape closes the
  // time picker but not the dialog around it: 08:30 has become 09:30.
  for (const key of ['ArrowDown', 'Enter', 'Escape'] as const) await page.keyboard.press(key);
  // The status is 200, so the refusal can be seen only in the body. The second click, below, meets
  // no fault.
  await control.addFault({ ...SAVE, refuse: { status: 200, code: 'CONFLICT', message: 'Slot taken' } });
  await form.click(`${SCHEDULE_DIALOG} .ant-btn-primary`);
  await waitFor(`${SCHEDULE_DIALOG} [role="alert"] ::-p-text(Slot taken)`);

  await form.click(`${SCHEDULE_DIALOG} .ant-btn-primary:not(.ant-btn-loading)`);
  await waitFor(`${form.rowButton('schedule')}:focus ::-p-text(每周五 09:30)`);
  expect(await form.stored('weekly')).toMatchObject({
    auto_update: true,
    update_schedule: { frequency: 'weekly', weekday: 5, hour: 9, minute: 30 },
  });
});

test('a paused task is offered its stored weekday and time', async () => {
  const update_schedule = { frequency: 'weekly', weekday: 5, hour: 9, minute: 30 };
  await form.store('paused', { auto_update: false, update_schedule });
  await form.openTask('paused');
  await waitFor(`${form.rowButton('schedule')} ::-p-text(不更新)`);
  await form.edit('schedule');
  await form.click(`${SCHEDULE_DIALOG} label:has([value="weekly"])`);
  // The row says that the task isn't updated, yet the dialog must offer the stored Friday and not
  // a default day.
  await waitFor(`${SCHEDULE_DIALOG} [role="combobox"] ::-p-text(周五)`);
  await form.click(`${SCHEDULE_DIALOG} .ant-btn-primary`);
  await waitFor(`${form.rowButton('schedule')}:focus ::-p-text(每周五 09:30)`);
  expect(await form.stored('paused')).toMatchObject({ auto_update: true, update_schedule });
});

test("a changed time leaves a colleague's instruction, and two instructions are not merged", async () => {
  const { page } = workspace;
  const weekly = { frequency: 'weekly', weekday: 5, hour: 9, minute: 30 };
  const running = { auto_update: true, update_schedule: weekly };
  await form.store('shared', running);
  await form.openTask('shared');
  await form.edit('schedule');
  // The dialog is already open, so the page still holds the task without this instruction and
  // these sources.
  await form.store('shared', { ...running, instruction: 'Theirs', from: [PIERS] });
  // Three clicks select the old time, so that typing replaces it.
  await page.locator(TIME).click({ count: 3 });
  await page.keyboard.type('08:15');
  await form.click(`${SCHEDULE_DIALOG} .ant-btn-primary`);
  await waitFor(`${form.rowButton('schedule')} ::-p-text(每周五 08:15)`);
  // The hour and minute come from the dialog, the rest from the colleague. Sending the page's old
  // copy of the task would have wiped out the instruction and the sources.
  const stored = {
    instruction: 'Theirs',
    from: [PIERS],
    update_schedule: { ...weekly, hour: 8, minute: 15 },
  };
  expect(await form.stored('shared')).toMatchObject(stored);

  // The field already shows "Theirs", taken over with the last save, and the words are added to
  // it.
  await page.type(INSTRUCTION, ' and mine');
  // Now both sides have changed the same field, so the save must stop with a message and leave the
  // stored text and the typed text as they are.
  await form.store('shared', { ...stored, auto_update: true, instruction: 'Theirs again' });
  await form.click(`${FORM} .ant-btn-primary`);
  await waitFor(`${FORM} [role="alert"]::-p-text(已变化)`);
  expect(await page.$eval(INSTRUCTION, (field) => (field as HTMLTextAreaElement).value)).toBe(
    'Theirs and mine',
  );
  expect(await form.stored('shared')).toMatchObject({ instruction: 'Theirs again' });
  // A reload would ask about the text.
  await form.click(`${FORM}__instruction ::-p-text(取消)`);
});

test('a source on the third page is saved, revealed again, and listed as removed once it is deleted', async () => {
  const { page, api, control } = workspace;
  const source = `${PIERS}/pier-230`;
  await form.store('far', {});
  await form.openTask('far');
  await form.edit('sources');
  // The saved list below holds pier-230 alone, so this tick has to clear the handbook, not choose
  // it.
  await form.tick('halvet://resources/handbook');
  await form.scrollTo(pickerRow(PIERS));
  await form.expand(PIERS);
  // The button for more folders comes after the last row loaded so far, so the list is scrolled to
  // that row first.
  for (const lastOfPage of ['pier-149', 'pier-199']) {
    await form.scrollTo(pickerRow(`${PIERS}/${lastOfPage}`));
    await form.scrollTo(LOAD_MORE);
    await form.click(LOAD_MORE);
  }
  await form.scrollTo(pickerRow(source));
  await form.tick(source);
  // Three pages make 150 folders, but just the rows near the visible part are in the document.
  expect((await page.$$(`${PICKER} [role="treeitem"]`)).length).toBeLessThan(50);

  // A refused save leaves the focus on the button that tries again.
  await control.addFault({ ...SAVE, refuse: { status: 200, code: 'CONFLICT', message: 'Busy' } });
  await form.confirmPicker();
  await form.click('.kx-compile-confirm .ant-btn-primary');
  await waitFor(`${PICKER} [role="alert"]::-p-text(Busy)`);
  await waitFor(`${PICKER}__buttons .ant-btn-primary:focus`);
  await form.saveSources();
  expect((await form.stored('far')).from).toEqual([source]);

  await form.openTask('far');
  await form.edit('sources');
  // No button for more is clicked this time: the picker itself has to load the pages up to the
  // chosen folder.
  const row = await waitFor(`${pickerRow(source)}[aria-checked="true"]`);
  await expect.poll(() => row?.isIntersectingViewport({ threshold: 0.9 }), { timeout: 20_000 }).toBe(true);

  // The keyboard starts at the chosen row, and reaches the next page through the last one.
  await waitFor(`${PICKER} input:focus`);
  await page.keyboard.press('Tab');
  // Nineteen steps lead from pier-230 to pier-249, the last of its page. The twentieth goes one
  // further, and Enter there loads the folders from pier-250 on.
  for (let step = 0; step < 20; step++) await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await waitFor(pickerRow(`${PIERS}/pier-250`));
  await page.keyboard.press('ArrowDown');
  const next = await waitFor(`${pickerRow(`${PIERS}/pier-250`)}.ant-tree-treenode-active`);
  await expect.poll(() => next?.isIntersectingViewport(), { timeout: 20_000 }).toBe(true);

  await page.keyboard.press('Escape');
  await waitFor(`${form.rowButton('sources')}:focus`);
  // Deleted while the picker is closed, so the task still names a folder that is gone.
  await api.result('DELETE', `/api/v1/fs?uri=${source}&recursive=true&wait=true`);
  await form.edit('sources');
  await waitFor(`${PICKER} [role="alert"] ::-p-text(pier-230)`);
  await form.confirmPicker();
  // The deleted folder no longer counts as chosen, which leaves no source to save.
  await waitFor(`${PICKER} ::-p-text(请至少选择一个编译来源)`);
});

test('a source under the home alias is found, not removed', async () => {
  const config = await form.store('notes', {});
  // The answer names the home directory by its alias, while the tree lists full paths. Unless the
  // two are matched, the source would look deleted.
  await answer(CONFIG, { ...config, from: ['halvet://~/resources/notes'] });
  await form.openTask('notes');
  await form.edit('sources');
  await waitFor(`${pickerRow(`${HOME}/resources/notes`)}[aria-checked="true"]`);
  // Checked after the row has appeared, since this look doesn't wait.
  expect(await workspace.page.$(`${PICKER} [role="alert"]`)).toBeNull();
  await form.confirmPicker();
  await waitForNo(PICKER);
  expect(await workspace.control.requests(SAVE.path)).toHaveLength(1);
});

test("a team task offers only what the member's policy allows, and nothing while that is invalid", async () => {
  const { page, api } = workspace;
  const writePolicy = (version: string) =>
    api.result('POST', '/api/v1/content/write', {
      uri: `${HOME}/GLOBAL_POLICY.md`,
      content: `---
type: global-access-policy
schema_version: ${version}
default: deny
rules: [{ effect: allow, path: memories/patterns, recursive: false }]
---`,
    });
  // Reads the paths under the user directory that the picker shows. An argument narrows them to
  // rows with a given attribute, and an empty one takes them all.
  const ownPaths = (rows: string) =>
    page.$$eval(`${PICKER} ${rows} [data-compile-picker-path^="halvet://user"]`, (titles) =>
      titles.map((title) => title.getAttribute('data-compile-picker-path')),
    );

  // Version 1.0 makes the policy invalid, while 1, further down, is accepted. Everything but
  // `memories/patterns` is denied.
  await writePolicy('1.0');
  await form.openTask('team_compile');
  await form.edit('sources');
  await waitFor(`${PICKER} ::-p-text(读取用户目录策略失败)`);
  await waitFor(pickerRow('halvet://resources'));
  // Shared resources can still be seen, but nothing can be saved until the policy can be read.
  await waitFor(`${PICKER}__buttons .ant-btn-primary:disabled`);
  expect(await ownPaths('')).toEqual([]);

  await writePolicy('1');
  await form.click(`${PICKER} [role="alert"] button`);
  await form.click(`${PICKER} [role="alert"] li button::-p-text(移除)`);
  // From the outside in, as a row exists only once the folder around it is open.
  for (const path of ['halvet://user', HOME, `${HOME}/memories`]) await form.expand(path);
  await form.tick(`${HOME}/memories/patterns`);
  expect(await ownPaths('')).toHaveLength(4);
  // The three folders above are shown just to lead there. They have no checkbox state, so they
  // can't be chosen.
  expect(await ownPaths('[aria-checked]')).toEqual([`${HOME}/memories/patterns`]);
  await form.saveSources();
  expect((await form.stored('team_compile')).from).toEqual([`${HOME}/memories/patterns`]);
});

test('an instruction keeps its drawer open, also while the user signs in again', async () => {
  const { page, call, control, server } = workspace;
  const { email, password } = server;
  // Signs in with a password, so that there is a session to expire and a way to renew it.
  await call('workbench.login-email', { email, password });
  await form.store('expiring', {});
  await form.openTask('expiring');
  await page.locator(INSTRUCTION).click();
  await page.keyboard.type('One page a pier.');
  await form.click('.kx-compile-drawer .ant-drawer-close');
  await page.waitForSelector('.ant-message ::-p-text(请先保存或取消)');

  // The page doesn't know yet that its session has ended. The save that follows finds out and
  // brings up the offer to sign in again.
  await control.post('/account', { expireSessions: true });
  await form.click(`${FORM}__instruction ::-p-text(保存)`);
  await form.click('.kx-workspace__disconnected button::-p-text(重新登录)');
  await page.locator('input[type="password"]').fill(password);
  await page.keyboard.press('Enter');
  await page.waitForSelector('[data-section="settings-email-login"]', { hidden: true });
  await form.click('[data-nav="workspace"]');
  // Nothing is typed again: the instruction has to have outlasted the visit to the sign-in form.
  await form.click(`${FORM}__instruction ::-p-text(保存)`);
  await expect.poll(() => form.stored('expiring')).toMatchObject({ instruction: 'One page a pier.' });
});
