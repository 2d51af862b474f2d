/*
 * Drives the configure dialog against a scripted server. `openConfiguration` renders it and
 * returns a function that reads the body of the first update request, where undefined means that
 * nothing was sent. Elements are found by their default Chinese labels, so a change to those texts
 * breaks the tests.
 */
import { fireEvent, screen } from '@testing-library/react';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { FileBrowserWorkflowDialog } from '../actions/file-browser-workflow-dialog';
import { mergeBrowserLabels } from '../texts/browser-labels';
import type { CompileHostHooks } from './compile-host-hooks';

const WIKI = 'halvet://resources/wiki';

/** `changes` holds the fields that another client has changed by now. */
function openConfiguration(compileHooks?: CompileHostHooks, changes: object = {}) {
  // The trailing slash of `second` must not matter, while `nested` targets a directory further
  // down and must get no tab.
  const configs = [
    { compile_name: 'first', to: WIKI },
    { compile_name: 'second', to: `${WIKI}/` },
    { compile_name: 'nested', to: `${WIKI}/faq` },
  ];
  // The instruction repeats the requested name, so a row reveals which configuration was read.
  // `changes` is spread last and anew for each answer, so a test can alter the object after the
  // dialog has opened.
  const { fetch, requests } = scriptedClient(({ path, query }) =>
    path === '/compile/configs'
      ? { configs }
      : {
          compile_name: query.compile_name,
          to: WIKI,
          from: ['halvet://resources/a'],
          skill: 'halvet://s',
          instruction: query.compile_name,
          auto_update: true,
          update_schedule: { frequency: 'weekly', weekday: 3, hour: 7, minute: 5 },
          ...changes,
        },
  );
  renderInProvider(
    <FileBrowserWorkflowDialog
      kind="configure"
      uri={WIKI}
      text={mergeBrowserLabels()}
      canWrite
      compileHooks={compileHooks}
      onClose={() => {}}
    />,
    { fetch },
  );
  // A function, because the request is made only after the dialog has been rendered and used.
  return () => requests.find(({ path }) => path === '/compile/config/update')?.body;
}

test('each configuration of the directory has a tab, and a save goes to the one that is shown', async () => {
  const savedBody = openConfiguration();
  const tabs = await screen.findAllByRole('tab');
  expect(tabs.map((tab) => tab.textContent)).toEqual(['first', 'second']);
  fireEvent.click(tabs[1]!);
  await screen.findByRole('button', { name: '更新时间 每周三 07:05' });
  fireEvent.click(screen.getByRole('button', { name: '指令 second' }));
  fireEvent.change(await screen.findByRole('textbox'), { target: { value: '  ' } });
  fireEvent.click(screen.getByRole('button', { name: '保存' }));
  await screen.findByText('配置已保存。');
  // The two blanks are sent as null, under the name of the second tab.
  expect(savedBody()).toMatchObject({ compile_name: 'second', instruction: null });
});

test('an instruction that both changed is kept in its dialog, and not sent', async () => {
  // Empty at first, so the editor opens on `first`.
  const theirs: { instruction?: string } = {};
  const savedBody = openConfiguration(undefined, theirs);
  fireEvent.click(await screen.findByRole('button', { name: '指令 first' }));
  const field = await screen.findByRole<HTMLTextAreaElement>('textbox');
  fireEvent.change(field, { target: { value: 'Mine' } });
  // Set once the draft exists: the server goes from `first` to `Theirs` while the dialog goes from
  // `first` to `Mine`.
  theirs.instruction = 'Theirs';
  fireEvent.click(screen.getByRole('button', { name: '保存' }));
  await screen.findByText('配置或当前作用域已变化，请重新打开后再试');
  expect([field.value, savedBody()]).toEqual(['Mine', undefined]);
  fireEvent.click(screen.getByRole('button', { name: '取消' }));
  // The refused save has still brought the server's text into the rows.
  await screen.findByRole('button', { name: '指令 Theirs' });
});

test("a host can lock the skill and pick the sources, and an empty choice isn't sent", async () => {
  const savedBody = openConfiguration({
    canEditCompileSkill: () => false,
    renderCompileSourcePicker: ({ onConfirm }) => (
      <button type="button" onClick={() => onConfirm([])}>
        Pick nothing
      </button>
    ),
  });
  fireEvent.click(await screen.findByRole('button', { name: /^源目录/ }));
  // The rows are known to be there by now, so the missing button is due to the lock and not to a
  // pending load.
  expect(screen.queryByRole('button', { name: /^编译 Skill/ })).toBeNull();
  fireEvent.click(screen.getByText('Pick nothing'));
  await screen.findByText('请至少填写一个来源目录');
  // Checked after the message has appeared, when the attempt to save is over.
  expect(savedBody()).toBeUndefined();
});

test("while a host's own view is editing, the other tabs and the close button are out of reach", async () => {
  openConfiguration({
    renderCompileConfiguration: ({ onEditingChange }) => (
      <button type="button" onClick={() => onEditingChange(true)}>
        Edit
      </button>
    ),
  });
  fireEvent.click(await screen.findByText('Edit'));
  // The active tab stays enabled, and only the other one is locked.
  expect(screen.getAllByRole<HTMLButtonElement>('tab').map((tab) => tab.disabled)).toEqual([false, true]);
  expect(screen.queryByRole('button', { name: '关闭' })).toBeNull();
});
