/*
 * Renders the configuration section over a fake data source and drives it as a user would, through
 * labels, tree rows and dialogs. `showForm` returns the fake's server state and mocked operations
 * along with a `refresh`, so a test can change the stored configuration behind the form's back.
 * Most outcomes are then read from `server.config` or from the calls to `update`. The helpers wait
 * for rows and enabled buttons because listings, checks and saves are asynchronous.
 */
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import type { CompileConfigRecord } from '@workspace-ui/server/compile-records';
import { afterEach, expect, test, vi } from 'vitest';
import type { CompilationSource } from '../model/compile-data-source';
import { CompileRequestError } from '../model/compile-errors';
import { TEAM_COMPILE_SKILL_URI } from '../model/compile-task-type';
import { CompileConfigurationSection } from './compile-configuration-section';
import { entry, fakeCompilation, SCOPE } from './testing/fake-compilation';

async function showForm(
  fields: Partial<CompileConfigRecord> = {},
  overrides: Partial<CompilationSource> = {},
) {
  const fake = fakeCompilation(fields, overrides);
  const onBusyChange = vi.fn();
  render(
    <CompileConfigurationSection
      scope={SCOPE}
      compileName="handbook"
      isWritable
      onBusyChange={onBusyChange}
    />,
    {
      wrapper: fake.wrapper,
    },
  );
  // The form is there only once the first read has finished.
  await screen.findByText('源目录');
  // Reads everything again, as if the cache had gone stale, and returns after the form has seen
  // the result.
  const refresh = () =>
    act(async () => {
      await fake.queries.invalidateQueries();
      // The cache notifies its observers in a later task.
      await new Promise((resolve) => setTimeout(resolve));
    });
  return { ...fake, onBusyChange, refresh };
}

/**
 * Waits until the button is neither disabled nor loading, because a click on a disabled one would
 * be lost without an error. `scope` narrows the search when a dialog repeats a button text.
 */
async function click(text: string, scope = document.body) {
  const button = within(scope).getByText(text).closest('button')!;
  await waitFor(() => expect(button.matches(':disabled, .ant-btn-loading')).toBe(false));
  fireEvent.click(button);
}
const edit = (label: string) =>
  fireEvent.click(screen.getByText(label).closest('.kx-compile-form__row')!.querySelector('button')!);
const instruction = () => screen.getByLabelText<HTMLTextAreaElement>('补充指令');
const type = (value: string) => fireEvent.change(instruction(), { target: { value } });

/**
 * Finds a tree row by its URI without the scheme, and waits for it, as its level may still be
 * loading.
 */
const row = (path: string) =>
  waitFor(
    () =>
      document.querySelector(`[data-compile-picker-path="halvet://${path}"]`)!.closest('[role="treeitem"]')!,
  );
const choose = async (path: string) => fireEvent.click((await row(path)).querySelector('.ant-tree-title')!);
const expand = async (path: string) =>
  fireEvent.click((await row(path)).querySelector('.ant-tree-switcher')!);
/**
 * The dialog is awaited first, so the click can't hit the picker's button of the same name.
 */
const answerQuestion = async (button: string) => click(button, await screen.findByRole('alertdialog'));
const pickerClosed = () => waitFor(() => expect(document.querySelector('.kx-compile-picker')).toBeNull());

afterEach(cleanup);

test('a typed instruction survives a run, a failed refresh and a failed save', async () => {
  const { server, readConfiguration, update, refresh } = await showForm();
  type('Short');
  // Changes the stored record without touching a field that the user can edit, as a run does.
  server.config = { ...server.config, lastRunAtSeconds: 2000 };
  await refresh();
  readConfiguration.mockRejectedValueOnce(new Error('Offline'));
  await refresh();

  // The empty message makes the form fall back to the "unconfirmed" text expected below.
  update.mockRejectedValueOnce(new Error(''));
  await click('保存');
  await screen.findByText('保存结果未确认，请刷新查看');
  // The failed save must leave the text in place and the field enabled, so that a second attempt
  // can succeed.
  await waitFor(() => expect([instruction().value, instruction().disabled]).toEqual(['Short', false]));
  await click('保存');
  await waitFor(() => expect(server.config.instruction).toBe('Short'));
});

test('the window asks before it closes over a typed instruction', async () => {
  await showForm();
  // `dispatchEvent` returns false when a listener prevents the default, so true here means that
  // the window would ask.
  const asks = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect(asks()).toBe(false);
  type('Short');
  expect(asks()).toBe(true);
  await click('取消');
  expect(asks()).toBe(false);
});

test("a typed instruction outlasts a colleague's, and doesn't replace it", async () => {
  const { server, update, refresh, onBusyChange } = await showForm();
  type('Mine');
  // The monthly schedule arrives with the colleague's text, so the open editor must also outlive a
  // schedule that the form can't show.
  const monthly = { autoUpdate: true, schedule: { frequency: 'monthly' } };
  server.config = { ...server.config, ...monthly, instruction: 'Theirs' };
  await refresh();
  type('Mine too');
  const save = screen.getByText('保存');
  // The second click follows at once, before the first save can finish, and must not start
  // another.
  fireEvent.click(save);
  fireEvent.click(save);
  await screen.findByText('配置或当前作用域已变化，请重新打开后再试');
  // Both sides changed the instruction, so the save is refused before any write, and the user's
  // text stays.
  expect([instruction().value, update.mock.calls]).toEqual(['Mine too', []]);
  // Busy is reported once at the start and once at the end, despite the refresh and the double
  // click.
  expect(onBusyChange.mock.calls).toEqual([[true], [false]]);
});

test('children of a ticked folder are locked, and come back when it is unticked', async () => {
  const { update } = await showForm({ sources: ['halvet://resources/handbook/boats'] });
  edit('源目录');
  const boats = (await row('resources/handbook/boats')).querySelector('[role="checkbox"]')!;
  await choose('resources/handbook');
  // A click on the locked child must change nothing.
  await choose('resources/handbook/boats');
  // Only the parent counts while it is ticked, hence one selected item below.
  expect([boats.getAttribute('aria-checked'), boats.getAttribute('aria-disabled')]).toEqual(['true', 'true']);
  screen.getByText('已选 1 个');

  // Unticking the parent gives the child back its own tick and makes it editable again.
  await choose('resources/handbook');
  expect([boats.getAttribute('aria-checked'), boats.getAttribute('aria-disabled')]).toEqual([
    'true',
    'false',
  ]);
  expect(screen.queryByText('system')).toBeNull();
  await click('确定');
  await pickerClosed();
  // The selection is the one it started with, so confirming closes the picker with neither a
  // question nor a write.
  expect(update).not.toHaveBeenCalled();
});

test('changed sources are saved only after the question, each in its own spelling', async () => {
  // The first source uses the home alias, which the tree shows as `user/u@1/notes`. Saving must
  // still write it back as `~/notes`.
  const sources = ['halvet://~/notes', 'halvet://user/other/notes'];
  const { server, update } = await showForm({ sources });
  edit('源目录');
  await row('user/u@1/notes');
  await row('user/other/notes');
  await choose('agent');
  await click('确定');
  // Declining leaves the picker open with its selection, so the same confirm button can be used
  // again.
  await answerQuestion('取消');
  expect(update).not.toHaveBeenCalled();

  await click('确定');
  await answerQuestion('确定');
  await pickerClosed();
  expect(server.config.sources).toEqual([...sources, 'halvet://agent']);
});

test("another member's team task keeps the sources that cannot be verified", async () => {
  const sources = ['halvet://user/mara/notes', 'halvet://resources/gone'];
  // The owner is someone else and the skill is the team's, so the member's folders can't be
  // checked from here.
  const { server } = await showForm({ sources, ownerUserId: 'mara', skillUri: TEAM_COMPILE_SKILL_URI });
  edit('源目录');
  // The whole `user` branch is locked, yet the stored source beneath it has to survive the save.
  expect((await row('user')).getAttribute('aria-disabled')).toBe('true');
  await row('resources/gone');
  await choose('agent');
  await click('确定');
  await answerQuestion('确定');
  await pickerClosed();
  expect(server.config.sources).toEqual([...sources, 'halvet://agent']);
});

test("in another member's task, the home alias isn't taken for the current user's root", async () => {
  const { server } = await showForm({ sources: ['halvet://~/notes'], ownerUserId: 'mara' });
  edit('源目录');
  // The alias keeps a row of its own, because here it doesn't stand for the home of `u@1`.
  await row('~/notes');
  await expand('user');
  await expand('user/u@1');
  await choose('user/u@1/notes');
  await click('确定');
  await answerQuestion('确定');
  await pickerClosed();
  // Two entries prove that the two `notes` folders were not merged into one.
  expect(server.config.sources).toEqual(['halvet://~/notes', 'halvet://user/u@1/notes']);
});

test('team standards may be documents', async () => {
  const { server } = await showForm({ skillUri: TEAM_COMPILE_SKILL_URI });
  edit('团队标准');
  await expand('resources');
  await expand('resources/handbook');
  await choose('resources/handbook/rules.md');
  expect(screen.queryByText('agent')).toBeNull();
  // Unlike changed sources, changed standards are saved without a question.
  await click('确定');
  await pickerClosed();
  expect(server.config.teamStandards).toEqual(['halvet://resources/handbook/rules.md']);
});

test('a skill is saved only when the server can read it', async () => {
  const skill = 'halvet://agent/skills/report/SKILL.md';
  // The first check fails as not found. The second answer is set only after the message has been
  // shown.
  const fileInfo = vi.fn().mockRejectedValueOnce(new CompileRequestError('Gone', { code: 'NOT_FOUND' }));
  const { server } = await showForm({}, { fileInfo });
  edit('编译 Skill');
  expect((await row('agent/skills/llm-wiki/SKILL.md')).getAttribute('aria-selected')).toBe('true');
  await choose('agent/skills/report');
  await choose('agent/skills/report/SKILL.md');
  await click('确定');
  await screen.findByText('未找到所选 Skill 或其直属 SKILL.md，请重新选择');

  fileInfo.mockResolvedValueOnce({ uri: skill, isDirectory: false, isRead: true });
  // The picker stayed open with its choice, so confirming again is enough to repeat the check.
  await click('确定');
  await pickerClosed();
  expect(server.config.skillUri).toBe(skill);
});

test('an uploaded skill becomes the choice, and a failed upload keeps its file', async () => {
  const skill = entry('halvet://user/u@1/skills/new/SKILL.md');
  // Three answers in turn: a failure, a result whose name isn't `SKILL.md`, and, set later, a
  // valid one.
  const uploadSkill = vi
    .fn()
    .mockRejectedValueOnce(new Error('Full'))
    .mockResolvedValueOnce({ ...skill, name: 'a' });
  const { server } = await showForm({}, { uploadSkill });
  // 1536 bytes are 1.5 × 1024, which gives the "1.50 KB" expected below.
  const file = new File(['x'.repeat(1536)], 'SKILL.md');
  const drop = (...files: File[]) =>
    fireEvent.drop(screen.getByText(/点击或拖拽/), { dataTransfer: { files } });
  edit('编译 Skill');
  await click('添加 Skill');
  // Two files at once are refused, and a single one is accepted afterwards.
  drop(file, file);
  screen.getByText('一次只能选择一个文件');
  drop(file);
  screen.getByText('1.50 KB');

  await click('确定');
  await screen.findByText('上传失败：Full');
  // No file is dropped again, so the retry has to use the one that was kept.
  await click('重试');
  await screen.findByText('上传结果缺少有效的 Skill 路径或 SKILL.md，请重试');
  uploadSkill.mockResolvedValueOnce(skill);
  await click('重试');
  await screen.findByText(skill.path);
  // The same `File` object reaches the last call, together with the user's own skill directory.
  expect(uploadSkill).toHaveBeenLastCalledWith(file, 'halvet://user/u@1/skills', expect.any(AbortSignal));
  await click('确定');
  await pickerClosed();
  expect(server.config.skillUri).toBe(skill.path);
});
