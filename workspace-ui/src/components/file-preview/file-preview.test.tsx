/*
 * Drives the whole preview panel through the DOM and its imperative handle: leaving and saving
 * drafts, reloads, host actions, unsupported files, view modes, and the monitoring and analytics
 * events. The show helper renders a set of tabs and gives back the handle with a way to replace
 * the tabs; edit builds on it and returns once the draft is on screen. Controls are looked up by
 * their Chinese texts, so the tests need Chinese as the language when no options are given. Saves
 * and loads that must stay pending are promises whose resolve or reject function the test keeps
 * and calls later.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import type { AnalyticsEvent } from '@workspace-ui/analytics/analytics-emitter';
import type { TelemetryEvent } from '@workspace-ui/monitoring/telemetry';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { createRef } from 'react';
import { expect, test, vi } from 'vitest';
import type { CodeEditorProps } from './editor/code-editor-props';
import { FilePreview } from './file-preview';
import type { FileEditingCapability } from './model/file-editing-capability';
import type { FilePreviewHandle, FilePreviewTab, PreviewTab } from './model/preview-tab';

// Vitest hoists this call above the imports, so the panel gets a plain textarea whose value can be
// read and changed like any form field.
vi.mock('./editor/file-preview-code-editor', () => ({
  FilePreviewCodeEditor: ({ draft, onChange }: CodeEditorProps) => (
    <textarea aria-label="draft" value={draft} onChange={({ target }) => onChange(target.value)} />
  ),
}));

/**
 * The \r\n in the content matters: the tests check that line ends alone don't count as a change
 * and that an untouched draft is saved with them. A source in the details replaces this one as a
 * whole.
 */
const file = (fileName: string, details: Partial<FilePreviewTab> = {}): FilePreviewTab => ({
  kind: 'file',
  key: fileName,
  source: { path: `halvet://resources/${fileName}`, fileName, content: 'one\r\ntwo' },
  ...details,
});
/**
 * While a file is edited this tab is gone from the tab list, so a test can click it only before or
 * after editing.
 */
const DASHBOARD: PreviewTab = { kind: 'content', key: 'board', content: 'figures', hideWhileEditing: true };

/**
 * The async act also waits for promise work that the click sets off, so the next line sees the
 * updated panel.
 */
const click = (name: string, role = 'button') => act(async () => screen.getByRole(role, { name }).click());
const type = (value: string) => fireEvent.change(screen.getByLabelText('draft'), { target: { value } });

/**
 * The handle is read once, after the first render, and used through all later states. It must
 * therefore answer for the present state even if a host holds on to the object.
 */
function show(tabs: PreviewTab[], options?: Parameters<typeof renderInProvider>[1]) {
  const ref = createRef<FilePreviewHandle>();
  const { rerender } = renderInProvider(<FilePreview ref={ref} tabs={tabs} />, options);
  return {
    handle: ref.current!,
    update: (next: PreviewTab[]) => rerender(<FilePreview ref={ref} tabs={next} />),
  };
}

/**
 * Opens a.txt for editing with mocks that a test can override one by one. The default save
 * resolves to undefined, which counts as a success without a warning. The editor opens
 * asynchronously, hence the wait for the draft.
 */
async function edit(capability: Partial<FileEditingCapability> = {}) {
  const editing = { save: vi.fn(async () => undefined), onSave: vi.fn(), onCancel: vi.fn(), ...capability };
  const panel = show([file('a.txt', { editing }), file('b.txt'), DASHBOARD]);
  await click('编辑');
  await screen.findByLabelText('draft');
  return { ...panel, editing };
}

test('leaving an unsaved draft asks first, and other line ends alone are no change', async () => {
  const { handle, editing } = await edit();
  expect(screen.queryByRole('tab', { name: 'board' })).toBeNull();
  // Equals the source except that \r\n has become \n, so leaving needs no question.
  type('one\ntwo');
  expect(handle.confirmLeave()).toBe(true);

  type('changed');
  await click('b.txt', 'tab');
  // A changed draft is answered with a plain false at once, not with a promise as during a running
  // save.
  expect(handle.confirmLeave()).toBe(false);
  await click('继续编辑');
  expect(screen.getByLabelText('draft')).toHaveProperty('value', 'changed');
  // Passing true gets leave in spite of the changed draft. The draft itself survives, since the
  // next click on the other tab still brings up the question.
  expect(handle.confirmLeave(true)).toBe(true);

  await click('b.txt', 'tab');
  await click('放弃并离开');
  expect(handle.getActiveTab()).toBe('b.txt');
  expect(vi.mocked(editing.onCancel).mock.calls).toEqual([['changed']]);
});

test('a reload keeps the editor open, and the save goes through the capability that loaded the draft', async () => {
  const { update, editing } = await edit();
  type('mine');
  // The reloaded tab has empty content and no editing capability. The save below can reach the
  // mock only if the panel kept the capability with which editing began.
  update([
    file('a.txt', {
      loading: true,
      source: { path: 'halvet://resources/a.txt', fileName: 'a.txt', content: '' },
    }),
  ]);
  await click('保存');
  expect(vi.mocked(editing.save).mock.calls).toEqual([['mine', expect.anything()]]);
  expect(editing.onSave).toHaveBeenCalledWith('mine');
  expect(editing.onCancel).not.toHaveBeenCalled();
});

test('a failed save keeps the user who wants to leave, with the draft and the reason', async () => {
  // The promise executor runs as soon as save is called, so this placeholder is replaced by the
  // real reject function during the click on the save button.
  let refuse = (_: Error) => {};
  const { handle, editing } = await edit({ save: () => new Promise((_, reject) => (refuse = reject)) });
  type('mine');
  await click('保存');
  // During a save the answer is a promise that settles with the save's outcome, whereas
  // setActiveTab refuses at once.
  const leaving = handle.confirmLeave();
  expect(handle.setActiveTab('b.txt')).toBe(false);

  await act(async () => refuse(new Error('changed meanwhile')));
  expect(await leaving).toBe(false);
  await screen.findByText('保存失败：changed meanwhile');
  expect(screen.getByLabelText('draft')).toHaveProperty('value', 'mine');
  expect(editing.onSave).not.toHaveBeenCalled();
});

test('a save that succeeds lets the user leave without a question', async () => {
  let succeed = () => {};
  const { handle } = await edit({
    save: () => new Promise((resolve) => (succeed = () => resolve(undefined))),
  });
  type('mine');
  await click('保存');
  // The switch is requested while the save is pending: a.txt stays active until the save resolves,
  // and then b.txt opens by itself.
  await click('b.txt', 'tab');
  expect(handle.getActiveTab()).toBe('a.txt');
  await act(async () => succeed());
  expect(handle.getActiveTab()).toBe('b.txt');
});

test('a version note is asked for before the save, and a missing version is told', async () => {
  const save = vi.fn(async () => ({ warning: 'version-not-created' as const }));
  await edit({ save, promptForVersionNote: true });
  // The first click only opens the note dialog, and closing that dialog drops the save. Nothing
  // has been typed into the draft, yet a save is still allowed.
  await click('保存');
  await click('关闭');
  expect(save).not.toHaveBeenCalled();

  await click('保存');
  // The note is trimmed, from " fares " to "fares", before it is handed to save.
  fireEvent.change(screen.getByLabelText('描述'), { target: { value: ' fares ' } });
  await click('确定');
  expect(save).toHaveBeenCalledWith('one\r\ntwo', expect.objectContaining({ note: 'fares' }));
  await screen.findByText('正文已保存，未创建新版本。');
});

test('a draft that arrives after the tab was left opens no editor', async () => {
  let deliver = (_: string) => {};
  const editing = { save: vi.fn(), loadContent: () => new Promise<string>((resolve) => (deliver = resolve)) };
  // The edit helper can't be used here, as it would wait for a draft that is still pending.
  show([file('a.txt', { editing }), file('b.txt')]);
  await click('编辑');
  await click('b.txt', 'tab');
  // Going back matters: a.txt is the active tab again when the text arrives, so a check of the
  // active tab alone would wrongly open the editor.
  await click('a.txt', 'tab');
  await act(async () => deliver('late'));
  expect(screen.queryByRole('button', { name: '保存' })).toBeNull();
});

test('a file runs one action at a time, and a failure is reported under its name', async () => {
  let refuse = (_: Error) => {};
  const slow = {
    key: 'slow',
    label: '导出',
    pinned: true,
    onClick: () => new Promise((_, reject) => (refuse = reject)),
  };
  const other = { key: 'other', label: '删除', onClick: vi.fn() };
  show([file('a.txt', { actions: [slow, other] })]);
  await click('导出');
  // The first action is still pending, so this click must have no effect.
  await click('删除');
  expect(other.onClick).not.toHaveBeenCalled();
  await act(async () => refuse(new Error('full')));
  await screen.findByText('导出 · 操作失败');
});

test('a source without content ends the wait with the unsupported view', async () => {
  // The second source has neither content nor a URL, so there is nothing to wait for.
  show([file('a.txt'), file('none', { source: { path: '', fileName: 'none' } })]);
  await click('none', 'tab');
  await waitFor(() => expect(screen.getByRole('status').textContent).toBe('不支持预览此格式'));
});

test.each([
  ['runs the download action', true],
  ['has no button without one', false],
])('the download view of a file that came as text %s', async (_, hasAction) => {
  const onClick = vi.fn();
  // The content is a string, but it holds NUL and replacement characters, so it can't be shown as
  // text.
  const source = { path: '', fileName: 'photo.heic', content: '\0\0\0\x18ftypheic\0\0\0\0\uFFFD' };
  const actions = hasAction ? [{ key: 'save', label: '存', kind: 'download' as const, onClick }] : [];
  show([file('photo.heic', { source, actions })]);
  await waitFor(() =>
    expect(document.querySelector('[data-file-viewer-state="unsupported"]')).not.toBeNull(),
  );
  // The query returns null instead of throwing when there is no button, which lets one test body
  // serve both rows.
  const button = screen.queryByRole('button', { name: /下载/ });
  await act(async () => button?.click());
  // With the action the pair is [true, 1], without it [false, 0].
  expect([button !== null, onClick.mock.calls.length]).toEqual([hasAction, Number(hasAction)]);
});

test('equal tabs with new records and callbacks do not restart the viewer', async () => {
  // Each call builds new arrays and functions with equal data, as a host does that creates its
  // tabs while rendering.
  const tabs = () => [
    file('a.txt', { resources: [], resolveImage: async (src) => src, operations: { openUri() {} } }),
  ];
  const { update } = show(tabs());
  const line = await screen.findByText('two');
  await act(async () => update(tabs()));
  // The same DOM node is still in the document, so the viewer was updated and not mounted anew.
  expect(line.isConnected).toBe(true);
});

test('source mode lasts across levels, and ends with the tab', async () => {
  const level = (key: string) => ({
    key,
    label: key,
    source: { path: '', fileName: 'a.json', content: `"${key}"` },
  });
  show([file('a.json', { levels: [level('l0'), level('l1')] }), DASHBOARD]);
  // Waits for the switch to appear, which is why it is also awaited once before the first click.
  const isSource = async () =>
    (await screen.findByRole('button', { name: '源码' })).getAttribute('aria-pressed');
  await isSource();
  await click('源码');
  await click('l1', 'tab');
  expect(await isSource()).toBe('true');
  await click('board', 'tab');
  await click('a.json', 'tab');
  expect(await isSource()).toBe('false');
});

test('an image that fails and is retried is monitored as a failure, then as a retry', async () => {
  const events: TelemetryEvent[] = [];
  const source = { path: '', fileName: 'a.png', url: '/a.png' };
  show([file('a.png', { source })], { monitoring: { onEvent: (event) => events.push(event) } });
  fireEvent.error(screen.getByAltText('a.png'));
  await click('重试');
  fireEvent.load(screen.getByAltText('a.png'));
  // Each outcome is reported first for the image and then for the content as a whole; only the
  // pair after the retry carries the retry trigger.
  expect(events.map(({ name, trace }) => [name, trace.trigger === 'retry'])).toEqual([
    ['file_preview_image_load_fail', false],
    ['file_preview_content_prepare_fail', false],
    ['file_preview_image_load_ready', true],
    ['file_preview_content_prepare_ready', true],
  ]);
});

test('editing, saving and switching tabs are reported without the path or the text', async () => {
  const events: AnalyticsEvent[] = [];
  // Only the first save is rejected; later calls return undefined and so succeed.
  const save = vi.fn().mockRejectedValueOnce(new Error('refused'));
  show([file('a.txt', { editing: { save } }), DASHBOARD], {
    analytics: { onEvent: (event) => events.push(event) },
  });
  await click('编辑');
  await screen.findByLabelText('draft');
  await click('保存');
  await click('保存');
  // This tab is hidden during editing, so the click also proves that the successful save has
  // closed the editor.
  await click('board', 'tab');
  const steps = events.map(({ name }) => name.replace('quorindale_file_preview_', ''));
  // Exposure events are left out, which limits the expected list to the user's steps and their
  // results.
  expect(steps.filter((step) => !step.endsWith('_show'))).toEqual([
    'edit_start',
    'save_submit',
    'save_fail',
    'save_submit',
    'save_success',
    'tab_change',
  ]);
  expect(JSON.stringify(events)).not.toMatch(/a\.txt|two/);
});

test('a file that is code by its whole name gets the colours of its language', async () => {
  // The name has no extension, so the language must come from the name itself.
  show([file('Dockerfile')]);
  await waitFor(() => expect(document.querySelector('[data-language="docker"]')).not.toBeNull());
});
