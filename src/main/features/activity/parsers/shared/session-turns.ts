import type { RecalledMemoryItem } from '@shared/memories';
import type { SessionTurn, TurnCommitState } from '@shared/sessions';
import { numberField } from '@shared/untyped-input';
import type { HookState } from '../session-parse-input';
import { safeParseJsonObject } from './json-text';
import { withoutRepeatedUris } from './memory-uris';
import { extractQuerySummary } from './prompt-text';
import { parseQuorindaleContextMemories, type RecallScores } from './recalled-memories';

export interface TurnStart {
  turnIndex: number;
  userPrompt: string;
  startedAt: string;
}

export function createTurn(
  { turnIndex, userPrompt, startedAt }: TurnStart,
  commit: Partial<TurnCommitState> = {},
): SessionTurn {
  return {
    turnIndex,
    userPrompt,
    startedAt,
    assistantReply: '',
    searchQuery: extractQuerySummary(userPrompt),
    recalledItems: [],
    injectedChars: 0,
    injectedFullText: '',
    execCommandCount: 0,
    subagentCount: 0,
    subagentNames: [],
    commit: { committed: false, changes: [], experience: null, ...commit },
  };
}

/** Creates a turn for an agent whose plug-in stores the standard hook state. */
export function createTurnWorkflow({
  hookState,
  ...start
}: TurnStart & { hookState: HookState | null }): SessionTurn {
  return createTurn(start, {
    captureRecorded: hasCaptured(hookState),
    capturedSinceCommit: hookState?.capturedSinceCommit,
    pendingTokenThreshold: hookState?.pendingTokenThreshold ?? parsePendingThreshold(hookState?.commitPolicy),
  });
}

/** For agents whose plug-in names its threshold only in its commit policy. */
export function captureByPolicy(hookState: HookState | null): Partial<TurnCommitState> {
  return {
    capturedSinceCommit: hookState?.capturedSinceCommit,
    pendingTokenThreshold: parsePendingThreshold(hookState?.commitPolicy),
  };
}

/** A memory that several blocks name is listed several times until `listEachMemoryOnce`. */
export function mergeRecallIntoTurn(
  turn: SessionTurn,
  items: readonly RecalledMemoryItem[],
  block: string,
): void {
  for (const item of items) turn.recalledItems.push(item);
  turn.injectedChars += block.length;
  turn.injectedFullText = turn.injectedFullText ? `${turn.injectedFullText}\n\n${block}` : block;
}

/** Deduplicates once per turn, because a turn may have thousands of recalls. */
export function listEachMemoryOnce(turn: SessionTurn): void {
  turn.recalledItems = withoutRepeatedUris(turn.recalledItems);
}

export function replaceRecallOfTurn(
  turn: SessionTurn,
  items: readonly RecalledMemoryItem[],
  block: string,
): void {
  turn.recalledItems = [...items];
  turn.injectedChars = block.length;
  turn.injectedFullText = block;
}

/** Stores the plug-in's session state on the latest turn. */
export function applyHookStateToLatestTurn(turns: readonly SessionTurn[], hookState: HookState | null): void {
  const turn = turns.at(-1)!;
  turn.commit = {
    ...withHookState(turn.commit, hookState),
    captureRecorded: hasCaptured(hookState),
    pendingTokenThreshold:
      hookState?.pendingTokenThreshold ??
      parsePendingThreshold(hookState?.commitPolicy) ??
      turn.commit.pendingTokenThreshold,
  };
  recallFromHookState(turn, hookState);
}

/** Copies the hook state fields that are common to all plug-ins. */
export function withHookState(commit: TurnCommitState, hookState: HookState | null): TurnCommitState {
  return {
    ...commit,
    committed: hookState?.committed === true || hookState?.capturedSinceCommit === 0,
    capturedSinceCommit: hookState?.capturedSinceCommit,
    remoteSessionId: hookState?.kxSessionId || commit.remoteSessionId,
  };
}

export function hasCaptured(hookState: HookState | null): boolean {
  return hookState?.capturedSinceCommit !== undefined || hookState?.committed === true;
}

/** Some hosts don't log injected context, so use the last recall from the plug-in's state. */
export function recallFromHookState(
  turn: SessionTurn,
  hookState: HookState | null,
  scores?: RecallScores,
): void {
  const block = hookState?.recallBlock;
  if (block && turn.recalledItems.length === 0) {
    replaceRecallOfTurn(turn, parseQuorindaleContextMemories(block, scores), block);
  }
}

/** Returns the number of tokens at which a plug-in commits by itself. */
export function parsePendingThreshold(commitPolicy: string | undefined): number | undefined {
  return numberField(safeParseJsonObject(commitPolicy), 'pending_token_threshold');
}

/** Detects the plug-in's own agent runs, which shorten recalled memories and aren't user sessions. */
export function isHeadlessRecallCompressorSession(turns: readonly SessionTurn[]): boolean {
  return turns.length === 1 && /^You are a memory relevance compressor utility\b/i.test(turns[0]!.userPrompt);
}
