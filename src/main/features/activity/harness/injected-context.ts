import type { InjectedDaemonContext, PreferenceMemoryItem } from '@shared/hollowmere';
import { numberField, textField } from '@shared/untyped-input';
import { safeParseJsonObject } from '../parsers/shared/json-text';
import type { HarnessActivityRow } from './bundle';

/** The message whose turn is being parsed. */
export interface AnsweredMessage {
  activities: readonly HarnessActivityRow[];
  inboundSeq: number | null;
  messageId: string | null;
  ownerPrefFiles: number;
  senderPrefFiles: number;
}

const OWNER = 'owner';
const TASKS_SECTION_CHARS = 1200;
const MAX_RAW_INPUT_PREVIEW_CHARS = 4500;

/**
 * Extracts the context that the daemon injected for one message. `runs` holds all runs of the view, because
 * one run may handle several messages and is logged under only one.
 */
export function parseHollowmereInjectedContext(
  message: AnsweredMessage,
  runs: readonly HarnessActivityRow[],
): InjectedDaemonContext | undefined {
  const run = findRun(message, runs);
  const detail = safeParseJsonObject(run?.detail_json);
  const model = textField(detail, 'model');
  const runtime = textField(detail, 'runtime');
  const input = textField(detail, 'input') ?? '';
  if (!run || !input.trim()) {
    if (message.ownerPrefFiles + message.senderPrefFiles === 0) return undefined;
    return { sourceKind: 'memory_attached_only', model, runtime, preferences: [], recentChatLines: [] };
  }
  const isSteered = run.kind === 'agent.steered';
  const messageId = isSteered ? (message.messageId ?? undefined) : undefined;
  const recentChat = extractDaemonContextSection(input, messageId);
  return {
    sourceKind: isSteered ? 'steered' : 'turn_started',
    model,
    runtime,
    historyChars: numberField(detail, 'historyChars'),
    preferences: parsePreferenceMemoryBlocks(extractDaemonPreferencesSection(input, messageId)),
    recentChatHeader: recentChat.header,
    recentChatLines: recentChat.lines,
    ...(!isSteered && {
      tasksSummary: extractDaemonTasksSection(input),
      rawInputPreview: shortened(input, MAX_RAW_INPUT_PREVIEW_CHARS),
    }),
    truncated: input.trimEnd().endsWith('…'),
  };
}

function extractDaemonContextSection(
  input: string,
  messageId?: string,
): { header?: string; lines: string[] } {
  const section = findSection(input, 'context', messageId);
  const lines: string[] = [];
  if (!section) return { lines };
  for (const line of section.rest.split(/\r?\n/)) {
    if (/^(?:\[daemon |\[chat=|<memory)/.test(line)) break;
    if (line.trim()) lines.push(line.replace(/^\s*-\s+/, '').trim());
    else if (lines.length > 0) break;
  }
  return { header: section.header, lines };
}

function extractDaemonPreferencesSection(input: string, messageId?: string): string {
  const section = findSection(input, 'preferences', messageId);
  if (section) return section.rest.split(/\r?\n(?=\[chat=)/, 1)[0]!;
  return messageId === undefined && input.includes('<memory') ? input : '';
}

/** Returns the daemon's tasks in the input of a model run. */
export function extractDaemonTasksSection(text: string): string | undefined {
  const header = /^\[daemon tasks[^\]]*\].*/m.exec(text);
  if (!header) return undefined;
  const rest = text.slice(header.index + header[0].length);
  const nextSection = rest.search(/\n(?:\[daemon|\[chat=|<memory)/);
  const section = header[0] + (nextSection < 0 ? rest : rest.slice(0, nextSection));
  return shortened(section.trim(), TASKS_SECTION_CHARS);
}

/** Returns one item per heading. Text before the first heading gets a default title. */
function parsePreferenceMemoryBlocks(text: string): PreferenceMemoryItem[] {
  const items: PreferenceMemoryItem[] = [];
  for (const [, attributes = '', body = ''] of text.matchAll(
    /<memory\b([^>]*)>([\s\S]*?)(?:<\/memory>|$)/gi,
  )) {
    const quoted = /\bwho\s*=\s*(?:"([^"]*)"|'([^']*)')/i.exec(attributes);
    const who = (quoted?.[1] ?? quoted?.[2])?.trim() || OWNER;
    for (const section of body.trim().split(/^(?=#{2,3}\s)/m)) {
      if (/^#{2,3}\s/.test(section)) {
        const [heading = '', ...rest] = section.split('\n');
        const title = heading.replace(/^#+/, '').trim();
        if (title) items.push({ title, content: rest.join('\n').trim(), who });
      } else if (section.trim() && items.length === 0) {
        items.push({ title: who === OWNER ? '主人常驻偏好' : `${who} 偏好`, content: section.trim(), who });
      }
    }
  }
  return items;
}

function findRun(
  { activities, inboundSeq, messageId }: AnsweredMessage,
  runs: readonly HarnessActivityRow[],
): HarnessActivityRow | undefined {
  return (
    activities.find(({ kind }) => kind === 'agent.turn_started') ??
    activities.find(({ kind }) => kind === 'agent.steered') ??
    runs.find(({ detail_json }) => {
      const { inboundSeqs, input } = safeParseJsonObject(detail_json);
      return (
        (Array.isArray(inboundSeqs) && inboundSeqs.includes(inboundSeq)) ||
        (messageId && typeof input === 'string' && namesMessage(input, messageId))
      );
    })
  );
}

/**
 * A section begins with "[daemon NAME …]" at the start of a line. Without an id the first section is
 * returned.
 */
function findSection(
  input: string,
  name: 'context' | 'preferences',
  messageId?: string,
): { header: string; rest: string } | undefined {
  for (const match of input.matchAll(new RegExp(`^\\[(daemon ${name}\\b[^\\]]*)\\]`, 'gm'))) {
    const header = match[1]!;
    if (messageId === undefined || namesMessage(header, messageId)) {
      return { header: header.trim(), rest: input.slice(match.index + match[0].length) };
    }
  }
  return undefined;
}

/** Matches whole ids only: "message_id=m1" must not match the id "m". */
function namesMessage(text: string, messageId: string): boolean {
  const mentions = text.split('message_id=').slice(1);
  return mentions.some((rest) => rest.startsWith(messageId) && !/^[\w-]/.test(rest.slice(messageId.length)));
}

function shortened(text: string, maxChars: number): string {
  return text.length > maxChars ? `${text.slice(0, maxChars)}…` : text;
}
