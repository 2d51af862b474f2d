/*
 * Builds the session detail of one view, a chat or an epoch, from the rows in its bundle. Bundles
 * sent as text are parsed and checked first, then take the same path as local ones. Messages and
 * replies are grouped into exchanges, each becomes a turn with the help of shared lookups, and the
 * turns are then counted and searched for the session's own facts. The session info must be built
 * before the summary, which takes its title and committed state from it.
 */
import { buildHollowmereDbUri, type HollowmereSessionInfo } from '@shared/hollowmere';
import type { SessionDetail, SessionSummary } from '@shared/sessions';
import type { SessionParseInput } from '../parsers/session-parse-input';
import { safeParseJsonObject } from '../parsers/shared/json-text';
import {
  type HollowmereSessionBundle,
  type KxSessionSyncRow,
  MAX_TURNS_PER_VIEW,
  readBundle,
} from './bundle';
import { resolveChatLabel, UNKNOWN_SENDER } from './chat-names';
import { exchangesOf } from './exchanges';
import { toIsoFromMs } from './journal-times';
import { type HollowmereTurn, harnessTurn, type ViewFacts } from './turn';

/**
 * Limits only the raw preview lines, which start from the first turn kept. The detail still holds
 * the other turns.
 */
const MAX_PREVIEW_TURNS = 48;
const PREVIEW_PROMPT_CHARS = 90;

/** Returns null when the view has no messages. */
export function parseHollowmereSessionBundle(bundle: HollowmereSessionBundle): SessionDetail | null {
  // Gathers once what each turn may need to look up. If two rows share a chat id or an epoch, the
  // later row wins in its map.
  const view: ViewFacts = {
    instanceName: bundle.instanceName,
    chatSources: new Map(bundle.chatSources.map((source) => [source.chat_id, source])),
    syncByEpoch: new Map(bundle.syncRows.map((row) => [row.epoch, row])),
    completions: bundle.activities.filter(({ kind }) => kind === 'agent.tool_completed'),
    runs: bundle.activities.filter(({ kind }) => kind === 'agent.turn_started' || kind === 'agent.steered'),
  };
  // Keeps the end of the list when there are too many exchanges. Numbering starts after the cut,
  // so the first turn kept is number 1 whatever its place in the whole view.
  const turns = exchangesOf(bundle)
    .slice(-MAX_TURNS_PER_VIEW)
    .map((exchange, index) => harnessTurn(exchange, index + 1, view));
  // Must come before the summary is built, which reads the first and last turn without a check.
  if (turns.length === 0) return null;

  // Epoch 0 counts as unknown here, so turns with epochs 6, 7 and 0 give 7. If no turn has another
  // epoch, the session's epoch is 0.
  const epoch = turns.findLast(({ hollowmere }) => hollowmere.epoch !== 0)?.hollowmere.epoch ?? 0;
  const sync = view.syncByEpoch.get(epoch);
  const info = sessionInfo(bundle, turns, epoch, sync);
  return {
    summary: sessionSummary(bundle, turns, info),
    turns,
    sessionStart: null,
    rawPreviewLines: [
      `instance=${bundle.instanceName} view=${bundle.viewMode} target=${bundle.target} ` +
        `kx_session=${sync?.session_id || '-'} uri=${sync?.uri || '-'}`,
      ...turns.slice(0, MAX_PREVIEW_TURNS).map(previewLine),
    ],
  };
}

/** Parses a view that another machine sent as JSON. */
export function parseHollowmereBundleText({ jsonlText }: SessionParseInput): SessionDetail | null {
  // Text that doesn't yield a bundle gives null, the same result as a view without messages.
  const bundle = readBundle(safeParseJsonObject(jsonlText));
  return bundle ? parseHollowmereSessionBundle(bundle) : null;
}

/**
 * Derives the session's facts from its turns, since the bundle holds no row for the session as a
 * whole. The sync ids and archive time come from the row of the chosen epoch alone, while the
 * three counts cover the turns of all epochs in view.
 */
function sessionInfo(
  { instanceName, viewMode, target, availableEpochs, chatSources }: HollowmereSessionBundle,
  turns: readonly HollowmereTurn[],
  epoch: number,
  sync: KxSessionSyncRow | undefined,
): HollowmereSessionInfo {
  const infos = turns.map(({ hollowmere }) => hollowmere);
  const count = (stage: string) => infos.filter(({ syncStage }) => syncStage === stage).length;
  // Takes the first turn that knows the chat type, as single turns may lack it.
  const chatType = infos.find((info) => info.chatType)?.chatType;
  // Skips the placeholder for unknown senders so that it can't become part of a chat's name.
  const sender = infos.find(({ senderName }) => senderName !== UNKNOWN_SENDER)?.senderName ?? '';
  const chatSource = chatSources.find(({ chat_id }) => chat_id === target);
  // If the bundle lists no epochs, the current one stands in, unless it is 0. The chat's id and
  // name are set in a chat view only, and the summary relies on a missing name to choose the epoch
  // title.
  return {
    instanceName,
    viewMode,
    epoch,
    availableEpochs: availableEpochs.length > 0 || epoch === 0 ? availableEpochs : [epoch],
    ...(viewMode === 'chat' && {
      chatId: target,
      chatName: resolveChatLabel(target, chatSource, chatType ?? '', sender),
    }),
    chatType,
    source: infos.find((info) => info.source)?.source,
    kxSessionId: sync?.session_id || undefined,
    kxSessionUri: sync?.uri ?? undefined,
    archivedAt: toIsoFromMs(sync?.archived_at_ms, '') || undefined,
    archivedCount: count('archived'),
    syncedCount: count('synced'),
    pendingCount: count('pending'),
  };
}

function sessionSummary(
  { instanceName, viewMode, target, sourceFilePath }: HollowmereSessionBundle,
  turns: readonly HollowmereTurn[],
  info: HollowmereSessionInfo,
): SessionSummary {
  const latest = turns.at(-1)!;
  const changes = turns.flatMap(({ commit }) => commit.changes);
  // Synced turns count as committed along with archived ones, because only the pending count is
  // tested. The title falls back to the epoch form when `chatName` is absent, which is the case in
  // an epoch view.
  return {
    id: buildHollowmereDbUri(instanceName, viewMode, target),
    agentId: 'hollowmere',
    agentName: 'Quorindale Hollowmere',
    title: info.chatName ?? `Epoch #${target} 全局时间线`,
    projectName: `Hollowmere · ${instanceName}`,
    cwd: '',
    sourceFilePath,
    startedAt: turns[0]!.startedAt,
    updatedAt: latest.completedAt ?? latest.startedAt,
    committed: info.pendingCount === 0,
    recalledCount: turns.reduce((sum, { recalledItems }) => sum + recalledItems.length, 0),
    addedCount: changes.filter(({ op }) => op === 'add').length,
    updatedCount: changes.filter(({ op }) => op === 'update').length,
    hasExperience: false,
    strategyId: 'hollowmere-daemon',
    hollowmere: info,
  };
}

/**
 * Puts one turn on one line, with `-` for a missing message number or chat. The tool list is added
 * only if there were calls.
 */
function previewLine({ userPrompt, hollowmere: info }: HollowmereTurn): string {
  // A duration of 0 is left out like a missing one, so the call shows its name alone.
  const calls = info.mcpCalls.map(({ toolName, durationMs }) =>
    durationMs ? `${toolName}(${durationMs}ms)` : toolName,
  );
  // Each newline becomes one space, so the prompt stays within its 90 characters although it is
  // cut first.
  const prompt = userPrompt.slice(0, PREVIEW_PROMPT_CHARS).replaceAll('\n', ' ');
  return (
    `[seq=${info.journalSeq} epoch=${info.epoch} inbound=${info.inboundSeq ?? '-'} ` +
    `chat=${info.chatId || '-'} sync=${info.syncStage}] ${info.senderName}: ${prompt} -> ${info.outcome}` +
    (calls.length > 0 ? ` mcp=[${calls.join(',')}]` : '')
  );
}
