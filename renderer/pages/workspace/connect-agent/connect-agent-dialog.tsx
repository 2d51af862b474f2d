/*
 * Puts the connect dialog together: a drawer with a toolbar and two tabs, one for the detected
 * agents and one with guides for building an agent. It owns the selected tab and agent, loads the
 * connection's context and runs plug-in actions through two hooks, and passes the results down. On
 * each render it sorts the agents, settles which one is selected and stores that id, so sidebar,
 * detail and card agree. Props lead in and callbacks lead out; installing, syncing and switching
 * machines are left to the caller.
 */
import './connect-agent-dialog.css';
import { pickDefaultAgent, sortAgentsForConnect } from '@renderer/agent-model/agent-lists';
import { MachineSwitcher } from '@renderer/components/machines/machine-switcher';
import { textIn } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/pages/page-props';
import { keepFocusInDialog } from '@renderer/shell/focus-keeper';
import type { WorkspaceSnapshot } from '@shared/connections';
import { LOCAL_MACHINE_ID } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import type { AgentConnectTabId } from '@workspace-ui/components/agent-connect/catalog/agent-connect-catalog';
import { TabStrip } from '@workspace-ui/components/tab-strip/tab-strip';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { Button, Drawer } from 'antd';
import { useId, useState } from 'react';
import { AgentDetail, NoAgentDetail } from './agent-detail';
import { AgentPluginStatusCard } from './agent-plugin-status-card';
import { AgentSidebar } from './agent-sidebar';
import { CustomAgentGuides } from './custom-agent-guides';
import { useConnectContext } from './use-connect-context';
import { usePluginAction } from './use-plugin-action';

export interface ConnectAgentDialogProps
  extends Pick<
    WorkspacePageProps,
    'agents' | 'machinesState' | 'onInstallAgent' | 'onOpenRemoteSettings' | 'onSwitchMachine' | 'onSyncAgent'
  > {
  /**
   * Also passed to the hooks, which run while the drawer is closed too.
   */
  visible: boolean;
  connectionMode: WorkspaceSnapshot['mode'];
  /** Changes whenever the API key may have become another account's. */
  connectionKey: string;
  language: InterfaceLanguage;
  onClose(): void;
}

/** Connects the agents found on the scanned machine, and shows the guides for any other agent. */
export function ConnectAgentDialog(props: ConnectAgentDialogProps) {
  const { visible, connectionKey, language, machinesState, onClose } = props;
  const text = textIn(language);
  const id = useId();
  const [tab, setTab] = useState<AgentConnectTabId>('mainstream');
  // An empty string stands for no selection.
  const [selectedId, setSelectedId] = useState('');
  // Takes connectionKey so that a key loaded for one connection isn't used for the next, not even
  // when its answer arrives late.
  const connect = useConnectContext(visible, connectionKey);
  // The second argument is the scope of a result: machine id and connection key, such as "remote
  // first". When either part changes, the former result is no longer shown.
  const action = usePluginAction(
    { install: props.onInstallAgent, sync: props.onSyncAgent },
    `${machinesState.activeMachineId} ${connectionKey}`,
  );
  useEscapeLayer(visible);

  const title = text('连接 Agent', 'Connect Agent');
  // Both tabs point to this one id, since a single panel element stays in place and just its
  // content and its label change. The useId prefix keeps ids apart if the page holds another tab
  // strip.
  const panelId = `${id}-panel`;
  const isRemote = machinesState.activeMachineId !== LOCAL_MACHINE_ID;
  // Sorted before the default is picked, so sidebar and pick work on the same order.
  const agents = sortAgentsForConnect(props.agents);
  // May be undefined although the list isn't empty, and NoAgentDetail is then shown. The id is
  // stored during render, which makes React render again at once; the comparison ends this as soon
  // as the stored id equals the picked one.
  const agent = pickDefaultAgent(agents, selectedId);
  // Remember the default, too: an install reorders the list, and must not change the selection.
  if ((agent?.id ?? '') !== selectedId) setSelectedId(agent?.id ?? '');

  // Clears the last result along with the change, so that coming back to an agent later doesn't
  // bring up an old message.
  const selectAgent = (agentId: string) => {
    setSelectedId(agentId);
    action.clearResult();
  };
  // Closes the drawer before the settings open, so they don't come up behind it.
  const openRemoteSettings = () => {
    onClose();
    props.onOpenRemoteSettings();
  };

  // The drawer discards its content when hidden, but tab and selection are held above it and
  // survive closing as long as the dialog stays mounted. An empty agent list is taken to mean that
  // detection is still under way and shows a loading note. The key on AgentDetail mounts it afresh
  // for each agent, so state below it doesn't carry over from one to another.
  return (
    <Drawer
      open={visible}
      size="min(960px, 88vw)"
      closable={false}
      destroyOnHidden
      aria-label={title}
      classNames={{ body: 'kx-connect-agent' }}
      onClose={onClose}
    >
      <div ref={keepFocusInDialog} className="kx-connect-agent__toolbar">
        <TabStrip<AgentConnectTabId>
          id={id}
          label={title}
          items={[
            { key: 'mainstream', label: text('接入主流 Agent', 'Connect Popular Agents'), panelId },
            { key: 'custom', label: text('开发自己的 Agent', 'Build Your Own Agent'), panelId },
          ]}
          activeKey={tab}
          className="kx-connect-agent__tabs"
          onChange={setTab}
        />
        <MachineSwitcher
          machinesState={machinesState}
          onSwitchMachine={props.onSwitchMachine}
          onOpenRemoteSettings={openRemoteSettings}
        />
        <Button
          type="text"
          aria-label={text('关闭', 'Close')}
          icon={<RemoveIcon width={16} height={16} />}
          onClick={onClose}
        />
      </div>
      <div id={panelId} className="kx-connect-agent__panel" role="tabpanel" aria-labelledby={`${id}-${tab}`}>
        {tab === 'custom' && <CustomAgentGuides connect={connect} language={language} />}
        {tab === 'mainstream' && agents.length === 0 && (
          <LoadingNote text={text('正在检测 Agent 环境…', 'Detecting agent environment…')} />
        )}
        {tab === 'mainstream' && agents.length > 0 && (
          <div className="kx-connect-agent__split">
            <AgentSidebar
              agents={agents}
              selectedId={selectedId}
              isRemote={isRemote}
              language={language}
              onSelect={selectAgent}
            />
            {agent ? (
              <AgentDetail key={agent.id} agent={agent} language={language}>
                <AgentPluginStatusCard
                  agent={agent}
                  action={action}
                  apiKey={connect.context?.apiKey}
                  connectionMode={props.connectionMode}
                  isRemote={isRemote}
                  language={language}
                />
              </AgentDetail>
            ) : (
              <NoAgentDetail isRemote={isRemote} language={language} />
            )}
          </div>
        )}
      </div>
    </Drawer>
  );
}
