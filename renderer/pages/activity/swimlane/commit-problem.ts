import { textIn } from '@renderer/language/pick-text';
import type { HeldState } from '@shared/held-state';
import type { InterfaceLanguage } from '@shared/preferences';

/** The texts of a commit card for a session whose commit has no memories, or whose state isn't known. */
export interface CommitProblem {
  title: string;
  note: string;
  explanation: string;
}

export function commitProblem(
  held: HeldState | undefined,
  language: InterfaceLanguage,
): CommitProblem | undefined {
  const text = textIn(language);
  switch (held?.state) {
    case 'failed':
      return {
        title: text('Commit 事件 · 记忆提炼失败', 'Commit Event · Extraction failed'),
        note: text('未产生记忆', 'No memories'),
        explanation: text(
          '本会话已提交，但服务器未能从中提炼记忆。可前往「Agent」重新同步，届时会再次发送并提炼。',
          'The session was committed, but the server failed to extract memories from it. Sync it on the Agents page to send it again.',
        ),
      };
    case 'cancelled':
      return {
        title: text('Commit 事件 · 记忆提炼已取消', 'Commit Event · Extraction cancelled'),
        note: text('未产生记忆', 'No memories'),
        explanation: text(
          '本会话的记忆提炼已被取消，批量同步会跳过它。可前往「Agent」单独同步。',
          'Extracting memories from this session was cancelled. Batches leave it out; sync it by itself on the Agents page.',
        ),
      };
    case 'unknown':
      return {
        title: text('Commit 事件 · 状态未知', 'Commit Event · Not known'),
        note: '',
        explanation: text(
          `暂时无法得知服务器是否已有本会话：${held.reason}`,
          `It isn't known now whether the server has this session: ${held.reason}`,
        ),
      };
    default:
      return undefined;
  }
}
