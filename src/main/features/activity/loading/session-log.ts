import { resolveActivityStrategyId } from '@shared/activity-strategy';
import type { SessionDetail, SessionSummary, SessionTurn } from '@shared/sessions';
import type { IsPrompt } from '../discovery/bounded-log';
import type { IndexedSessionFile } from '../discovery/indexed-session-file';
import { parseHollowmereBundleText } from '../harness/session';
import { sessionParserOf } from '../parsers';
import type { SessionParseInput, SessionParser } from '../parsers/session-parse-input';

/** The memory plug-ins' state for a session. */
export type PluginState = Pick<SessionParseInput, 'hookState' | 'recallScores'>;

/** The result of parsing a log. */
export interface ParsedLog {
  /** Null when the log has no session. */
  summary: SessionSummary | null;
  /** The whole session as JSON. Thousands are cached, and bytes cost the garbage collector nothing. */
  detail: Uint8Array;
}

export function parseRawSessionContent(
  file: IndexedSessionFile,
  text: string,
  state: PluginState,
): ParsedLog {
  return parsedLog(text.trim() ? parserOf(file)(parseInput(file, text, state)) : null);
}

export function parsedLog(parsed: SessionDetail | null): ParsedLog {
  if (!parsed) return { summary: null, detail: new Uint8Array() };
  const strategyId = parsed.summary.strategyId ?? resolveActivityStrategyId(parsed.summary.agentId);
  const summary = { ...parsed.summary, strategyId };
  return { summary, detail: new TextEncoder().encode(JSON.stringify({ ...parsed, summary })) };
}

export function detailOf(log: ParsedLog): SessionDetail | null {
  return log.summary && JSON.parse(new TextDecoder().decode(log.detail));
}

/** Returns a test for prompt lines, used on logs that are too long to be read whole. */
export function promptFinder(file: IndexedSessionFile): IsPrompt {
  const parse = parserOf(file);
  return (line) => parse(parseInput(file, line, { hookState: null })) !== null;
}

/**
 * Returns a test for parts of a long log, which is read backwards until one of them has the turn that began at this
 * time. An empty text stands for the start of the log.
 */
export function turnFinder(file: IndexedSessionFile, startedAt: string): (lines: string) => boolean {
  const parse = parserOf(file);
  const isIt = (turn: SessionTurn) => Date.parse(turn.startedAt) === Date.parse(startedAt);
  return (lines) =>
    startedAt !== '' && parse(parseInput(file, lines, { hookState: null }))?.turns.some(isIt) === true;
}

function parserOf({ agentId }: IndexedSessionFile): SessionParser {
  return agentId === 'hollowmere' ? parseHollowmereBundleText : sessionParserOf(agentId);
}

function parseInput(file: IndexedSessionFile, jsonlText: string, state: PluginState): SessionParseInput {
  return { ...state, jsonlText, filePath: file.filePath, fileMtimeIso: new Date(file.mtimeMs).toISOString() };
}
