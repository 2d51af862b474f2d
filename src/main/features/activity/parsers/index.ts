import { agentDisplayName } from '@shared/agent-names';
import { type AgentId, isKnownAgent } from '@shared/agents';
import { parseAntigravitySessionJsonl } from './antigravity';
import { parseClaudeSessionJsonl } from './claude-code';
import { parseCodebuddySessionJsonl } from './codebuddy';
import { parseCodexSessionJsonl } from './codex';
import { parseCopilotSessionJsonl } from './copilot';
import { parseCursorSessionJsonl } from './cursor';
import { parseDshSessionJsonl } from './dsh';
import { parseHermesSessionJsonl } from './hermes';
import { parseKimicodeSessionJsonl } from './kimicode';
import { parseOpenclawSessionJsonl } from './openclaw';
import { parseOpenCodeBundle } from './opencode';
import { parsePiSessionJsonl } from './pi';
import { parseQoderSessionJsonl } from './qoder';
import type { SessionParser } from './session-parse-input';
import { parseZcodeSessionJsonl } from './zcode';

/** The log parser of each agent, or null if it has no logs of its own or uses one of the common forms. */
const SESSION_PARSERS: Readonly<Record<AgentId, SessionParser | null>> = {
  antigravity: parseAntigravitySessionJsonl,
  'claude-code': parseClaudeSessionJsonl,
  codebuddy: parseCodebuddySessionJsonl,
  codex: parseCodexSessionJsonl,
  copilot: parseCopilotSessionJsonl,
  cursor: parseCursorSessionJsonl,
  dsh: parseDshSessionJsonl,
  'dsh-desktop': null,
  hermes: parseHermesSessionJsonl,
  hollowmere: null,
  kimicode: parseKimicodeSessionJsonl,
  mosk: null,
  'mosk-cn': null,
  'mosk-cli': inTheNameOf('mosk-cli', parseCodexSessionJsonl),
  openclaw: null,
  opencode: parseOpenCodeBundle,
  pi: parsePiSessionJsonl,
  qoder: parseQoderSessionJsonl,
  'quorindale-cli': null,
  workbuddy: inTheNameOf('workbuddy', parseCodebuddySessionJsonl),
  zcode: parseZcodeSessionJsonl,
};

/** The formats that OpenClaw has used. They are tried for any agent without a parser of its own. */
const COMMON_FORMS = [parseClaudeSessionJsonl, parseOpenclawSessionJsonl, parseCodexSessionJsonl];

export function sessionParserOf(agentId: string): SessionParser {
  const own = isKnownAgent(agentId) && SESSION_PARSERS[agentId];
  if (own) return own;
  return inTheNameOf(agentId, (input) => {
    for (const parse of COMMON_FORMS) {
      const detail = parse(input);
      if (detail) return detail;
    }
    return null;
  });
}

function inTheNameOf(agentId: string, parse: SessionParser): SessionParser {
  return (input) => {
    const detail = parse({ ...input, agentId });
    const names = { agentId, agentName: agentDisplayName(agentId) };
    return detail && { ...detail, summary: { ...detail.summary, ...names } };
  };
}
