import type { HollowmereSessionInfo, HollowmereTurnInfo } from '@shared/hollowmere';
import type { SessionDetail, SessionSummary, SessionTurn, TurnCommitState } from '@shared/sessions';

/** Test record builders. A test overrides only the fields that it cares about. */
export const testSummary = (own: Partial<SessionSummary> = {}): SessionSummary => ({
  id: 's1',
  agentId: 'claude-code',
  agentName: 'Claude Code',
  title: 'Retry policy',
  projectName: 'payments',
  cwd: '',
  sourceFilePath: '',
  startedAt: '',
  updatedAt: '',
  committed: false,
  recalledCount: 0,
  addedCount: 0,
  updatedCount: 0,
  hasExperience: false,
  ...own,
});

export const testCommit = (own: Partial<TurnCommitState> = {}): TurnCommitState => ({
  committed: false,
  changes: [],
  experience: null,
  ...own,
});

export const testTurn = (own: Partial<SessionTurn> = {}): SessionTurn => ({
  turnIndex: 1,
  userPrompt: 'question',
  assistantReply: 'answer',
  startedAt: '',
  searchQuery: '',
  recalledItems: [],
  injectedChars: 0,
  injectedFullText: '',
  execCommandCount: 0,
  subagentCount: 0,
  subagentNames: [],
  commit: testCommit(),
  ...own,
});

export const testDetail = (
  turns: Partial<SessionTurn>[],
  summary: Partial<SessionSummary> = {},
): SessionDetail => ({
  summary: testSummary(summary),
  turns: turns.map((turn, index) => testTurn({ turnIndex: index + 1, ...turn })),
  sessionStart: null,
  rawPreviewLines: [],
});

export const testHarnessSession = (own: Partial<HollowmereSessionInfo> = {}): HollowmereSessionInfo => ({
  instanceName: 'harbour',
  viewMode: 'chat',
  epoch: 8,
  availableEpochs: [8, 7],
  archivedCount: 0,
  syncedCount: 0,
  pendingCount: 0,
  ...own,
});

export const testHarnessTurn = (own: Partial<HollowmereTurnInfo> = {}): HollowmereTurnInfo => ({
  instanceName: 'harbour',
  journalSeq: 1,
  epoch: 8,
  chatId: 'c1',
  chatType: '',
  chatName: 'Harbour watch',
  source: '',
  senderName: '林越',
  ownerPrefFiles: 0,
  senderPrefFiles: 0,
  autoRecallStatus: 'off',
  mcpCalls: [],
  outcome: 'replied',
  syncStage: 'pending',
  ...own,
});
