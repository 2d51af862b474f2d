import { basename, dirname } from 'node:path';

/** Stands before the id of a session in OpenCode's database. */
export const OPENCODE_DB_URI_PREFIX = 'opencode-db://';

/** Logs of Antigravity and Kimi Code have one name for all sessions; a folder above carries the id. */
export const ANTIGRAVITY_BRAIN_ID_RE = /[\\/]brain[\\/]([^\\/]+)[\\/]\.system_generated[\\/]logs(?:[\\/]|$)/i;
export const KIMI_SESSION_ID_RE = /[\\/]sessions[\\/][^\\/]+[\\/]([^\\/]+)[\\/]agents(?:[\\/]|$)/i;

export function extractAntigravitySessionId(filePath: string): string {
  return ANTIGRAVITY_BRAIN_ID_RE.exec(filePath)?.[1] ?? logFileName(filePath);
}

export function extractKimiSessionId(filePath: string): string {
  return KIMI_SESSION_ID_RE.exec(filePath)?.[1] ?? logFileName(filePath);
}

export function extractZcodeSessionId(filePath: string): string {
  return logFileName(filePath).replace(/^model-io-/, '');
}

/** Packed logs and those of a session that was reset have a further ending. */
export function logFileName(filePath: string): string {
  return basename(filePath.replace(/(?<=\.jsonl)\.(zst|reset\.[^/\\]+)$/, ''), '.jsonl');
}

export function logFolderName(filePath: string): string {
  return basename(dirname(filePath));
}
