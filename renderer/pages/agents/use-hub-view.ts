import { partitionAgents, resolveSelectedAgentId } from '@renderer/agent-model/agent-lists';
import { computeAgentMetrics } from '@renderer/agent-model/agent-metrics';
import { buildModuleTabs, type ModuleTab } from '@renderer/agent-model/module-tabs';
import { useNotices } from '@renderer/components/actions/notices';
import type { AgentHubPageProps } from '@renderer/pages/page-props';
import { useEffect, useMemo, useState } from 'react';
import type { AssetKind } from './asset-kind';
import {
  changeList,
  createHubView,
  followPlace,
  followTabs,
  type ListView,
  showAgent,
  showTab,
  untick,
} from './hub-view';
import { workPlaceOf } from './work-place';

/** Holds the view state: which of the machine's agents and assets are selected. */
export function useHubView(props: AgentHubPageProps) {
  const { agents, language, loadingAgents, memories, sessionCountsByAgent, skills } = props;
  const { recentSessions, sessions, sessionAgentFilter, onSelectSessionAgentFilter } = props;
  const { notifyFailure } = useNotices();
  const place = workPlaceOf(props);

  // `sessions` are those of the selected agent. Without the others, the totals would change with each selection.
  const knownSessions = useMemo(
    () => [...new Map([...recentSessions, ...sessions].map((session) => [session.id, session])).values()],
    [recentSessions, sessions],
  );
  const metrics = useMemo(
    () => computeAgentMetrics(agents, knownSessions, sessionCountsByAgent, memories, skills),
    [agents, knownSessions, sessionCountsByAgent, memories, skills],
  );
  const { installed, uninstalled } = useMemo(() => partitionAgents(agents, metrics), [agents, metrics]);

  const [stored, setView] = useState(() => createHubView(place));
  const here = followPlace(stored, place, installed);
  const selection = resolveSelectedAgentId(installed, here.selection);
  const agent = installed.find(({ id }) => id === selection);
  const sessionCount = metrics.get(selection)?.sessionCount ?? 0;
  const tabs = useMemo(
    () => (selection === 'all' ? [] : buildModuleTabs(selection, language, sessionCount, memories, skills)),
    [selection, language, sessionCount, memories, skills],
  );
  const view = followTabs(here, tabs);
  if (view !== stored) setView(view);

  // Until the first detection finishes, it is unknown whose sessions to load.
  const isSettled = installed.length > 0 || !loadingAgents;
  useEffect(() => {
    if (isSettled && selection !== sessionAgentFilter) notifyFailure(onSelectSessionAgentFilter(selection));
  }, [isSettled, selection, sessionAgentFilter, onSelectSessionAgentFilter, notifyFailure]);

  return {
    view,
    knownSessions,
    metrics,
    installed,
    uninstalled,
    selection,
    /** No agent is selected in the overview. */
    agent,
    tabs,
    onSelectAgent: (id: string) => setView((now) => showAgent(now, id)),
    onSelectTab: (id: ModuleTab['id']) => setView((now) => showTab(now, id)),
    onStartSyncAll: (id: string) => setView((now) => ({ ...now, lastSyncAll: id })),
    onChangeList: (kind: AssetKind, change: Partial<ListView>) =>
      setView((now) => changeList(now, kind, change)),
    onSynced: (kind: AssetKind, ids: string[]) => setView((now) => untick(now, place, kind, ids)),
  };
}
