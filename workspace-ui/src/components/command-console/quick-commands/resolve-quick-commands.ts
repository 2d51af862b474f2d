/*
 * Combines presets and catalogue entries into the single objects that the quick command views
 * draw, in the order of the presets.
 */
import type { CommandListEntry, QuickCommand } from '../command-list-entry';

export type ResolvedQuickCommand = CommandListEntry & QuickCommand;

export interface QuickCommandListProps {
  presets: readonly ResolvedQuickCommand[];
  disabled: boolean;
  onPick(preset: ResolvedQuickCommand): void;
}

/** Joins presets with their catalogue entries. Unknown and repeated names are dropped. */
export function resolveQuickCommands(
  presets: readonly QuickCommand[],
  commands: readonly CommandListEntry[],
): ResolvedQuickCommand[] {
  return presets.flatMap((preset, index) => {
    const command = commands.find(({ name }) => name === preset.name);
    const isFirst = presets.findIndex(({ name }) => name === preset.name) === index;
    // The preset is spread last, so its fields win over catalogue fields with the same name.
    return command && isFirst ? [{ ...command, ...preset }] : [];
  });
}
