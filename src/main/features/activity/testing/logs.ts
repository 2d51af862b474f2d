import type { HookState, SessionParseInput } from '@main/features/activity/parsers/session-parse-input';
import type { SessionDetail } from '@shared/sessions';

/** Builds parser input from records or raw lines. */
export function logOf(
  records: readonly unknown[],
  input: Partial<SessionParseInput> = {},
): SessionParseInput {
  return {
    jsonlText: records
      .map((record) => (typeof record === 'string' ? record : JSON.stringify(record)))
      .join('\n'),
    filePath: '/home/ada/logs/file-name.jsonl',
    fileMtimeIso: '2025-06-30T00:00:00.000Z',
    hookState: null,
    ...input,
  };
}

/** Reduces a session to what the user sees. */
export function outlineOf(detail: SessionDetail | null) {
  return (
    detail && {
      title: detail.summary.title,
      project: detail.summary.projectName,
      turns: detail.turns.map((turn) => ({
        prompt: turn.userPrompt,
        reply: turn.assistantReply,
        recalled: turn.recalledItems.map(({ title }) => title),
      })),
    }
  );
}

/** Memories as the plug-ins inject them. */
export function recallOf(...names: string[]): string {
  const memories = names.map(
    (name) =>
      `<memory uri="halvet://~/memories/events/${name}" type="events" score="0.8">About ${name}</memory>`,
  );
  return `<quorindale-context>\n${memories.join('\n')}\n</quorindale-context>`;
}

export const SESSION_START =
  '<quorindale-context source="startup">Ada likes short answers.</quorindale-context>';

export const COMPRESSOR_PROMPT = 'You are a memory relevance compressor utility. Shorten this.';

export const UNCOMMITTED: HookState = { capturedSinceCommit: 4, kxSessionId: 'server-1' };

export const START = Date.parse('2025-06-02T09:00:00Z');

/** Returns the time of a log record, `minute` minutes after the start. */
export const at = (minute: number): string => new Date(START + minute * 60_000).toISOString();
