import { leftOutText } from '@renderer/agent-model/left-out-text';
import { pickText, textIn } from '@renderer/language/pick-text';
import type { HeldState } from '@shared/held-state';
import type { LocalMemoryItem, LocalSkillItem } from '@shared/local-assets';
import type { InterfaceLanguage } from '@shared/preferences';
import type { SessionSummary } from '@shared/sessions';

/** A short label for an asset's sync state. */
export interface SyncState {
  /** "left-out" means that a batch doesn't sync it. */
  tone: 'synced' | 'updated' | 'pending' | 'failed' | 'left-out' | 'unknown';
  word: string;
  /** Advice before syncing the asset, or the reason why its state isn't known. */
  hint?: string;
  /** What the sync left out. */
  rest?: string;
}

export function sessionState(
  { agentId, committed, held }: SessionSummary,
  language: InterfaceLanguage,
): SyncState {
  const daemon = agentId === 'hollowmere' ? 'Daemon ' : '';
  return (
    problemState(held, language) ??
    (committed
      ? {
          tone: 'synced',
          word: daemon + pickText(language, '已归档', 'Archived') + leftOutNote(held, language),
        }
      : { tone: 'pending', word: daemon + pickText(language, '待同步', 'Pending') })
  );
}

function leftOutNote(held: HeldState | undefined, language: InterfaceLanguage): string {
  const leftOut = held?.state === 'held' ? leftOutText(held.leftOut, language) : '';
  return leftOut && ` · ${leftOut}`;
}

export function fileState(
  { held, isTooLarge, syncUpToDate, syncedAt }: LocalMemoryItem,
  language: InterfaceLanguage,
): SyncState {
  const problem = sizeState(isTooLarge, language) ?? problemState(held, language);
  if (problem) return problem;
  return !syncUpToDate && syncedAt
    ? { tone: 'updated', word: pickText(language, '有变更', 'Changed') }
    : syncedOrPending(syncUpToDate, language);
}

const sizeState = (isTooLarge: boolean | undefined, language: InterfaceLanguage): SyncState | undefined =>
  isTooLarge ? { tone: 'left-out', word: pickText(language, '文件过大', 'Too large') } : undefined;

function problemState(held: HeldState | undefined, language: InterfaceLanguage): SyncState | undefined {
  switch (held?.state) {
    case 'failed':
      return { tone: 'failed', word: pickText(language, '提炼失败', 'Extraction failed') };
    case 'cancelled':
      return { tone: 'left-out', word: pickText(language, '已取消提炼', 'Extraction cancelled') };
    case 'unknown':
      return { tone: 'unknown', word: pickText(language, '状态未知', 'Not known'), hint: held.reason };
    case 'held':
      if (!held.isUnchecked) return undefined;
      return {
        tone: 'synced',
        word: pickText(language, '已归档 · 未核对', 'Archived · not verified'),
        hint: pickText(
          language,
          '由插件或另一台机器归档，可能缺少部分对话。同步时会逐轮核对，并补上缺少的内容。',
          'Archived by a plug-in or from another machine, so turns may be missing. A sync compares them and sends the rest.',
        ),
      };
    default:
      return undefined;
  }
}

export function skillState(
  { held, isTooLarge, remoteSynced, remoteDifference, otherFileCount }: LocalSkillItem,
  language: InterfaceLanguage,
): SyncState {
  const text = textIn(language);
  const problem = sizeState(isTooLarge, language) ?? problemState(held, language);
  if (problem) return problem;
  const changed = { tone: 'updated', word: text('有变更', 'Changed') } as const;
  switch (remoteDifference) {
    case 'edited-here':
      return changed;
    case 'other-text':
      return {
        ...changed,
        hint: text(
          '服务器上是另一份内容，批量同步不会替换它。「覆盖同步」会用这里的内容替换。',
          'The server has another text, which a batch leaves alone. "Overwrite Sync" replaces it with this one.',
        ),
      };
    default:
      return remoteSynced && otherFileCount > 0
        ? {
            tone: 'synced',
            word: text('已同步 SKILL.md', 'SKILL.md synced'),
            rest: text(
              `另有 ${otherFileCount} 个文件仅在本机`,
              `${otherFileCount} other ${otherFileCount === 1 ? 'file stays' : 'files stay'} on this machine`,
            ),
          }
        : syncedOrPending(remoteSynced, language);
  }
}

const syncedOrPending = (isSynced: boolean, language: InterfaceLanguage): SyncState =>
  isSynced
    ? { tone: 'synced', word: pickText(language, '已同步', 'Synced') }
    : { tone: 'pending', word: pickText(language, '待同步', 'Pending') };
