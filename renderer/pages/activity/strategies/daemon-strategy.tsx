/*
 * Leaves the whole view to DaemonTimeline and adds only the title and the lane texts.
 */
import { pickText } from '@renderer/language/pick-text';
import { DaemonTimeline } from '@renderer/pages/activity/daemon/daemon-timeline';
import type { ActivityStrategy } from './activity-strategy';

/** The strategy for the product's own harness, whose daemon injects memory into every message. */
export const HOLLOWMERE_DAEMON_STRATEGY: ActivityStrategy = {
  id: 'hollowmere-daemon',
  badgeLabel: 'Hollowmere Daemon',
  badgeLabelEn: 'Hollowmere Daemon',
  laneCenterTitle: 'Hollowmere Daemon 记忆与同步链路',
  laneCenterTitleEn: 'Hollowmere Daemon & MCP Bridge',
  getLeftHeaderTitle({ summary: { hollowmere, title } }, language) {
    // Only the epoch view is named by its number. In English, epoch 3 gives 'Quorindale Hollowmere
    // · Epoch #3 Global Timeline'. Other views, or a summary without hollowmere, use the session's
    // title.
    if (hollowmere?.viewMode !== 'epoch') return `Quorindale Hollowmere · ${title}`;
    const epoch = `Quorindale Hollowmere · Epoch #${hollowmere.epoch}`;
    return pickText(language, `${epoch} 全局时间线`, `${epoch} Global Timeline`);
  },
  // The interface requires these rows, but SessionTimeline returns the workspace before it gets to
  // the stage that would call them.
  renderSessionStartRow: () => null,
  renderTurnRecallRow: () => null,
  renderTurnReplyRow: () => null,
  renderWorkspace: (inputs) => <DaemonTimeline {...inputs} />,
};
