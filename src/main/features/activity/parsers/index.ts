import { agentDisplayName } from '@shared/agent-names';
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

/** The log parser of each agent. */
const SESSION_PARSERS: Readonly<Record<string, SessionParser>> = {
  antigravity: parseAntigravitySessionJsonl,
  'claude-code': parseClaudeSessionJsonl,
  codebuddy: parseCodebuddySessionJsonl,
  codex: parseCodexSessionJsonl,
  copilot: parseCopilotSessionJsonl,
  cursor: parseCursorSessionJsonl,
  dsh: parseDshSessionJsonl,
  hermes: parseHermesSessionJsonl,
  kimicode: parseKimicodeSessionJsonl,
  'mosk-cli': inTheNameOf('mosk-cli', parseCodexSessionJsonl),
  opencode: parseOpenCodeBundle,
  pi: parsePiSessionJsonl,
  qoder: parseQoderSessionJsonl,
  workbuddy: inTheNameOf('workbuddy', parseCodebuddySessionJsonl),
  zcode: parseZcodeSessionJsonl,
};

/** The formats that OpenClaw has used. They are tried for any agent without a parser of its own. */
const COMMON_FORMS = [parseClaudeSessionJsonl, parseOpenclawSessionJsonl, parseCodexSessionJsonl];

export function sessionParserOf(agentId: string): SessionParser {
  if (Object.hasOwn(SESSION_PARSERS, agentId)) return SESSION_PARSERS[agentId]!;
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
