import type {
  CommandGroup,
  CommandListEntry,
} from '@workspace-ui/components/command-console/command-list-entry';
import type { CommandContent } from '@workspace-ui/components/command-console/command-record';
import type { CommandContext, CommandFiles } from '../files/command-context';

export interface HostCommand extends CommandListEntry {
  execute(argumentText: string, signal: AbortSignal): Promise<CommandContent>;
}

/** How a host adapts the command mode. */
export interface CommandOptions
  extends Pick<CommandContext, 'choosePackFile' | 'onPackImported' | 'onMoved'> {
  hostCommands?: readonly HostCommand[];
  hostCommandGroups?: readonly CommandGroup[];
  allowAdminCommands?: boolean;
  /** Return false to hide and refuse a command. */
  allowCommand?(name: string): boolean;
  /** Opens the host's own upload page for a local `add-resource` source. */
  onOpenLocalResourceImport?(): void;
  files?: CommandFiles;
  preserveHistoryOnNewSession?: boolean;
}

export const isCommandAllowed = (
  { name, admin }: { name: string; admin?: boolean },
  options: CommandOptions,
): boolean => (!admin || options.allowAdminCommands === true) && options.allowCommand?.(name) !== false;
