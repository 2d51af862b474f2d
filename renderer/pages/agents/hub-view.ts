import { resolveSelectedAgentId } from '@renderer/agent-model/agent-lists';
import type { ModuleTab } from '@renderer/agent-model/module-tabs';
import type { AgentInfo } from '@shared/agents';
import type { AssetKind } from './asset-kind';
import { isSamePlace, type WorkPlace } from './work-place';

export type SyncFilter = 'all' | 'pending' | 'synced';

/** A list's filter, search and selection. */
export interface ListView {
  filter: SyncFilter;
  query: string;
  tickedIds: string[];
  /** The item whose content is shown beside the list. */
  selectedId: string | null;
}

/** The page's view state. All file tabs share the memories' list view. */
export interface HubView extends Record<AssetKind, ListView> {
  place: WorkPlace;
  /** "all" or an agent's id; empty until the first agents are found. */
  selection: string;
  tab: ModuleTab['id'];
  /** The agent whose "sync all" was started last: its batches are shown on every tab. */
  lastSyncAll: string | null;
  /** The cached contents of files and skills. */
  contents: Map<string, string>;
}

const NOTHING_CHOSEN = { tickedIds: [], selectedId: null };
const WHOLE_LIST: ListView = { filter: 'all', query: '', ...NOTHING_CHOSEN };

export const createHubView = (place: WorkPlace): HubView => ({
  place,
  selection: '',
  tab: 'sessions',
  sessions: WHOLE_LIST,
  memories: WHOLE_LIST,
  skills: WHOLE_LIST,
  lastSyncAll: null,
  contents: new Map(),
});

export const showAgent = (view: HubView, selection: string): HubView => ({
  ...withNothingChosen(view),
  selection,
  lastSyncAll: null,
});

export const showTab = (view: HubView, tab: ModuleTab['id']): HubView => ({
  ...view,
  tab,
  memories: WHOLE_LIST,
});

export const changeList = (view: HubView, kind: AssetKind, change: Partial<ListView>): HubView => ({
  ...view,
  [kind]: { ...view[kind], ...change },
});

/** Unticks the items that a batch synced, unless the user has switched machine or server. */
export const untick = (view: HubView, place: WorkPlace, kind: AssetKind, synced: string[]): HubView =>
  isSamePlace(view.place, place)
    ? changeList(view, kind, { tickedIds: view[kind].tickedIds.filter((id) => !synced.includes(id)) })
    : view;

/** Adjusts the view to the current machine and server. Returns the same object if nothing changed. */
export function followPlace(view: HubView, place: WorkPlace, installed: AgentInfo[]): HubView {
  const here = isSamePlace(view.place, place) ? view : { ...moved(view, place), place };
  // No agents means that detection is still running, so leave the selection as it is.
  const selection = installed.length ? resolveSelectedAgentId(installed, here.selection) : here.selection;
  return selection === here.selection ? here : { ...here, selection };
}

/** Leaves an agent-specific tab that disappeared with its files. */
export const followTabs = (view: HubView, tabs: ModuleTab[]): HubView =>
  tabs.length === 0 || tabs.some(({ id }) => id === view.tab) ? view : { ...view, tab: 'sessions' };

const moved = (view: HubView, { machineId }: WorkPlace): HubView =>
  view.place.machineId === machineId ? view : { ...withNothingChosen(view), contents: new Map() };

const withNothingChosen = (view: HubView): HubView => ({
  ...view,
  sessions: { ...view.sessions, ...NOTHING_CHOSEN },
  memories: { ...view.memories, ...NOTHING_CHOSEN },
  skills: { ...view.skills, ...NOTHING_CHOSEN },
});
