/*
 * Checks a machine's address line, then drives the switcher as a user would: open the list, choose
 * an entry, and see whether the list closes and which notice appears. The switch itself is a stub
 * passed to `open`, so each test decides whether it succeeds, fails, rejects or stays pending.
 */
import { NoticesProvider } from '@renderer/components/actions/notices';
import type { MachinesState, RemoteMachine } from '@shared/machines';
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { machineAddressLine } from './machine-entry';
import { MachineSwitcher, type MachineSwitcherProps } from './machine-switcher';

afterEach(cleanup);

/**
 * The defaults give an address line of just `build.lan`, because port 22, an empty platform and a
 * missing user are all left out.
 */
const machine = (own: Partial<RemoteMachine>) =>
  ({ id: 'm1', name: 'build', host: 'build.lan', port: 22, remotePlatform: '', ...own }) as RemoteMachine;

test.each<[string, Partial<RemoteMachine>, string]>([
  ['the usual port and no user', {}, 'build.lan'],
  ['its own port and user', { port: 2222, username: 'ci' }, 'ci@build.lan:2222'],
  ['a known platform', { remotePlatform: 'Linux' }, 'build.lan · Linux'],
])('a machine with %s', (_, own, line) => expect(machineAddressLine(machine(own))).toBe(line));

function open(onSwitchMachine: MachineSwitcherProps['onSwitchMachine'], activeMachineId = 'local') {
  const machinesState: MachinesState = { activeMachineId, machines: [machine({})], sshConfigHosts: [] };
  render(
    <NoticesProvider>
      <MachineSwitcher
        machinesState={machinesState}
        onSwitchMachine={onSwitchMachine}
        onOpenRemoteSettings={vi.fn()}
      />
    </NoticesProvider>,
  );
  // The trigger is the only button until the list opens. The returned promise must be awaited
  // before looking for entries.
  return userEvent.click(screen.getByRole('button'));
}

const isOpen = () => screen.queryByRole('dialog') !== null;

test.each([
  ['says why', () => Promise.resolve({ ok: false, message: '无法切换到 build：密钥被拒绝' }), /密钥被拒绝/],
  ['says nothing', () => Promise.resolve({ ok: false }), /切换机器失败/],
  ['breaks off', () => Promise.reject(new Error('no answer')), /no answer/],
])('a refused switch that %s leaves the list open and usable', async (_, answer, text) => {
  // The three answers cover a failure with its own message, one without, which gets the fallback
  // text, and a rejected promise, whose error message is shown.
  await open(answer);
  await userEvent.click(screen.getByText('build'));
  await screen.findByText(text);
  expect(isOpen()).toBe(true);
  expect(screen.getByText('build').closest('button')!.disabled).toBe(false);
});

test('while one machine is switched to, no other can be chosen; then the list closes', async () => {
  // The stub replaces this with the promise's resolver, so the switch stays pending until the test
  // calls `finish`.
  let finish = (_: { ok: boolean }) => {};
  const onSwitchMachine = vi.fn(() => new Promise<{ ok: boolean }>((resolve) => (finish = resolve)));
  // The unknown id makes the local entry the active one, so choosing `build` counts as a real
  // switch.
  await open(onSwitchMachine, 'a machine that was removed');
  await userEvent.click(screen.getByText('build'));
  await userEvent.click(screen.getByText('本地'));
  expect(onSwitchMachine.mock.calls).toEqual([['m1']]);
  finish({ ok: true });
  await screen.findByText('已切换目标机器，正在重新扫描…');
  expect(isOpen()).toBe(false);
});

test('the machine in use is only confirmed', async () => {
  const onSwitchMachine = vi.fn();
  // `m1` is already active, so clicking it just closes the list.
  await open(onSwitchMachine, 'm1');
  await userEvent.click(screen.getByText('build'));
  expect(onSwitchMachine).not.toHaveBeenCalled();
  expect(isOpen()).toBe(false);
});
