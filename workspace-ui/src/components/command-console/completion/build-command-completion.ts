/*
 * Combines what the typed text could still become with what it already holds. The query's matches
 * are cut into labelled sections, and the sections are flattened again into one option list, so
 * that an index into `options` follows the order in which the sections are drawn. Everything is
 * derived from the arguments, and nothing is kept between calls.
 */
import type { CommandGroup, CommandListEntry } from '../command-list-entry';
import { buildPaletteQuery, type PaletteQuery } from './build-palette-query';
import { type CommandPrefixMatch, matchCommandPrefix } from './match-command-prefix';

interface SuggestionSection {
  group: CommandGroup;
  commands: CommandListEntry[];
}

export interface CommandCompletion {
  query: PaletteQuery;
  suggestions: readonly SuggestionSection[];
  /** The commands of all sections, in display order. */
  options: readonly CommandListEntry[];
  /** The command that the text already holds. */
  activeInput?: CommandPrefixMatch;
  showSuggestions: boolean;
}

export function buildCommandCompletion(
  text: string,
  enabled: boolean,
  commands: readonly CommandListEntry[],
  groups: readonly CommandGroup[],
  requestedScope?: string,
): CommandCompletion {
  const query = buildPaletteQuery(text, commands);
  const suggestions = groupSuggestions(enabled ? query.matches : [], groups, query.keyword !== '');
  // An undefined scope is ruled out first, or else an empty query would count as requested
  // whenever no scope was requested.
  const isRequested = query.scope !== undefined && query.scope === requestedScope;
  return {
    query,
    suggestions,
    options: suggestions.flatMap((section) => section.commands),
    activeInput: query.automatic ? undefined : matchCommandPrefix(text, commands),
    showSuggestions: enabled && (query.automatic === true || isRequested),
  };
}

/** With a keyword the rank order wins, so a group can appear twice. Without one, the group order wins. */
function groupSuggestions(
  matches: readonly CommandListEntry[],
  groups: readonly CommandGroup[],
  hasKeyword: boolean,
): SuggestionSection[] {
  const keyOf = ({ group = '' }: CommandListEntry) => group;
  // Undeclared groups follow the declared ones in the order of their first match. With groups `a`,
  // `b` and matches in `x`, `a`, the keys are `a`, `b`, `x`, `a`, and `indexOf` takes the first
  // hit.
  const keys = [...groups.map(({ key }) => key), ...matches.map(keyOf)];
  const ordered = hasKeyword
    ? matches
    : matches.toSorted((a, b) => keys.indexOf(keyOf(a)) - keys.indexOf(keyOf(b)));
  const sections: SuggestionSection[] = [];
  for (const command of ordered) {
    const key = keyOf(command);
    const last = sections.at(-1);
    if (last?.group.key === key) last.commands.push(command);
    else
      sections.push({
        group: groups.find((group) => group.key === key) ?? { key, label: key },
        commands: [command],
      });
  }
  return sections;
}
