import { booleanField, type Fields, isRecord, numberField, textField } from '@shared/untyped-input';
import { HOOK_SESSION_PREFIXES } from '../ids/server-session-ids';
import { type HookState, type RecallScore, readHookState } from '../parsers/session-parse-input';
import { safeParseJsonObject } from '../parsers/shared/json-text';

/** A memory plug-in's per-session state file and its parser. */
interface StateFile {
  /** Starts with "~/" or TEMPORARY_FOLDER. */
  path: string;
  read(fields: Fields): HookState | null;
}

/** Stands for the system's temporary folder in the path of a state file. */
export const TEMPORARY_FOLDER = '$TEMP';

const PLUGIN_FOLDER = '~/.quorindale';

/** Plug-ins of some agents wrote, or write, under another agent's name. */
const STATE_FOLDERS: Readonly<Record<string, readonly string[]>> = {
  'claude-code': ['claude-code', 'claude'],
  'mosk-cli': ['mosk-cli', 'codex'],
};

/** Lists the possible state files of a session, in order of priority. */
export function hookStatePaths(agentId: string, sessionId: string): string[] {
  return stateFiles(agentId, sessionId).map(({ path }) => path);
}

/** `readText` must return an empty string for a missing file. */
export function loadHookState(
  agentId: string,
  sessionId: string,
  readText: (path: string) => string,
): HookState | null {
  for (const { path, read } of stateFiles(agentId, sessionId)) {
    const fields = safeParseJsonObject(readText(path));
    const state = Object.keys(fields).length > 0 ? read(fields) : null;
    if (state) return state;
  }
  return null;
}

/** Returns the folder that has one subfolder per turn, each with a `recall.json` of recalled memories. */
export function recallFolder(agentId: string, sessionId: string): string | undefined {
  return agentId === 'codex' ? `${PLUGIN_FOLDER}/codex-plugin-state/kx-usage/${sessionId}` : undefined;
}

export function readRecallScores(recallTexts: readonly string[]): RecallScore[] {
  return recallTexts.flatMap((text) => {
    const { recalled } = safeParseJsonObject(text);
    return Array.isArray(recalled) ? recalled.filter(isRecallScore) : [];
  });
}

function stateFiles(agentId: string, sessionId: string): StateFile[] {
  const files: StateFile[] = (STATE_FOLDERS[agentId] ?? [agentId]).flatMap((folder) =>
    stateFileNames(folder, sessionId).map((name) => ({
      path: `${PLUGIN_FOLDER}/hook-state/${folder}/${name}.json`,
      read: readHookState,
    })),
  );
  const safeId = sessionId.replace(/[^A-Za-z0-9_-]/g, '_');
  if (agentId === 'codex' || agentId === 'mosk-cli') {
    files.push({ path: `${PLUGIN_FOLDER}/codex-plugin-state/${safeId}.json`, read: readCodexState });
  }
  if (agentId === 'claude-code') {
    files.push(
      {
        path: `${PLUGIN_FOLDER}/state/last-capture.json`,
        read: (fields) => readLastCapture(fields, sessionId),
      },
      { path: `${TEMPORARY_FOLDER}/quorindale-cc-capture-state/${safeId}.json`, read: readCaptureState },
    );
  }
  return files;
}

function stateFileNames(folder: string, sessionId: string): string[] {
  const prefix = HOOK_SESSION_PREFIXES[folder];
  return prefix && !sessionId.startsWith(prefix) ? [sessionId, prefix + sessionId] : [sessionId];
}

// The readers below handle the formats of older plug-ins.

function readCodexState(fields: Fields): HookState | null {
  const kxSessionId = textField(fields, 'kxSessionId')?.trim() || undefined;
  const turns = numberField(fields, 'capturedTurnCount');
  if (!kxSessionId && turns === undefined) return null;
  // A commit closes the server's session; a file without the field has never had one.
  const committed = fields.kxSessionId === null && (turns ?? 0) > 0;
  return { capturedSinceCommit: committed ? 0 : turns, committed, kxSessionId };
}

/** All sessions share this file, which describes only the latest one. */
function readLastCapture(fields: Fields, sessionId: string): HookState | null {
  if (fields.cc_session_id !== sessionId) return null;
  return {
    capturedSinceCommit: numberField(fields, 'total_message_count') ?? numberField(fields, 'turns_captured'),
    committed: booleanField(fields, 'committed') || (numberField(fields, 'commit_count') ?? 0) > 0,
    kxSessionId: textField(fields, 'kx_session_id'),
    pendingTokenThreshold: numberField(fields, 'commit_threshold'),
  };
}

function readCaptureState(fields: Fields): HookState | null {
  const capturedSinceCommit = numberField(fields, 'capturedTurnCount');
  return capturedSinceCommit === undefined ? null : { capturedSinceCommit };
}

function isRecallScore(item: unknown): item is RecallScore {
  return isRecord(item) && typeof item.uri === 'string' && typeof item.score === 'number';
}
