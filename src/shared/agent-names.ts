/** "agents" is the skills folder that all agents share, "quorindale-cli" the product's own tool. */
export const KNOWN_AGENT_DISPLAY_NAMES: Readonly<Record<string, string>> = {
  agents: '共享 Agents',
  antigravity: 'Antigravity',
  'claude-code': 'Claude Code',
  codebuddy: 'CodeBuddy',
  codex: 'Codex',
  copilot: 'GitHub Copilot',
  cursor: 'Cursor',
  dsh: 'DeepSeek Harness',
  'dsh-desktop': 'DeepSeek Harness Desktop',
  hermes: 'Hermes Agent',
  kimicode: 'Kimi Code',
  openclaw: 'OpenClaw',
  opencode: 'OpenCode',
  'quorindale-cli': 'Quorindale CLI',
  pi: 'pi Coding Agent',
  qoder: 'Qoder CLI',
  hollowmere: 'Quorindale Hollowmere',
  mosk: 'MOSK / MOSK CN',
  'mosk-cli': 'MoskCode CLI 2.0',
  'mosk-cn': 'MOSK CN',
  workbuddy: 'WorkBuddy',
  zcode: 'ZCode',
};

/** Returns the name that came with a record, else the known one, else the id. */
export function agentDisplayName(agentId: string, ownName?: string): string {
  return (
    ownName?.trim() ||
    (Object.hasOwn(KNOWN_AGENT_DISPLAY_NAMES, agentId) && KNOWN_AGENT_DISPLAY_NAMES[agentId]) ||
    agentId
  );
}
