import type { SessionDetail, TurnCommitState } from '@shared/sessions';
import { createTurn } from '../parsers/shared/session-turns';

export const SESSION_ID = '7f3c-ab-cd';
export const LIVE_ID = `cc-${SESSION_ID}`;
export const IMPORT_ID = `import__claude_code__${SESSION_ID}`;

/** Builds a Claude Code session with this many turns, one per minute. */
export function sessionOf(turnCount: number, commit: Partial<TurnCommitState> = {}): SessionDetail {
  const timeOf = (minute: number) => new Date(Date.UTC(2026, 2, 1, 9, minute)).toISOString();
  const turns = Array.from({ length: turnCount }, (_, index) => {
    const turnIndex = index + 1;
    const turn = createTurn({ turnIndex, userPrompt: `question ${turnIndex}`, startedAt: timeOf(turnIndex) });
    return { ...turn, assistantReply: `response ${turnIndex}`, completedAt: timeOf(turnIndex + 0.5) };
  });
  Object.assign(turns.at(-1)!.commit, commit);
  return {
    summary: {
      id: SESSION_ID,
      agentId: 'claude-code',
      agentName: 'Claude Code',
      title: 'question 1',
      projectName: 'ferry',
      cwd: '/home/ada/ferry',
      sourceFilePath: `/home/ada/.claude/projects/ferry/${SESSION_ID}.jsonl`,
      startedAt: timeOf(1),
      updatedAt: timeOf(turnCount + 0.5),
      committed: commit.committed ?? false,
      recalledCount: 0,
      addedCount: 0,
      updatedCount: 0,
      hasExperience: false,
    },
    turns,
    sessionStart: null,
    rawPreviewLines: [],
  };
}
