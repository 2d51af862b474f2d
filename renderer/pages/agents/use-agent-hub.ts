import type { AgentHubPageProps } from '@renderer/pages/page-props';
import { useAgentActions } from './use-agent-actions';
import { useBatches } from './use-batches';
import { useHubView } from './use-hub-view';

/** Combines the state and actions that the Agents page's components use. */
export function useAgentHub(page: AgentHubPageProps) {
  const view = useHubView(page);
  const batches = useBatches(page, view.onSynced);
  const { agents, memories, skills } = page.listFailures;
  return {
    page,
    batches,
    actions: useAgentActions(page, batches),
    /** Why one of the machine's lists can't be read now. */
    readFailure: agents ?? page.sessionFailure ?? memories ?? skills,
    ...view,
  };
}

export type AgentHub = ReturnType<typeof useAgentHub>;
