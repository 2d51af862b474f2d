import type { DelegatedTask, HollowmereTurnInfo } from '@shared/hollowmere';
import type { SessionTurn } from '@shared/sessions';
import { fieldsOf, textField } from '@shared/untyped-input';
import { safeParseJsonObject } from '../parsers/shared/json-text';
import { withoutRepeatedUris } from '../parsers/shared/memory-uris';
import { extractQuerySummary } from '../parsers/shared/prompt-text';
import type { ChatSourceRow, HarnessActivityRow, KxSessionSyncRow } from './bundle';
import { extractSenderName, resolveChatLabel } from './chat-names';
import type { Exchange } from './exchanges';
import { parseHollowmereInjectedContext } from './injected-context';
import { toIsoFromMs } from './journal-times';
import { readMemoryAttachments } from './memory-attachments';
import { parseKxMcpCallsForInbound } from './tools/tool-calls';
import { resolveTurnSyncStage } from './turn-sync';

/** Data shared by all turns of one view. */
export interface ViewFacts {
  instanceName: string;
  chatSources: ReadonlyMap<string, ChatSourceRow>;
  syncByEpoch: ReadonlyMap<number, KxSessionSyncRow>;
  /**
   * Tool call completions and model runs of the whole view, since they may be logged under another message.
   */
  completions: readonly HarnessActivityRow[];
  runs: readonly HarnessActivityRow[];
}

export type HollowmereTurn = SessionTurn & { hollowmere: HollowmereTurnInfo };

export function harnessTurn(exchange: Exchange, turnIndex: number, view: ViewFacts): HollowmereTurn {
  const { inbound, replies, activities } = exchange;
  const detail = safeParseJsonObject(inbound.detail_json);
  const event = fieldsOf(detail.event);
  const chatId = inbound.chat_id ?? textField(event, 'chatId') ?? '';
  const chatSource = view.chatSources.get(chatId);
  const chatType = textField(event, 'chatType') || chatSource?.chat_type || '';
  const attachments = readMemoryAttachments(activities);
  const senderName = extractSenderName(inbound, detail, attachments.from);

  const startedAt = toIsoFromMs(inbound.at_ms, new Date().toISOString());
  const toIso = (rawTime: number) => toIsoFromMs(rawTime, startedAt);
  const { mcpCalls, mcpRecalledItems, mcpWriteChanges } = parseKxMcpCallsForInbound(
    activities,
    toIso,
    view.completions,
  );
  const userPrompt = inbound.text.trim();
  const lastReply = replies.at(-1);
  const assistantReply = replies
    .map(({ text }) => text.trim())
    .filter(Boolean)
    .join('\n\n---\n\n');
  const delegatedTasks = activities.filter(({ kind }) => kind === 'task.created').map(delegatedTask);
  const silence = activities.findLast(({ kind }) => kind === 'delivery.silent');
  const silentReason = silence && (silence.summary.trim() || '本轮选择保持沉默');
  const sync = view.syncByEpoch.get(inbound.epoch);
  const { syncStage, archivedAt } = resolveTurnSyncStage(lastReply?.seq ?? inbound.seq, sync);

  return {
    turnIndex,
    userPrompt,
    assistantReply,
    startedAt,
    completedAt: lastReply && toIso(lastReply.at_ms),
    searchQuery: extractQuerySummary(userPrompt),
    recalledItems: withoutRepeatedUris([...attachments.recalledItems, ...mcpRecalledItems]),
    injectedFullText: attachments.summary,
    injectedChars: attachments.summary.length,
    execCommandCount: mcpCalls.length,
    subagentCount: delegatedTasks.length,
    subagentNames: delegatedTasks.map(({ id }) => id),
    commit: {
      committed: syncStage === 'archived',
      hookCommitted: syncStage === 'archived',
      captureRecorded: syncStage !== 'pending',
      syncedToCurrentTarget: syncStage !== 'pending',
      committedAt: archivedAt,
      remoteSessionId: sync?.session_id || undefined,
      changes: mcpWriteChanges,
      experience: null,
    },
    hollowmere: {
      instanceName: view.instanceName,
      journalSeq: inbound.seq,
      inboundSeq: inbound.inbound_seq ?? undefined,
      epoch: inbound.epoch,
      chatId,
      chatType,
      chatName: resolveChatLabel(chatId, chatSource, chatType, senderName),
      source: textField(event, 'source') || textField(detail, 'source') || 'skiv',
      senderName,
      ownerPrefFiles: attachments.ownerPrefFiles,
      senderPrefFiles: attachments.senderPrefFiles,
      autoRecallStatus: attachments.autoRecallStatus,
      mcpCalls,
      injectedContext: parseHollowmereInjectedContext(
        { ...attachments, activities, inboundSeq: inbound.inbound_seq, messageId: inbound.message_id },
        view.runs,
      ),
      delegatedTasks: delegatedTasks.length > 0 ? delegatedTasks : undefined,
      silentReason,
      outcome: outcomeOf(assistantReply, delegatedTasks, silentReason),
      syncStage,
      archivedAt,
      kxSessionId: sync?.session_id || undefined,
      kxSessionUri: sync?.uri ?? undefined,
    },
  };
}

function delegatedTask({ id: activityId, detail_json, summary, title }: HarnessActivityRow): DelegatedTask {
  const id = textField(safeParseJsonObject(detail_json), 'task') || `task-${activityId}`;
  const name = summary.startsWith(id) ? summary.slice(id.length) : summary;
  return { id, title: name.trim() || title };
}

function outcomeOf(
  reply: string,
  tasks: readonly DelegatedTask[],
  silentReason: string | undefined,
): HollowmereTurnInfo['outcome'] {
  if (reply) return 'replied';
  if (tasks.length > 0) return 'delegated';
  return silentReason ? 'silent' : 'pending';
}
