import type { Translated } from './guide-language';

/** The text under each item's title, by item id. */
export const ITEM_DESCRIPTIONS = {
  codex: {
    en: 'Adds persistent cross-session memory to Codex through lifecycle hooks and the Quorindale MCP endpoint.',
    zh: '为 Codex 提供持久化的跨会话（session）记忆。一次安装，即可实现：在用户每次输入前自动召回记忆，每轮对话结束后进行增量捕获，并在上下文压缩（compaction）前将记忆提交给抽取器',
  },
  'claude-code': {
    en: 'Adds long-term memory to Claude Code across projects and sessions. Install once; recall and capture run automatically.',
    zh: '为 Claude Code 添加跨项目、跨会话（session）的长期记忆功能。安装完成后，每轮对话均会自动召回相关记忆并捕获新内容，无需模型主动调用任何工具',
  },
  pindle: {
    en: 'Connect through the built-in connector to give Pindle Work persistent context memory, with automatic recall and capture during conversations.',
    zh: '通过连接器接入，为Pindle工作提供持久化上下文记忆，接入后可在对话中自动召回相关记忆并存储新内容。',
  },
  qoder: {
    en: 'Quorindale gives Qoder CLI memory across sessions by recalling relevant context before each response, capturing new conversation turns, and making past work searchable through MCP.',
    zh: '为 Qoder CLI 提供跨会话记忆，提问时自动召回、回复后保存对话，并支持通过 MCP 主动检索上下文。',
  },
  codebuddy: {
    en: 'In CodeBuddy Code’s interactive terminal, Quorindale recalls relevant context before responding, saves new conversation turns, and lets you search past work through MCP.',
    zh: '为 CodeBuddy Code 提供跨会话记忆，在交互式终端中自动召回、保存对话，并支持通过 MCP 主动检索上下文。',
  },
  workbuddy: {
    en: 'Use MCP tools in WorkBuddy for memory recall and storage, knowledge resource management, and code context retrieval.',
    zh: '通过 MCP 工具，为 WorkBuddy 提供记忆召回与存储、知识资源管理、代码上下文检索等能力。',
  },
  mosk: {
    en: 'Add automatic prompt recall and turn capture to MOSK and MOSK CN through native hooks plus MCP tools.',
    zh: '通过原生 Hook 与 MCP 工具，为 MOSK 和 MOSK CN 提供 prompt 自动召回与回合捕获',
  },
  cursor: {
    en: 'One command installs Cursor lifecycle hooks, MCP tools, rules, and skills for automatic memory recall and capture.',
    zh: '一条命令安装 Cursor 生命周期 Hook、MCP 工具、Rules 与 Skills，实现自动记忆召回和会话捕获',
  },
  openclaw: {
    en: 'Plugin integration for OpenClaw as a context engine, with cross-agent memory and one-command setup through the npm helper.',
    zh: 'Plugin 接入，作为 OpenClaw 的 context engine，支持多 Agent 跨会话记忆与自迭代，通过 npm 安装助手工具一键完成配置',
  },
  hermes: {
    en: 'Long-term memory for Hermes with automatic capture and recall. Connect to Quorindale Service or your own server, or use Quick Local with the external plugin.',
    zh: '为 Hermes 提供长期记忆，自动捕获和召回。连接 Quorindale Service 或自有服务，也可通过外部插件使用 Quick Local。',
  },
  opencode: {
    en: 'Provides one unified OpenCode plugin for repository context, memory tools, session sync, and automatic recall.',
    zh: '提供一个统一 OpenCode 插件，支持仓库上下文、记忆工具、session 同步与自动 recall',
  },
  'deepseek-harness': {
    en: 'Give DeepSeek Harness long-term memory across projects and sessions, with automatic recall, capture, Quorindale tools, and the quorindale-memory skill.',
    zh: '为 DeepSeek Harness 提供跨项目、跨会话的长期记忆；安装后可自动召回相关记忆、捕获新内容，并直接使用 Quorindale 工具与 quorindale-memory 技能，无需额外配置。',
  },
  marlbeck: {
    en: 'Marlbeck can connect through MemoryManager and MCP to automatically write, recall, inject, and manage memory. Enable both methods for the full memory experience.',
    zh: 'Marlbeck 支持通过 MemoryManager 和 MCP 接入，实现记忆的自动写入、召回、注入及管理。建议同时启用两种方式，以获得完整的记忆体验。',
  },
  pi: {
    en: "Give pi cross-session long-term memory with automatic recall, turn capture, and context takeover; the server's MCP tools are registered as native pi tools.",
    zh: '为 pi 提供跨会话长期记忆，自动召回、逐轮捕获并接管上下文；服务端的 MCP 工具注册为 pi 原生工具',
  },
  zcode: {
    en: 'Add automatic profile injection, prompt recall, and turn capture to ZCode through lifecycle hooks plus MCP tools.',
    zh: '通过生命周期 Hook 和 MCP 工具，为 ZCode 提供画像注入、按问题召回和逐轮捕获',
  },
  'kimi-code': {
    en: 'A native Kimi Code plugin for automatic memory recall and turn capture, with Quorindale MCP tools.',
    zh: 'Kimi Code 原生插件，自动召回记忆、捕获对话，并提供 Quorindale MCP 工具',
  },
  mcp: {
    en: 'Connect from any client that supports MCP.',
    zh: '与任意支持 MCP 的客户端接入',
  },
  cli: {
    en: 'Quorindale CLI supports direct installation, configuration and use in the terminal. You can also give the setup instructions to an AI Agent so it learns and remembers CLI usage like a skill.',
    zh: 'Quorindale CLI 支持开发者在终端直接安装、配置和使用，也可以把安装配置指令交给 AI Agent，让它像 skill 一样学会并记住 CLI 用法。',
  },
  api: {
    en: 'Call Quorindale capabilities through the REST API.',
    zh: '标准 REST API，灵活调用所有能力',
  },
  sdk: {
    en: 'Use SDK wrappers for faster and cleaner integration.',
    zh: '多语言 SDK 封装，集成更便捷、高效',
  },
} satisfies Record<string, Translated>;
