/** The labels for the hooks of an agent's memory plug-in. "{id}" stands for the server's session id. */
export interface AgentHookSpec {
  sessionStartHook: string;
  sessionStartApi: string;
  recallHook: string;
  recallApi: string;
  captureHook: string;
  captureApi: string;
  commitHook: string;
  commitApi: string;
}

const DEFAULT_AGENT_HOOKS: AgentHookSpec = {
  sessionStartHook: 'SessionStart',
  sessionStartApi: 'GET /api/v1/content/read',
  recallHook: 'UserPromptSubmit',
  recallApi: 'POST /api/v1/search/search',
  captureHook: 'Stop',
  captureApi: 'POST /api/v1/sessions/{id}/messages',
  commitHook: 'Stop / SessionEnd',
  commitApi: 'POST /api/v1/sessions/{id}/commit',
};

const COMPACTING = { commitHook: 'Stop / PreCompact / SessionEnd' };
const SERVER_COMMITS = { commitHook: 'Auto-commit (服务端自动沉淀)' };
const DSH = {
  sessionStartHook: 'session.created',
  recallHook: 'before_prompt',
  captureHook: 'turn_end',
  commitHook: 'session_end',
};

/** Each agent's overrides of the default hooks. */
const AgentIntegrationHooks = new Map<string, Partial<AgentHookSpec>>([
  ['antigravity', { recallHook: 'PreInvocation', ...SERVER_COMMITS }],
  ['claude-code', COMPACTING],
  ['codebuddy', COMPACTING],
  [
    'copilot',
    {
      sessionStartHook: 'sessionStart',
      recallHook: 'userPromptSubmitted',
      captureHook: 'agentStop',
      commitHook: 'agentStop / preCompact / sessionEnd',
    },
  ],
  [
    'cursor',
    {
      sessionStartHook: 'sessionStart',
      recallHook: 'beforeSubmitPrompt',
      captureHook: 'stop',
      commitHook: 'stop / preCompact / sessionEnd',
    },
  ],
  ['dsh', DSH],
  ['dsh-desktop', DSH],
  [
    'hermes',
    {
      sessionStartHook: 'session_start',
      recallHook: 'prefetch',
      captureHook: 'sync_turn',
      commitHook: 'session_end / pre_compact',
    },
  ],
  ['kimicode', { commitHook: 'Stop / PreCompact / SessionEnd / Interrupt' }],
  [
    'openclaw',
    {
      sessionStartHook: 'bootstrap',
      recallHook: 'assemble',
      captureHook: 'afterTurn',
      commitHook: 'compact / session_end',
    },
  ],
  [
    'opencode',
    {
      sessionStartHook: 'session.created',
      recallHook: 'session.prompt',
      captureHook: 'session.execution.succeeded',
      commitHook: 'session.execution.succeeded',
    },
  ],
  [
    'pi',
    {
      sessionStartHook: 'session_start',
      recallHook: 'before_agent_start / context',
      captureHook: 'turn_end',
      commitHook: 'agent_end / session_shutdown',
    },
  ],
  ['qoder', COMPACTING],
  ['mosk', { commitHook: 'Stop / PostCompact' }],
  [
    'workbuddy',
    {
      sessionStartHook: 'MCP / 日志接入',
      recallHook: 'MCP 主动检索',
      recallApi: 'MCP search',
      captureHook: '本地会话解析',
      commitHook: '手动 / 批量沉淀',
    },
  ],
  ['zcode', SERVER_COMMITS],
]);

export const integrationHooksFor = (agentId: string): AgentHookSpec => ({
  ...DEFAULT_AGENT_HOOKS,
  ...AgentIntegrationHooks.get(agentId),
});

/** The terms that the timeline uses for an agent's memory integration. */
export interface PluginMechanism {
  hooks: AgentHookSpec;
  /** The term for a hook. */
  prefix: string;
}
