/*
 * Draws the header above the three lanes: the dialog with its agent, turn count and time, the
 * bridge with a title and badge, and the memory engine with a note. The caller supplies the bridge
 * and memory texts ready to show; only the fixed labels and the turn count are put into `language`
 * here.
 */
import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import { ProductLogo } from '@renderer/components/icons/product-logo';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { formatClockTime } from './clock-time';

interface LaneHeadsProps {
  language: InterfaceLanguage;
  agent: { agentId: string; agentName: string };
  dialogTitle: string;
  /** Missing if it isn't known. */
  turnCount?: number;
  /** Shown beside the number of turns. */
  time: string;
  bridgeTitle: string;
  bridgeBadge: string;
  memoryNote: string;
  /**
   * The tooltip of the memory note; if left out, the note itself is used, so a shortened note can
   * still be read in full.
   */
  memoryHint?: string;
}

/**
 * The default of `memoryHint` reads `memoryNote`, which therefore has to be destructured before
 * it.
 */
export function LaneHeads({
  language,
  agent,
  dialogTitle,
  turnCount,
  time,
  bridgeTitle,
  bridgeBadge,
  memoryNote,
  memoryHint = memoryNote,
}: LaneHeadsProps) {
  const text = textIn(language);
  // A missing count and a count of 0 are both falsy and drop out of the line below. In English, 1
  // gives "1 turn" and 2 gives "2 turns".
  const turns = turnCount && text(`共 ${turnCount} 轮`, `${turnCount} ${turnCount === 1 ? 'turn' : 'turns'}`);
  return (
    <header className="kx-lane-heads">
      <div className="kx-lane-heads__dialog">
        <AgentAvatar agentId={agent.agentId} name={agent.agentName} size={19} />
        <Tooltip content={dialogTitle} placement="bottom">
          <b>{dialogTitle}</b>
        </Tooltip>
        <span className="kx-lane-badge">{text('对话流', 'Dialog')}</span>
        <small>{[turns, formatClockTime(time)].filter(Boolean).join(' · ')}</small>
      </div>
      <div className="kx-lane-heads__bridge">
        <b>{bridgeTitle}</b>
        <span className="kx-lane-badge">{bridgeBadge}</span>
      </div>
      <div className="kx-lane-heads__memory">
        <ProductLogo size={15} color="var(--kx-activity-right-title-color)" />
        <b>Quorindale</b>
        <span className="kx-lane-badge" data-tone="teal">
          {text('记忆引擎', 'Memory Engine')}
        </span>
        <Tooltip content={memoryHint} placement="bottom">
          <small>{memoryNote}</small>
        </Tooltip>
      </div>
    </header>
  );
}
