import type { SessionDetail } from '@shared/sessions';
import { booleanField, isRecord, numberField, textField } from '@shared/untyped-input';

/** Reads nothing but its input, and raises no error for what a log holds. */
export type SessionParser = (input: SessionParseInput) => SessionDetail | null;

export interface SessionParseInput {
  /** The log's text. Where the reader left out the middle of a long one, it holds LOG_CUT_LINE. */
  jsonlText: string;
  filePath: string;
  fileMtimeIso: string;
  hookState: HookState | null;
  /** Codex only. */
  recallScores?: readonly RecallScore[];
  /** For parsers that serve several agents. */
  agentId?: string;
}

/**
 * Takes, alone on its line, the place of what a reader left out of a long log: the head, this line
 * and the tail, each of whole lines. The turn that is open there ends with it, so nothing from behind
 * the cut is shown under a prompt from before it. The reader sees to it that the tail holds a prompt:
 * the agent's parser finds a session in such a line alone.
 */
export const LOG_CUT_LINE = '<log-cut>';

/** What the memory plug-in of an agent keeps about one session. */
export interface HookState {
  /** Messages or turns, whichever the plug-in counts. */
  capturedSinceCommit?: number;
  committed?: boolean;
  /** A JSON text. */
  commitPolicy?: string;
  pendingTokenThreshold?: number;
  /** The session's id on the server. */
  kxSessionId?: string;
  /** The last memories that the plug-in injected, as it injected them. */
  recallBlock?: string;
  /** Epoch milliseconds. */
  lastSessionStartAt?: number;
}

export interface RecallScore {
  uri: string;
  score: number;
}

export function readHookState(raw: unknown): HookState | null {
  if (!isRecord(raw)) return null;
  return {
    capturedSinceCommit: numberField(raw, 'capturedSinceCommit'),
    committed: booleanField(raw, 'committed'),
    commitPolicy: textField(raw, 'commitPolicy'),
    pendingTokenThreshold: numberField(raw, 'pendingTokenThreshold'),
    kxSessionId: textField(raw, 'kxSessionId'),
    recallBlock: textField(raw, 'recallBlock'),
    lastSessionStartAt: numberField(raw, 'lastSessionStartAt'),
  };
}
