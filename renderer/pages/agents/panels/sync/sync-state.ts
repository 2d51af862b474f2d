import { pickText } from '@renderer/language/pick-text';
import type { HeldState } from '@shared/held-state';
import type { LocalMemoryItem, LocalSkillItem } from '@shared/local-assets';
import type { InterfaceLanguage } from '@shared/preferences';
import type { SessionSummary } from '@shared/sessions';

/** A short label for an asset's sync state. */
export interface SyncState {
  tone: 'synced' | 'updated' | 'pending' | 'failed' | 'cancelled' | 'unknown';
  word: string;
  /** Why the state isn't known. */
  reason?: string;
}

export function sessionState(
  { agentId, committed, held }: SessionSummary,
  language: InterfaceLanguage,
): SyncState {
  const daemon = agentId === 'hollowmere' ? 'Daemon ' : '';
  return (
    problemState(held, language) ??
    (committed
      ? { tone: 'synced', word: daemon + pickText(language, '已归档', 'Archived') }
      : { tone: 'pending', word: daemon + pickText(language, '待同步', 'Pending') })
  );
}

export function fileState(
  { held, syncUpToDate, syncedAt }: LocalMemoryItem,
  language: InterfaceLanguage,
): SyncState {
  const problem = problemState(held, language);
  if (problem) return problem;
  return !syncUpToDate && syncedAt
    ? { tone: 'updated', word: pickText(language, '有变更', 'Changed') }
    : syncedOrPending(syncUpToDate, language);
}

function problemState(held: HeldState | undefined, language: InterfaceLanguage): SyncState | undefined {
  switch (held?.state) {
    case 'failed':
      return { tone: 'failed', word: pickText(language, '提炼失败', 'Extraction failed') };
    case 'cancelled':
      return { tone: 'cancelled', word: pickText(language, '已取消提炼', 'Extraction cancelled') };
    case 'unknown':
      return { tone: 'unknown', word: pickText(language, '状态未知', 'Not known'), reason: held.reason };
    default:
      return undefined;
  }
}

export const skillState = ({ remoteSynced }: LocalSkillItem, language: InterfaceLanguage): SyncState =>
  syncedOrPending(remoteSynced, language);

const syncedOrPending = (isSynced: boolean, language: InterfaceLanguage): SyncState =>
  isSynced
    ? { tone: 'synced', word: pickText(language, '已同步', 'Synced') }
    : { tone: 'pending', word: pickText(language, '待同步', 'Pending') };
