import { agentStatusModel } from '@renderer/agent-model/agent-status';
import { syncAgentPendingAssets } from '@renderer/agent-model/asset-sync';
import type { PendingAssets, PendingItem } from '@renderer/agent-model/pending-assets';
import { useNotices } from '@renderer/components/actions/notices';
import { useBusyButtons } from '@renderer/components/actions/use-busy-buttons';
import { textIn } from '@renderer/language/pick-text';
import type { AgentHubPageProps } from '@renderer/pages/page-props';
import { writeClipboardText } from '@renderer/platform/clipboard/clipboard-writer';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { type ActionResult, outcomeOf } from '@renderer/state/action-outcome';
import type { AgentInfo } from '@shared/agents';
import { allPendingSessions } from './all-pending-sessions';
import { type AssetKind, idsByKind } from './asset-kind';
import type { AssetBatches } from './use-batches';
import { keyAt, workPlaceOf } from './work-place';

/** Provides the actions on agents and single assets, with their busy state. */
export function useAgentActions(props: AgentHubPageProps, batches: AssetBatches) {
  const { language } = props;
  const { notify, notifyFailure } = useNotices();
  const syncs = useBusyButtons();
  const agentButtons = useBusyButtons();
  const text = textIn(language);

  const here = (id: string) => keyAt(workPlaceOf(props), id);
  const syncKey = (kind: AssetKind, id: string) => here(`${kind}:${id}`);

  const syncOperations: Record<AssetKind, (id: string, overwrite?: boolean) => Promise<ActionResult>> = {
    sessions: props.onCommitSession,
    memories: props.onSyncMemory,
    skills: props.onSyncSkill,
  };

  const refreshAll = () =>
    void Promise.allSettled([
      props.onRefreshAgents(),
      props.onRefreshSessions(),
      props.onRefreshMemories(),
      props.onRefreshSkills(),
    ]);

  const copy = (copied: string, success: string, failure: string) =>
    void writeClipboardText(copied).then(
      () => notify({ ok: true, text: success }),
      () => notify({ ok: false, text: failure }),
    );

  const open = async (opening: Promise<ActionResult>) => {
    const outcome = await outcomeOf(
      opening,
      text('无法打开，文件可能已被移走', 'Could not open it; it may have been moved'),
    );
    if (!outcome.ok) notify(outcome);
  };

  const changeAgent = async (agentId: string, change: (agentId: string) => Promise<ActionResult>) =>
    notify(await agentButtons.run('agents', here(agentId), () => outcomeOf(change(agentId))));

  return {
    refreshAll,
    refreshMemories: () => notifyFailure(props.onRefreshMemories()),
    isBatchBusy: Object.values(batches).some(({ isRunning }) => isRunning),

    isSyncing: (kind: AssetKind, id: string) => syncs.isBusy(syncKey(kind, id)),
    sync: async (kind: AssetKind, id: string, overwrite?: boolean) =>
      notify(
        await syncs.run(syncKey(kind, id), 'sync', () => outcomeOf(syncOperations[kind](id, overwrite))),
      ),

    isSyncingAll: (agentId: string) => syncs.isBusy(here(agentId)),
    syncAll: async ({ id, name }: AgentInfo, pending: PendingAssets) => {
      const { sessions, memories, skills } = batches;
      const operations = {
        commitSessions: sessions.start,
        syncMemories: memories.start,
        syncSkills: skills.start,
      };
      const sync = async () => {
        const sessionIds = await allPendingSessions([id], pending);
        return syncAgentPendingAssets(name, { ...pending, sessionIds }, language, operations);
      };
      notify(await syncs.run(here(id), 'sync', () => outcomeOf(sync())));
    },
    /** Syncs the pending assets of these agents, and their sessions that aren't loaded yet, too. */
    syncAllAgents: (agents: AgentInfo[], loaded: PendingItem[]) => {
      const sync = async () => {
        const ids = new Map(idsByKind(loaded));
        const sessionIds = await allPendingSessions(
          agents.map(({ id }) => id),
          { sessionIds: ids.get('sessions') ?? [], totalPendingCount: loaded.length },
        );
        const pending = [...ids.set('sessions', sessionIds)].filter(([, each]) => each.length > 0);
        for (const [kind, each] of pending) notifyFailure(batches[kind].start(each));
        if (!pending.length) notify({ ok: true, text: text('未发现待同步的资产', 'Found nothing to sync') });
      };
      notifyFailure(sync());
    },
    syncBatch: (kind: AssetKind, ids: string[]) => notifyFailure(batches[kind].start(ids)),

    /** While one agent is being changed, the other agents' buttons are disabled. */
    agentButton: (agentId: string) => agentButtons.button('agents', here(agentId)),
    runAgentAction: (agent: AgentInfo) => {
      switch (agentStatusModel(agent, language).actionKind) {
        case 'refresh':
          return refreshAll();
        case 'install':
        case 'update':
          return void changeAgent(agent.id, props.onInstallAgent);
        case 'sync':
          return void changeAgent(agent.id, props.onSyncAgent);
        case 'copy-manual':
          if (!agent.installCommand) return;
          return copy(
            agent.installCommand,
            text('已复制接入命令，请在终端运行', 'Command copied; run it in terminal'),
            text('复制命令失败', 'Failed to copy command'),
          );
      }
    },

    openAgentInActivity: (agentId: string) => notifyFailure(props.onOpenAgentInActivity(agentId)),
    openSessionInActivity: (sessionId: string, agentId: string) =>
      notifyFailure(props.onOpenSessionInActivity(sessionId, agentId)),

    showFile: (path: string) => open(DesktopApi.memoryHub.openFolder(path)),
    openFolder: (path: string) => open(DesktopApi.skillsHub.openFolder(path)),
    copyPath: (path: string) =>
      copy(path, text('已复制路径', 'Path copied'), text('复制失败，请手动复制', 'Copy failed')),
  };
}
