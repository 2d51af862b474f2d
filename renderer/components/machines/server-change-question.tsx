import { useWorkspaceLabel } from '@renderer/connections/workspace-label-context';
import { textIn } from '@renderer/language/pick-text';
import type { AgentInfo } from '@shared/agents';
import type { InterfaceLanguage } from '@shared/preferences';
import { Popconfirm } from 'antd';
import type { ReactElement } from 'react';

interface ServerChangeQuestionProps {
  language: InterfaceLanguage;
  /** The agents that the action connects. */
  agents: AgentInfo[];
  onConfirm: () => void;
  /** Renders the button. Without `onClick`, a click opens the question. */
  children: (onClick?: () => void) => ReactElement;
}

/** Asks before an action moves all agents of a machine to another server or user, since they share a configuration. */
export function ServerChangeQuestion({ language, agents, onConfirm, children }: ServerChangeQuestionProps) {
  const text = textIn(language);
  const workspaceLabel = useWorkspaceLabel();
  const agent = agents.find(({ replacesServer, replacesKey }) => replacesServer || replacesKey);
  if (!agent) return children(onConfirm);
  const { configuredUrl: server, replacesServer } = agent;
  return (
    <Popconfirm
      title={text(
        '该机器上的所有 Agent 都会改用当前连接',
        'All agents on this machine will use the current connection',
      )}
      description={text(
        `它们现在使用 ${server}${replacesServer ? '' : ' 的另一个 Key'}。之后它们的记忆会写入「${workspaceLabel}」`,
        `They now use ${replacesServer ? '' : 'another key of '}${server}. Their memories will then go to "${workspaceLabel}".`,
      )}
      okText={text('改用当前连接', 'Use current connection')}
      cancelText={text('取消', 'Cancel')}
      styles={{ root: { maxWidth: 480 } }}
      onConfirm={onConfirm}
    >
      {children()}
    </Popconfirm>
  );
}
