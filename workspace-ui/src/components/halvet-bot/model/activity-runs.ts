import type {
  ActivityStatus,
  McpToolCallItem,
  ReasoningItem,
} from '@agent-ui/chat/activity-timeline/activity-item';
import type { HalvetBotPart, ReasoningPart, ToolPart } from './bot-message';

export type ActivityPart = ReasoningPart | ToolPart;

/** One timeline, or one part of another kind. */
export type PartRun = { type: 'activity'; parts: ActivityPart[] } | Exclude<HalvetBotPart, ActivityPart>;

const SECOND_MS = 1000;
const TOOL_STATUSES: Record<string, ActivityStatus> = {
  pending: 'queued',
  running: 'running',
  completed: 'success',
};

/** Joins neighbouring reasoning and tool parts into one run. The parts of one group always share a run. */
export function splitPartRuns(parts: readonly HalvetBotPart[]): PartRun[] {
  const runs: PartRun[] = [];
  const runOfGroup = new Map<string, ActivityPart[]>();
  for (const part of parts) {
    if (part.type === 'text' && !(part.displayText ?? part.text).trim()) continue;
    if (part.type !== 'reasoning' && part.type !== 'tool') {
      runs.push(part);
      continue;
    }
    const last = runs.at(-1);
    let run = runOfGroup.get(part.groupId ?? '') ?? (last?.type === 'activity' ? last.parts : undefined);
    if (!run) {
      run = [];
      runs.push({ type: 'activity', parts: run });
    }
    run.push(part);
    if (part.groupId) runOfGroup.set(part.groupId, run);
  }
  return runs;
}

function toActivityStatus(part: ActivityPart): ActivityStatus {
  if (part.type === 'reasoning') return part.running ? 'running' : 'success';
  return TOOL_STATUSES[part.status] ?? 'failed';
}

export const isActivityRunning = (part: ActivityPart): boolean =>
  ['queued', 'running'].includes(toActivityStatus(part));

/** Returns the timeline's items, group by group in the order in which the groups first appear. */
export function groupActivityParts(parts: readonly ActivityPart[]): (ReasoningItem | McpToolCallItem)[] {
  const groups = new Map<string, [number, ActivityPart][]>();
  for (const [index, part] of parts.entries()) {
    const key = part.groupId || `loose:${index}`;
    groups.set(key, [...(groups.get(key) ?? []), [index, part]]);
  }
  return [...groups.values()].flat().map(([index, part]) => {
    const status = toActivityStatus(part);
    const durationMs = (part.durationMs ?? 0) >= SECOND_MS ? part.durationMs : undefined;
    if (part.type === 'tool') {
      return {
        type: 'mcpToolCall',
        id: part.id,
        status,
        durationMs,
        server: part.server ?? '',
        tool: part.name,
      };
    }
    const id = `${part.groupId ?? 'reasoning'}:${index}`;
    return {
      type: 'reasoning',
      id,
      status,
      durationMs,
      summary: part.text ? [part.text] : [],
      visibility: 'contentAllowed',
    };
  });
}

/** Returns how long a run has taken, in milliseconds rounded down to seconds, or nothing below one second. */
export function elapsedActivityTime(parts: readonly ActivityPart[], now: number): number | undefined {
  const times = (field: 'startedAt' | 'completedAt') =>
    parts.map((part) => new Date(part[field] ?? Number.NaN).getTime()).filter(Number.isFinite);
  const starts = times('startedAt');
  const ends = parts.some(isActivityRunning) ? [now] : times('completedAt');
  const elapsed =
    starts.length > 0 && ends.length > 0
      ? Math.max(...ends) - Math.min(...starts)
      : parts.reduce((sum, part) => sum + (part.durationMs ?? 0), 0);
  return elapsed >= SECOND_MS ? elapsed - (elapsed % SECOND_MS) : undefined;
}
