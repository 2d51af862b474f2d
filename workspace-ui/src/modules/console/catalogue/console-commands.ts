import type { CommandName } from '../texts/command-summaries';
import type { CommandSpec } from './command-spec';
import { COMPILE_COMMANDS } from './compile-commands';
import { FILESYSTEM_COMMANDS } from './filesystem-commands';
import { IMPORT_COMMANDS } from './import-commands';
import { PRIVACY_COMMANDS } from './privacy-commands';
import { SEARCH_COMMANDS } from './search-commands';
import { SESSION_COMMANDS } from './session-commands';
import { STATUS_COMMANDS } from './status-commands';
import { TRANSFER_COMMANDS } from './transfer-commands';

/** Every built-in command. Each mirrors one command of the `kx` tool. */
export const ConsoleCommands: readonly CommandSpec[] = [
  { name: 'help' },
  { name: 'clear' },
  ...IMPORT_COMMANDS,
  ...COMPILE_COMMANDS,
  ...FILESYSTEM_COMMANDS,
  ...SEARCH_COMMANDS,
  ...PRIVACY_COMMANDS,
  ...SESSION_COMMANDS,
  ...TRANSFER_COMMANDS,
  ...STATUS_COMMANDS,
];

/** The order in which help and the palette list commands. A command may be in two groups. */
export const COMMAND_GROUPS = [
  {
    key: 'core',
    commands: [
      'add-resource',
      'add-skill',
      'compile create',
      'compile',
      'find',
      'read',
      'write',
      'add-memory',
    ],
  },
  { key: 'filesystem', commands: ['ls', 'tree', 'mkdir', 'rm', 'mv', 'stat', 'cp'] },
  { key: 'search', commands: ['find', 'search', 'grep', 'glob', 'abstract', 'overview', 'read'] },
  { key: 'transfer', commands: ['get', 'import', 'export', 'backup', 'restore'] },
  {
    key: 'session',
    commands: [
      'session new',
      'session list',
      'session get',
      'session get-session-context',
      'session get-session-archive',
      'session delete',
      'session add-message',
      'session add-messages',
      'session commit',
      'session config set',
    ],
  },
  { key: 'privacy', commands: ['privacy fields', 'privacy scan'] },
  {
    key: 'status',
    commands: ['help', 'health', 'status', 'task list', 'task status', 'task cancel', 'clear'],
  },
] as const satisfies readonly { key: string; commands: readonly CommandName[] }[];
