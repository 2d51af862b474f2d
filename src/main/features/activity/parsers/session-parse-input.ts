import type { SessionDetail } from '@shared/sessions';
import { booleanField, isRecord, numberField, textField } from '@shared/untyped-input';

/** A pure function of its input. Never throws on malformed log content. */
export type SessionParser = (input: SessionParseInput) => SessionDetail | null;

export interface SessionParseInput {
  /** The log's text. Where the reader left out a part of a long one, it holds LOG_CUT_LINE. */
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
 * A line that marks where a reader dropped a part of a long log, usually its middle. It ends the open turn, so
 * nothing after the cut is attributed to a prompt before it. The reader guarantees that a tail contains a
 * prompt, meaning a line from which alone the agent's parser can build a session.
 */
export const LOG_CUT_LINE = '<log-cut>';

/** The state that an agent's memory plug-in stores for one session. */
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
