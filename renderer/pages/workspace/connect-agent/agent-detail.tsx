/*
 * Draws the detail side of the agent dialog: a header with avatar, description and tags for the
 * selected agent, or a notice when no agent could be picked. AgentDetail fills in the header and
 * leaves what follows to its children, so the caller decides what goes below it. StatusTag
 * condenses the plug-in state and the connected flag into a single tag. Nothing here holds state;
 * what is shown follows from the props.
 */
import './agent-detail.css';
import { pluginVersionLabel } from '@renderer/agent-model/agent-status';
import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import { textIn } from '@renderer/language/pick-text';
import type { AgentInfo } from '@shared/agents';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tag } from 'antd';
import type { ReactNode } from 'react';

interface AgentDetailProps {
  /** An agent that is on the machine. */
  agent: AgentInfo;
  language: InterfaceLanguage;
  /**
   * Drawn below the header, inside the same labelled section.
   */
  children: ReactNode;
}

export function AgentDetail({ agent, language, children }: AgentDetailProps) {
  // Serves as the heading and as the section's accessible name, so an agent named Codex gives a
  // region called "Connect Codex" in English.
  const title = textIn(language)(`${agent.name} 接入`, `Connect ${agent.name}`);
  // An empty label leaves the version tag out.
  const versionLabel = pluginVersionLabel(agent, language);
  return (
    <section className="kx-connect-agent__detail" aria-label={title}>
      <div className="kx-connect-agent__identity">
        <span className="kx-connect-agent__icon" aria-hidden="true">
          <AgentAvatar
            agentId={agent.id}
            name={agent.name}
            fallback={agent.initials}
            size={48}
            showTooltip={false}
          />
        </span>
        <div>
          <h3>{title}</h3>
          <p lang="zh-CN">{agent.description}</p>
          <div className="kx-connect-agent__tags">
            <StatusTag agent={agent} language={language} />
            {agent.supportsMcp && <Tag>MCP</Tag>}
            {agent.supportsHook && <Tag>Hook</Tag>}
            {versionLabel && <Tag>{versionLabel}</Tag>}
          </div>
        </div>
      </div>
      {children}
    </section>
  );
}

/**
 * Takes the place of AgentDetail when the list has agents but none can be selected. The machine
 * changes just the heading; the advice below it is the same for both.
 */
export function NoAgentDetail({ isRemote, language }: { isRemote: boolean; language: InterfaceLanguage }) {
  const text = textIn(language);
  return (
    <section
      className="kx-connect-agent__detail kx-connect-agent__detail--empty"
      data-section="drawer-no-detected-agents"
    >
      <h3>
        {isRemote
          ? text('远端暂未检测到已安装的 Agent', 'No installed agents detected remotely')
          : text('本机暂未检测到已安装的 Agent', 'No installed agents detected locally')}
      </h3>
      <p>
        {text(
          '未安装的 Agent 无法选中或执行插件安装。请先安装对应工具后再接入，或切换到上方「开发自己的 Agent」查看通用接入方式。',
          'Uninstalled agents cannot be selected or installed. Install a supported agent first, or switch to "Build Your Own Agent" above.',
        )}
      </p>
    </section>
  );
}

/**
 * The order of the tests matters: the plug-in's problem states come before the connected flag, so
 * a connected agent with an outdated plug-in gets the orange tag, not the green one.
 */
function StatusTag({ agent, language }: Omit<AgentDetailProps, 'children'>) {
  const text = textIn(language);
  if (agent.pluginStatus === 'outdated')
    return <Tag color="orange">{text('插件版本落后', 'Plugin outdated')}</Tag>;
  if (agent.pluginStatus === 'config-mismatch')
    return <Tag color="orange">{text('配置不一致', 'Config mismatch')}</Tag>;
  if (agent.pluginStatus === 'unknown') return <Tag>{text('插件状态未知', 'Plugin unknown')}</Tag>;
  if (agent.connected) return <Tag color="green">{text('已接入且一致', 'Connected & synced')}</Tag>;
  // What is left here is an agent that isn't connected and whose status is not-installed or ready.
  return <Tag color="blue">{text('未安装插件', 'Plugin not installed')}</Tag>;
}
