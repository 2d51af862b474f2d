/*
 * Lists the catalog's items in the order in which they are published. `assembleCatalog` maps each
 * entry to an item and derives its file names from the id, so a new entry also needs its icon, its
 * markdown in both languages and a description. Whether an entry has a harness decides which kind
 * of instructions it gets.
 */
import type { Translated } from './guide-language';
import type { ITEM_DESCRIPTIONS } from './item-descriptions';

/** One item of the catalog, without its texts. */
export interface CatalogEntry {
  /**
   * Typed by the description table, so an entry without a description does not compile. It must be
   * unique across both lists, or the parser rejects the whole catalog.
   */
  id: keyof typeof ITEM_DESCRIPTIONS;
  /**
   * A plain string serves both languages.
   */
  name: string | Translated;
  /**
   * Left out, it is published as an empty list.
   */
  tags?: string[];
  /** The installer's name for the agent. An entry without it shows its guide. */
  harness?: string;
  overseas?: 'default' | 'optional';
  /**
   * Only `true` is allowed in these flags. `flag && {...}` then gives an object or undefined,
   * never `false`, which the parser would refuse for an optional field.
   */
  monochrome?: true;
  hasDetailIcon?: true;
  /** The entry has its own installer requests in `requests/`. */
  hasOwnRequests?: true;
  /** Labels by guide id, for an entry with several guides. */
  guides?: Record<string, Translated>;
}

/**
 * Shared by the `mcp` item and the `mcp` guide of `marlbeck`.
 */
const MCP_INTEGRATION = { en: 'MCP Integration', zh: 'MCP 接入' };

/**
 * The harness may differ from the id, as `claude` does for `claude-code`. An entry must not have
 * both a harness and guides, since the parser rejects that.
 */
export const MAINSTREAM_ENTRIES: CatalogEntry[] = [
  {
    id: 'codex',
    name: 'Codex',
    tags: ['Plugin'],
    harness: 'codex',
    overseas: 'default',
    hasDetailIcon: true,
  },
  { id: 'claude-code', name: 'Claude Code', tags: ['Plugin'], harness: 'claude', overseas: 'default' },
  { id: 'pindle', name: { en: 'Pindle Work', zh: 'Pindle工作' }, tags: ['MCP'] },
  { id: 'qoder', name: 'Qoder', tags: ['Plugin'], harness: 'qoder', hasOwnRequests: true },
  { id: 'codebuddy', name: 'CodeBuddy', tags: ['Plugin'], harness: 'codebuddy', hasOwnRequests: true },
  { id: 'workbuddy', name: 'WorkBuddy', tags: ['MCP'] },
  { id: 'mosk', name: 'MOSK', tags: ['Hook', 'MCP'], harness: 'mosk' },
  { id: 'cursor', name: 'Cursor', tags: ['Plugin', 'Memory'], harness: 'cursor', overseas: 'optional' },
  { id: 'openclaw', name: 'OpenClaw', tags: ['Plugin'], overseas: 'optional' },
  { id: 'hermes', name: 'Hermes Agent', tags: ['Provider'], overseas: 'optional' },
  { id: 'opencode', name: 'OpenCode', tags: ['Plugin'], harness: 'opencode', overseas: 'optional' },
  { id: 'deepseek-harness', name: 'DeepSeek Harness', tags: ['Plugin'], harness: 'dsh', monochrome: true },
  {
    id: 'marlbeck',
    name: 'Marlbeck',
    tags: ['MemoryManager', 'MCP'],
    monochrome: true,
    guides: {
      'memory-manager': { en: 'MemoryManager Integration', zh: 'MemoryManager 接入' },
      mcp: MCP_INTEGRATION,
    },
  },
  { id: 'pi', name: 'pi', tags: ['Plugin'], harness: 'pi', monochrome: true, overseas: 'optional' },
  { id: 'zcode', name: 'ZCode', tags: ['Hook', 'MCP'], harness: 'zcode', monochrome: true },
  { id: 'kimi-code', name: 'Kimi Code', tags: ['Plugin'], harness: 'kimicode', monochrome: true },
];

/**
 * No entry here has a harness, so all are shown as guides. For `cli`, `human` comes first and so
 * is the default text.
 */
export const CUSTOM_ENTRIES: CatalogEntry[] = [
  { id: 'mcp', name: MCP_INTEGRATION, monochrome: true },
  {
    id: 'cli',
    name: { en: 'CLI Integration', zh: 'CLI 接入' },
    monochrome: true,
    guides: {
      human: { en: 'Manual terminal installation', zh: '手动终端安装' },
      agent: { en: 'Install via AI Agent', zh: '通过 AI Agent 安装' },
    },
  },
  { id: 'api', name: { en: 'API Integration', zh: 'API 接入' }, monochrome: true },
  { id: 'sdk', name: { en: 'SDK Integration', zh: 'SDK 接入' }, monochrome: true },
];
