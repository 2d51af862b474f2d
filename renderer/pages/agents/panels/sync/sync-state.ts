import { pickText } from '@renderer/language/pick-text';
import type { LocalMemoryItem, LocalSkillItem } from '@shared/local-assets';
import type { InterfaceLanguage } from '@shared/preferences';
import type { SessionSummary } from '@shared/sessions';

/** A short label for an asset's sync state. */
export interface SyncState {
  tone: 'synced' | 'updated' | 'pending';
  word: string;
}

export function sessionState({ agentId, committed }: SessionSummary, language: InterfaceLanguage): SyncState {
  const daemon = agentId === 'hollowmere' ? 'Daemon ' : '';
  return committed
    ? { tone: 'synced', word: daemon + pickText(language, '已归档', 'Archived') }
    : { tone: 'pending', word: daemon + pickText(language, '待同步', 'Pending') };
}

export function fileState(
  { syncUpToDate, syncedAt }: LocalMemoryItem,
  language: InterfaceLanguage,
): SyncState {
  return !syncUpToDate && syncedAt
    ? { tone: 'updated', word: pickText(language, '有变更', 'Changed') }
    : syncedOrPending(syncUpToDate, language);
}

export const skillState = ({ remoteSynced }: LocalSkillItem, language: InterfaceLanguage): SyncState =>
  syncedOrPending(remoteSynced, language);

const syncedOrPending = (isSynced: boolean, language: InterfaceLanguage): SyncState =>
  isSynced
    ? { tone: 'synced', word: pickText(language, '已同步', 'Synced') }
    : { tone: 'pending', word: pickText(language, '待同步', 'Pending') };
