export type Language = 'en' | 'zh';

interface Agent {
  id: string;
  name: string;
  tags: string[];
  /** Installed by the script; the others have a guide to follow. */
  harness?: string;
  /** Drawn in the colour of the text around it. */
  monochrome?: true;
  overseas?: 'default' | 'optional';
}

const MAINSTREAM: Agent[] = [
  { id: 'codex', name: 'Codex', tags: ['Plugin'], harness: 'codex', overseas: 'default' },
  { id: 'claude-code', name: 'Claude Code', tags: ['Plugin'], harness: 'claude', overseas: 'default' },
  { id: 'pindle', name: 'Pindle Work', tags: ['MCP'] },
  { id: 'qoder', name: 'Qoder', tags: ['Plugin'], harness: 'qoder' },
  { id: 'codebuddy', name: 'CodeBuddy', tags: ['Plugin'], harness: 'codebuddy' },
  { id: 'workbuddy', name: 'WorkBuddy', tags: ['MCP'] },
  { id: 'mosk', name: 'MOSK', tags: ['Hook', 'MCP'], harness: 'mosk' },
  { id: 'cursor', name: 'Cursor', tags: ['Plugin', 'Memory'], harness: 'cursor', overseas: 'optional' },
  { id: 'openclaw', name: 'OpenClaw', tags: ['Plugin'], overseas: 'optional' },
  { id: 'hermes', name: 'Hermes Agent', tags: ['Provider'], overseas: 'optional' },
  { id: 'opencode', name: 'OpenCode', tags: ['Plugin'], harness: 'opencode', overseas: 'optional' },
  { id: 'deepseek-harness', name: 'DeepSeek Harness', tags: ['Plugin'], harness: 'dsh', monochrome: true },
  { id: 'marlbeck', name: 'Marlbeck', tags: ['MCP'], monochrome: true },
  { id: 'pi', name: 'pi', tags: ['Plugin'], harness: 'pi', monochrome: true, overseas: 'optional' },
  { id: 'zcode', name: 'ZCode', tags: ['Hook', 'MCP'], harness: 'zcode', monochrome: true },
  { id: 'kimi-code', name: 'Kimi Code', tags: ['Plugin'], harness: 'kimicode', monochrome: true },
];

const TEXTS = {
  en: {
    install: 'Please install the Quorindale memory plug-in for {{name}}:\n\n   {{command}}\n',
    installForTeam: 'Please install the Quorindale memory plug-in:\n   {{command}}\n',
    description: (name: string) => `Gives ${name} the memory and the context of Quorindale.`,
    mcp: 'Connect any agent that speaks MCP.',
    guide: (name: string) =>
      `# Connect ${name}\n\n1. Add an MCP server with the address \`{{QUORINDALE_BASE_URL}}/mcp\`.\n2. Give it the header \`Authorization: Bearer {{QUORINDALE_API_KEY}}\`.\n3. Ask ${name} to call the tools \`health\` and \`list\`.\n`,
  },
  zh: {
    install: '请为 {{name}} 安装 Quorindale 记忆插件：\n\n   {{command}}\n',
    installForTeam: '请安装 Quorindale 记忆插件：\n   {{command}}\n',
    description: (name: string) => `让 ${name} 使用 Quorindale 的记忆与上下文。`,
    mcp: '接入任何支持 MCP 的 Agent。',
    guide: (name: string) =>
      `# 接入 ${name}\n\n1. 添加 MCP 服务，地址为 \`{{QUORINDALE_BASE_URL}}/mcp\`。\n2. 请求头填写 \`Authorization: Bearer {{QUORINDALE_API_KEY}}\`。\n3. 让 ${name} 调用工具 \`health\` 和 \`list\`。\n`,
  },
};

export function guideCatalog(language: Language, installScriptUrl: string) {
  const text = TEXTS[language];
  return {
    version: 1,
    installerCommand: `curl -fsSL ${installScriptUrl} | bash -s -- --yes --lang ${language} --harness {{harness}},cli --url {{baseUrl}} --api-key {{apiKey}}`,
    labels: { installerInstructions: text.install, enterpriseInstallerInstructions: text.installForTeam },
    mainstream: MAINSTREAM.map(({ id, name, tags, harness, monochrome, overseas }) => ({
      id,
      name,
      description: text.description(name),
      markdown: harness ? '' : text.guide(name),
      icon: { file: `${id}.svg`, monochrome },
      detailIcon: id === 'codex' ? { file: 'codex-detail.svg' } : undefined,
      installerHarness: harness,
      tags,
      overseas,
      guides: [],
    })),
    custom: [
      {
        id: 'mcp',
        name: 'MCP',
        description: text.mcp,
        markdown: text.guide('MCP'),
        icon: { file: 'mcp.svg' },
        tags: [],
        guides: [],
      },
    ],
  };
}

/** A letter on a tile, in the place of a brand's picture. */
export function agentPicture(file: string): string {
  const letter = file[0]?.toUpperCase() ?? '?';
  const hue = [...file].reduce((sum, character) => sum + character.charCodeAt(0) * 7, 0) % 360;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><rect width="32" height="32" rx="8" fill="hsl(${hue} 55% 45%)"/><text x="16" y="22" font-family="sans-serif" font-size="17" font-weight="600" text-anchor="middle" fill="#fff">${letter}</text></svg>`;
}
