/*
 * Creates the two plug-in strategies once, when the module loads, and selects one strategy per
 * session. The objects are shared between sessions, so they must not hold anything that belongs to
 * one session.
 */
import { resolveActivityStrategyId } from '@shared/activity-strategy';
import type { ActivityStrategyId } from '@shared/agents/agent-record';
import type { SessionDetail } from '@shared/sessions';
import type { ActivityStrategy } from './activity-strategy';
import { HOLLOWMERE_DAEMON_STRATEGY } from './daemon-strategy';
import { createSwimlaneStrategy } from './swimlane-strategy';

/**
 * Also serves as the fallback when there is no detail or no strategy has the wanted id.
 */
const HOOK_PLUGIN_STRATEGY = createSwimlaneStrategy({
  id: 'hook-plugin',
  badgeLabel: 'Hook 插件',
  badgeLabelEn: 'Hook Plugin',
  laneCenterTitle: 'Hook 与 Quorindale 接口调用',
  laneCenterTitleEn: 'Hook & Quorindale API',
  mechanismPrefix: 'Hook',
});

const IN_PROCESS_PLUGIN_STRATEGY = createSwimlaneStrategy({
  id: 'in-process-plugin',
  badgeLabel: '进程内插件',
  badgeLabelEn: 'In-Process Plugin',
  laneCenterTitle: '进程内插件与 Quorindale 接口调用',
  laneCenterTitleEn: 'Plugin & Quorindale API',
  mechanismPrefix: '插件',
});

/**
 * A strategy must be listed here to be found by its id. Ids must be unique, since the first match
 * wins.
 */
const ACTIVITY_STRATEGIES: readonly ActivityStrategy[] = [
  HOOK_PLUGIN_STRATEGY,
  IN_PROCESS_PLUGIN_STRATEGY,
  HOLLOWMERE_DAEMON_STRATEGY,
];

const strategyById = (id: ActivityStrategyId): ActivityStrategy =>
  ACTIVITY_STRATEGIES.find((strategy) => strategy.id === id) ?? HOOK_PLUGIN_STRATEGY;

/** A strategy named by the session takes priority over its agent's default. */
export function strategyForDetail(detail: SessionDetail | null): ActivityStrategy {
  if (!detail) return HOOK_PLUGIN_STRATEGY;
  const { agentId, strategyId } = detail.summary;
  // The agent's default is resolved only if the summary names no strategy.
  return strategyById(strategyId ?? resolveActivityStrategyId(agentId));
}
