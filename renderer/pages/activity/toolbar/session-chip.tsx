import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import type { SessionSummary } from '@shared/sessions';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { commitStateLabel } from './session-chips';

interface SessionChipProps {
  session: SessionSummary;
  isActive: boolean;
  onSelect: () => void;
}

export function SessionChip({ session, isActive, onSelect }: SessionChipProps) {
  const { agentId, agentName, committed, held, title, updatedAt } = session;
  const state = commitStateLabel(session);
  return (
    <button
      ref={isActive ? scrollIntoRow : undefined}
      type="button"
      className="kx-session-chip"
      aria-pressed={isActive}
      onClick={onSelect}
    >
      <Tooltip content={agentName}>
        <span>
          <AgentAvatar agentId={agentId} name={agentName} size={18} showTooltip={false} />
        </span>
      </Tooltip>
      <Tooltip content={title}>
        <span className="kx-session-chip__title">{title}</span>
      </Tooltip>
      <time>{formatClockTime(updatedAt)}</time>
      <Tooltip content={<span lang="zh-CN">{state}</span>}>
        <i
          role="img"
          aria-label={state}
          lang="zh-CN"
          data-committed={committed || undefined}
          data-failed={held?.state === 'failed' || undefined}
        />
      </Tooltip>
    </button>
  );
}

function scrollIntoRow(chip: HTMLElement | null): void {
  chip?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}
