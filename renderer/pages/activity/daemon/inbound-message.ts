/*
 * Condenses the inbound half of a turn into counts and ready-made texts, so that the message, the
 * bridge and the card agree on what happened. `describeInbound` gathers the counts once and lets
 * small helpers choose the hint and the title from them. `inboundContextSummary` works separately
 * on the harness data, because it describes what the log holds rather than only how many files
 * were injected.
 */
import { groupMcpCalls } from '@renderer/pages/activity/mcp/mcp-calls';
import type { HollowmereTurnInfo, InjectedDaemonContext, McpCallRecord } from '@shared/hollowmere';
import type { SessionTurn } from '@shared/sessions';

/** The context that the daemon injected for a message, and the model's look-ups. */
export interface InboundMessage {
  ownerPrefFiles: number;
  senderPrefFiles: number;
  chatLines: number;
  kxReadCalls: McpCallRecord[];
  hits: number;
  /**
   * Also true for logged preferences or a task summary alone, neither of which `contextParts`
   * mentions.
   */
  hasContext: boolean;
  /** A summary of the context's parts. May be empty. */
  contextParts: string;
  /** Shown below the message. */
  hint: string;
  cardTitle: string;
}

export function describeInbound({ hollowmere, recalledItems }: SessionTurn): InboundMessage {
  // A turn without harness data is read as one with zero files and no calls, so the result is
  // complete for it as well.
  const { ownerPrefFiles = 0, senderPrefFiles = 0, injectedContext, mcpCalls } = hollowmere ?? {};
  const chatLines = injectedContext?.recentChatLines.length ?? 0;
  const { kxReadCalls } = groupMcpCalls(mcpCalls);
  const reads = kxReadCalls.length;
  const hits = recalledItems.length;
  const hasPreferences = ownerPrefFiles > 0 || senderPrefFiles > 0;
  const hasContext =
    hasPreferences ||
    chatLines > 0 ||
    Boolean(injectedContext?.preferences.length || injectedContext?.tasksSummary);
  return {
    ownerPrefFiles,
    senderPrefFiles,
    chatLines,
    kxReadCalls,
    hits,
    hasContext,
    contextParts: join(
      ownerPrefFiles > 0 && `主人偏好 ${ownerPrefFiles} 份`,
      senderPrefFiles > 0 && `发言人偏好 ${senderPrefFiles} 份`,
      chatLines > 0 && `对话上下文 ${chatLines} 条`,
    ),
    hint: inboundHint(hasPreferences, reads),
    cardTitle: inboundTitle(hasContext, reads, hits),
  };
}

/**
 * Preferences alone decide whether the hint speaks of injection; recent chat lines or tasks do not
 * change it.
 */
function inboundHint(hasPreferences: boolean, reads: number): string {
  if (reads > 0) {
    const search = `模型主动发起 ${reads} 次 Quorindale MCP 检索`;
    return hasPreferences ? `Daemon 注入上下文，${search}` : search;
  }
  return hasPreferences ? 'Daemon 已按发言人身份注入常驻偏好' : '常规对话入站，无额外记忆检索';
}

/**
 * The order sets the priority: 2 hits from 1 search are titled '命中 2 条', and the number of
 * searches appears only without hits.
 */
function inboundTitle(hasContext: boolean, reads: number, hits: number): string {
  if (hits > 0) return `上下文注入与 KX MCP 检索（命中 ${hits} 条）`;
  if (reads > 0) return `上下文注入与 KX MCP 检索（${reads} 次）`;
  return hasContext ? 'Daemon 入站上下文注入' : '记忆检索与上下文注入';
}

type ContextInput = Pick<HollowmereTurnInfo, 'ownerPrefFiles' | 'senderPrefFiles'> & {
  injectedContext?: InjectedDaemonContext;
};

/** Summarises the injected context. The log may contain only some of the preferences. */
export function inboundContextSummary({
  ownerPrefFiles,
  senderPrefFiles,
  injectedContext,
}: ContextInput): string {
  const files = ownerPrefFiles + senderPrefFiles;
  const preferences = injectedContext?.preferences.length ?? 0;
  const chatLines = injectedContext?.recentChatLines.length ?? 0;
  // The flag alone is not enough. With 5 files and 2 logged entries a cut log reads '2/5 项', but
  // with 2 files and 2 entries nothing is missing and the plain count is used.
  const isCut = files > preferences && injectedContext?.truncated;
  const logged = isCut ? `常驻偏好 ${preferences}/${files} 项（日志截断）` : `常驻偏好 ${preferences} 项`;
  // The file count stands in only when no preference was logged: 5 files and 0 entries give '常驻偏好
  // 5 份', even for a cut log.
  const summary = join(
    preferences > 0 ? logged : files > 0 && `常驻偏好 ${files} 份`,
    chatLines > 0 && `近期对话 ${chatLines} 条`,
    injectedContext?.tasksSummary && '活跃任务上下文',
  );
  return summary || '已装配入站上下文';
}

/**
 * Drops false, undefined and empty parts, so callers can pass conditions inline without leaving
 * stray separators. The result is empty if nothing remains.
 */
const join = (...parts: (string | false | undefined)[]): string => parts.filter(Boolean).join(' · ');
