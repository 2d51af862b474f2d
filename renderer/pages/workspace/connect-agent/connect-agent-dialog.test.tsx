/*
 * Tests the whole connect dialog through its DOM, with a fake bridge in place of the desktop side.
 * The open helper installs the bridge, renders the dialog and returns a way to render it again
 * with changed props, which is how the tests imitate a new detection, another machine or another
 * connection. The tests cover the buttons offered per plug-in state, the handling of running and
 * failed actions, the stable selection, and which API key ends up in a copied command.
 */
import { NoticesProvider } from '@renderer/components/actions/notices';
import { DEFAULT_MACHINES_STATE } from '@renderer/platform/ipc/defaults';
import { fakeBridge } from '@renderer/testing/fake-bridge';
import type { AgentInfo, AgentInstallResult } from '@shared/agents';
import type { AgentConnectContext } from '@shared/connections';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { ConnectAgentDialog, type ConnectAgentDialogProps } from './connect-agent-dialog';

/**
 * The key begins and ends with the same four characters as the masked key in agent's install
 * command, so the two belong together.
 */
const CONTEXT = { apiKey: 'abcd-a-long-secret-wxyz', baseUrl: 'https://own.test' };
const CONTEXT_ROUTE = 'workbench.agent-connect-context';

/**
 * Gives just the fields these tests depend on, hence the cast. Fields left out, such as connected
 * and configSynced, are undefined and count as false.
 */
const agent = (own: Partial<AgentInfo> = {}) =>
  ({
    id: 'codex',
    name: 'Codex',
    initials: 'C',
    detected: true,
    installMode: 'installer',
    pluginStatus: 'not-installed',
    runtimeDetail: '',
    installCommand: "sh --api-key 'abcd****wxyz'",
    ...own,
  }) as AgentInfo;

/**
 * Renders the dialog with a chosen answer to the request for the connection's key: a promise,
 * which a test may keep pending, or an Error for a request that fails.
 */
function open(
  props: Partial<ConnectAgentDialogProps>,
  context: Promise<AgentConnectContext | null> | Error = Promise.resolve(CONTEXT),
) {
  const bridge = fakeBridge({ [CONTEXT_ROUTE]: context });
  vi.stubGlobal('desktop', bridge.desktop);
  // Changes are spread last and so win over the first props. Each one starts again from those
  // first props, so a second call to change doesn't keep what an earlier one set.
  const dialog = (changes?: Partial<ConnectAgentDialogProps>) => (
    <NoticesProvider>
      <ConnectAgentDialog
        visible
        agents={[agent()]}
        connectionMode="api-key"
        connectionKey="first"
        language="zh-CN"
        machinesState={DEFAULT_MACHINES_STATE}
        onClose={vi.fn()}
        onInstallAgent={vi.fn()}
        onOpenRemoteSettings={vi.fn()}
        onSwitchMachine={vi.fn()}
        onSyncAgent={vi.fn()}
        {...props}
        {...changes}
      />
    </NoticesProvider>
  );
  const { rerender } = render(dialog());
  return { bridge, change: (changes: Partial<ConnectAgentDialogProps>) => rerender(dialog(changes)) };
}

/**
 * The async act lets promise callbacks that the click sets off run before the test goes on.
 */
const click = (text: string) => act(async () => void fireEvent.click(screen.getByText(text)));
/**
 * Searches the document, as the drawer may render outside the test's container. The labels come in
 * DOM order, install or update before sync.
 */
const actions = () =>
  [...document.querySelectorAll('[data-action^="agent-drawer"]')].map((button) => button.textContent);
const resultText = () => document.querySelector('.kx-result')?.textContent;

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

// The columns are plug-in status, install mode, whether the configuration is synced, and the
// expected buttons. For example, outdated with an installer and an unsynced configuration gives
// update and sync, while outdated in manual mode and already synced gives none.
test.each<[AgentInfo['pluginStatus'], AgentInfo['installMode'], boolean, string[]]>([
  ['not-installed', 'installer', false, ['一键安装']],
  ['not-installed', 'manual', false, ['同步配置']],
  ['outdated', 'cli', true, ['更新插件']],
  ['outdated', 'installer', false, ['更新插件', '同步配置']],
  ['outdated', 'manual', true, []],
  ['outdated', 'manual', false, ['同步配置']],
  ['config-mismatch', 'installer', false, ['同步配置']],
  ['ready', 'installer', true, []],
])(
  'a plug-in that is %s, in mode %s and synced %s, offers %j',
  (pluginStatus, installMode, configSynced, expected) => {
    open({ agents: [agent({ pluginStatus, installMode, configSynced })] });
    expect(actions()).toEqual(expected);
  },
);

test('one action runs at a time, and a rejected one shows its error and frees the buttons', async () => {
  let reject = (_: Error) => {};
  // Stays pending until the test rejects it, which keeps the install running while sync is
  // clicked.
  const install = new Promise<AgentInstallResult>((_, fail) => {
    reject = fail;
  });
  const onSyncAgent = vi.fn().mockResolvedValue({ agentId: 'codex', ok: true, message: 'Synced' });
  const { change } = open({
    agents: [agent({ pluginStatus: 'outdated' })],
    onInstallAgent: () => install,
    onSyncAgent,
  });
  await click('更新插件');
  await click('同步配置');
  // The click on sync came while the install was still pending, so it must not reach the callback.
  expect(onSyncAgent).not.toHaveBeenCalled();

  await act(async () => reject(new Error('No answer')));
  expect(resultText()).toBe('No answer');
  await click('同步配置');
  expect(resultText()).toBe('Synced');
  // The active machine is part of the scope that the dialog passes to usePluginAction, so a result
  // from the former machine has to disappear.
  change({ machinesState: { ...DEFAULT_MACHINES_STATE, activeMachineId: 'remote' } });
  expect(resultText()).toBeUndefined();
});

test('the selection stays when a new detection reorders the agents', () => {
  const other = agent({ id: 'pi', name: 'pi' });
  const { change } = open({ agents: [agent(), other] });
  // Nobody has clicked an agent here. Codex was the default on the first render, and the dialog
  // must hold on to it although the other agent is now connected.
  change({ agents: [agent(), { ...other, connected: true }] });
  // This is the assertion: getByRole throws if the detail section doesn't carry this name.
  screen.getByRole('region', { name: 'Codex 接入' });
});

// In the "before" case the key has loaded and must be dropped when the connection changes. In the
// "after" case the first request is still open at that time, and its late answer must be ignored.
test.each(['before', 'after'])(
  'a key that arrived %s a change of connection is not copied',
  async (moment) => {
    let answer = (_: AgentConnectContext) => {};
    const { bridge, change } = open(
      {},
      new Promise((resolve) => {
        answer = resolve;
      }),
    );
    // Copying sends the command over the bridge, so the last request holds the text meant for the
    // clipboard.
    const copied = async () => {
      await click('复制命令');
      return JSON.stringify(bridge.requests.at(-1)?.input);
    };
    if (moment === 'before') {
      await act(async () => answer(CONTEXT));
      expect(await copied()).toContain(CONTEXT.apiKey);
      // The whole key may reach the clipboard but must not appear on the page, where the command
      // stays masked.
      expect(document.body.innerHTML).not.toContain(CONTEXT.apiKey);
    }
    // Takes the first connection's answer off the route, so that a request for the second one
    // can't be given the old key.
    bridge.answers[CONTEXT_ROUTE] = undefined;
    change({ connectionKey: 'second' });
    // In the "before" case this does nothing, because a promise settles once.
    await act(async () => answer(CONTEXT));
    expect(await copied()).toContain('<YOUR_API_KEY>');
  },
);

// The second message is a pattern because it matches just the beginning of a longer sentence.
test.each([
  ['a failed request', new Error('Locked'), 'Locked'],
  ['no connection', Promise.resolve(null), /请先完成账号登录/],
])('the guides explain %s', async (_, context, message) => {
  open({}, context);
  await click('开发自己的 Agent');
  await screen.findByText(message);
});
