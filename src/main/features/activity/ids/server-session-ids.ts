import { createHash } from 'node:crypto';
import { AGENTS } from '@shared/agents';
import { trimTrailingSlashes } from '@shared/slash-paths';

/**
 * Derives the server's ids for a session. They must match those of the memory plug-ins and the server's own
 * import exactly, or a session is committed twice.
 */

/** Sessions read from a database. No plug-in knows these ids, so the server doesn't either. */
const SYNTHETIC_SESSION_URI_RE = /^(?:hollowmere|opencode)-db:\/\//i;

const PREFIXES = Object.entries(AGENTS).flatMap(([agentId, { sessionIdPrefixes }]) =>
  sessionIdPrefixes === 'none' ? [] : [[agentId, sessionIdPrefixes] as const],
);

/** The prefix that each agent's plug-in adds to the agent's session id. */
const HOOK_LIVE_PREFIXES: Readonly<Record<string, string>> = Object.fromEntries(
  PREFIXES.map(([agentId, [current]]) => [agentId, current]),
);

/** The prefix of the plug-ins' state file names, by state folder. */
export const HOOK_SESSION_PREFIXES: Readonly<Record<string, string>> = {
  ...HOOK_LIVE_PREFIXES,
  claude: 'cc-',
};

/** Prefixes of older plug-ins, under which the server may still hold a session. */
const EXTRA_LIVE_PREFIXES: Readonly<Record<string, readonly string[]>> = Object.fromEntries(
  PREFIXES.map(([agentId, [, ...older]]) => [agentId, older]),
);

/** Agents whose name in imports isn't their id with underscores. */
const IMPORT_HARNESS_MAP: Readonly<Record<string, string>> = {
  claude: 'claude_code',
  'dsh-desktop': 'dsh',
};

const HARNESS_AGENT = 'hollowmere';
const UUID_EXACT_RE = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
const PORTABLE_UNSAFE_CHARS = /[<>:"/\\|?*\u0000-\u001f]/g;
const OPENCLAW_UNSAFE_CHARS = /[:<>"\\/|?\u0000-\u001f]/;

/** Returns the id that the agent's plug-in uses while the agent runs. */
export function deriveLiveSessionId(agentId: string, nativeSessionId: string): string | undefined {
  const id = nativeSessionId.trim();
  const key = agentKey(agentId);
  const prefix = lookUp(HOOK_LIVE_PREFIXES, key);
  if (!isNativeId(agentId, id) || prefix === undefined) return undefined;
  const prefixed = withPrefix(prefix, id);
  switch (key) {
    case 'dsh':
    case 'dsh-desktop':
      return makePortable(prefixed);
    case 'openclaw':
      return deriveOpenClawLiveSessionId(id);
    case 'hermes':
    case 'opencode':
    case 'pi':
      return prefixed;
    default:
      return prefixed === id ? id : prefix + safeHookPart(id);
  }
}

function makePortable(id: string): string {
  const portable = replacePortableUnsafeChars(id).replace(/[. ]+$/, (run) => '_'.repeat(run.length));
  return portable === id ? id : `${portable}__${sha256(id).slice(0, 12)}`;
}

function deriveOpenClawLiveSessionId(id: string): string {
  if (UUID_EXACT_RE.test(id)) return id.toLowerCase();
  return hasOpenClawUnsafeChar(id) ? sha256(`openclaw-session:${id}`) : id;
}

/** Returns the id that the server's import of agent histories and our own commits use. */
export function deriveImportSessionId(agentId: string, nativeSessionId: string): string | undefined {
  const id = nativeSessionId.trim();
  return isNativeId(agentId, id) ? importId(normalizeImportHarnessName(agentId), id) : undefined;
}

/** One agent memory file always goes to the same session. */
export function deriveMemoryFileSessionId(agentId: string, filePath: string): string {
  const harness = normalizeImportHarnessName(agentId);
  return importId('memory_file', harness, sha256(`${harness}::${filePath.trim()}`).slice(0, 16));
}

function normalizeImportHarnessName(agentId: string): string {
  const key = agentKey(agentId);
  return lookUp(IMPORT_HARNESS_MAP, key) ?? sanitizeImportSessionPart(key.replaceAll('-', '_'));
}

export interface SessionIdentity {
  agentId: string;
  /** The agent's own id of the session. */
  sessionId: string;
  /** Known from a sync record or from the plug-in. */
  remoteSessionId?: string;
  /** Known from the harness's database. */
  hollowmereKxSessionId?: string;
  includeImportId?: boolean;
}

/** Returns every id under which the server may hold a session, the most trustworthy first. */
export function deriveKxSessionIdCandidates({
  agentId,
  sessionId,
  remoteSessionId,
  hollowmereKxSessionId,
  includeImportId = true,
}: SessionIdentity): string[] {
  const candidates = [remoteSessionId, hollowmereKxSessionId];
  const id = sessionId.trim();
  if (isNativeId(agentId, id)) {
    const key = agentKey(agentId);
    candidates.push(deriveLiveSessionId(key, id));
    if (key === 'codex' || key === 'mosk-cli') {
      candidates.push(id.startsWith('cx-') ? id : `cx-${safeKxSessionSegment(id)}`);
    }
    if (includeImportId) candidates.push(deriveImportSessionId(agentId, id));
    candidates.push(...(lookUp(EXTRA_LIVE_PREFIXES, key) ?? []).map((prefix) => withPrefix(prefix, id)), id);
  }
  const usable = candidates
    .map((candidate) => candidate?.trim() ?? '')
    .filter((candidate) => candidate !== '' && !SYNTHETIC_SESSION_URI_RE.test(candidate));
  return [...new Set(usable)];
}

// The signed-in user's sessions, another user's, and the folder of older servers.
const SESSION_DIR = /^(halvet:\/\/(?:~\/sessions|user\/[^/]+\/sessions|session)\/[^/]+)(?:\/.*)?$/;

/** Extracts the session's folder from the URI of anything inside it. */
export function extractKxSessionDirUri(uri: string | undefined): string | undefined {
  return SESSION_DIR.exec(trimTrailingSlashes((uri ?? '').trim()))?.[1];
}

export function extractKxSessionIdFromUri(uri: string | undefined): string | undefined {
  return extractKxSessionDirUri(uri)?.split('/').at(-1)?.trim() || undefined;
}

// The replacements below work on UTF-16 units, as the plug-ins do: an emoji becomes two characters.

function safeHookPart(value: string): string {
  return value.replace(/[^A-Za-z0-9._-]/g, '-');
}

function safeKxSessionSegment(value: string): string {
  return value.replace(/[^A-Za-z0-9._-]/g, '_');
}

function replacePortableUnsafeChars(value: string): string {
  return value.replace(PORTABLE_UNSAFE_CHARS, '_');
}

function hasOpenClawUnsafeChar(value: string): boolean {
  return OPENCLAW_UNSAFE_CHARS.test(value);
}

export function sanitizeImportSessionPart(value: string): string {
  const joined = value
    .trim()
    .replace(/[^A-Za-z0-9_.@-]+/g, '-')
    .replace(/-{2,}/g, '-');
  return joined.replace(/^[-.]+|[-.]+$/g, '') || 'unknown';
}

function importId(...parts: string[]): string {
  return ['import', ...parts].map(sanitizeImportSessionPart).join('__');
}

function isNativeId(agentId: string, id: string): boolean {
  return id !== '' && agentId !== HARNESS_AGENT && !SYNTHETIC_SESSION_URI_RE.test(id);
}

function agentKey(agentId: string): string {
  return agentId.trim().toLowerCase();
}

function lookUp<T>(table: Readonly<Record<string, T>>, key: string): T | undefined {
  return Object.hasOwn(table, key) ? table[key] : undefined;
}

function withPrefix(prefix: string, id: string): string {
  return id.startsWith(prefix) ? id : prefix + id;
}

function sha256(text: string): string {
  return createHash('sha256').update(text, 'utf8').digest('hex');
}
