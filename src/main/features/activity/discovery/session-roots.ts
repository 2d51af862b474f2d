/** A folder in which an agent stores its logs. The script for other machines searches the same ones. */
export interface SessionRoot {
  agentId: string;
  /** Relative to the home directory. */
  path: string;
  /** How many levels of folders below it are searched. */
  depth: number;
  /** Matches a log's path below the root, including the leading "/". */
  logs: RegExp;
  skippedFolder?: string;
}

/** Smaller files hold no session yet. */
export const MIN_SESSION_BYTES = 200;
/** Only the newest files are indexed. */
export const MAX_INDEXED_FILES_PER_AGENT = 10_000;

const JSONL = /\.jsonl$/i;

export const SESSION_ROOTS: readonly SessionRoot[] = [
  // Codex packs logs that are a week old.
  { agentId: 'codex', path: '.codex/sessions', depth: 4, logs: /\.jsonl(\.zst)?$/i },
  { agentId: 'claude-code', path: '.claude/projects', depth: 2, logs: JSONL },
  { agentId: 'mosk-cli', path: '.mosk/cli/sessions', depth: 4, logs: JSONL },
  { agentId: 'pi', path: '.pi/agent/sessions', depth: 2, logs: JSONL },
  { agentId: 'dsh', path: '.dsh/sessions', depth: 3, logs: /\.jsonl(\.zstd)?$/i },
  { agentId: 'openclaw', path: '.openclaw/agents', depth: 3, logs: JSONL },
  { agentId: 'cursor', path: '.cursor/projects', depth: 3, logs: JSONL },
  { agentId: 'zcode', path: '.zcode/cli/rollout', depth: 2, logs: /\/model-io-[^/]*\.jsonl$/i },
  { agentId: 'codebuddy', path: '.codebuddy/projects', depth: 3, logs: JSONL },
  { agentId: 'workbuddy', path: '.workbuddy/projects', depth: 3, logs: JSONL },
  { agentId: 'kimicode', path: '.kimi-code/sessions', depth: 4, logs: /\/agents\/main\/wire\.jsonl$/i },
  { agentId: 'qoder', path: '.qoder/projects', depth: 2, logs: JSONL, skippedFolder: 'subagents' },
  { agentId: 'qoder', path: '.qoder-cn/projects', depth: 2, logs: JSONL, skippedFolder: 'subagents' },
  { agentId: 'copilot', path: '.copilot/session-state', depth: 2, logs: /\/events\.jsonl$/i },
  { agentId: 'hermes', path: '.hermes/sessions', depth: 2, logs: JSONL },
];
