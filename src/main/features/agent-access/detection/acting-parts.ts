import { fieldsOf, isRecord, parseJson } from '@shared/untyped-input';

/** The parts of a settings file that an agent acts on. The remote probe gets the same table. */
export type ActingParts =
  /** Paths of members in a JSON file; "*" stands for any name. Members that are `false` don't count. */
  | { members: string[][] }
  /** Tables of a TOML file, with those inside them. An empty name stands for the lines above the first table. */
  | { tables: string[]; exceptTable: string };

/**
 * Elsewhere in these files, the product's name is no sign of its integration: a project's folder may have it, and a
 * removed plug-in leaves it behind.
 */
export const ACTING_PARTS: Readonly<Record<string, ActingParts>> = {
  '~/.claude.json': { members: [['mcpServers'], ['projects', '*', 'mcpServers']] },
  '~/.claude/settings.json': { members: [['hooks'], ['mcpServers'], ['enabledPlugins']] },
  '~/.codex/config.toml': { tables: ['', 'mcp_servers', 'plugins', 'hooks'], exceptTable: 'hooks.state' },
};

/** Returns the whole text if it is JSON that can't be parsed. */
export function actingText(text: string, parts: ActingParts): string {
  if ('tables' in parts) return textOfTables(text, parts.tables, parts.exceptTable);
  const document = parseJson(text);
  if (!isRecord(document)) return text;
  const found = parts.members.flatMap((path) => membersAt(document, path));
  return JSON.stringify(found, (_, value) => (value === false ? undefined : value));
}

function membersAt(value: unknown, [name, ...rest]: string[]): unknown[] {
  if (name === undefined) return [value];
  const fields = fieldsOf(value);
  const chosen = name === '*' ? Object.values(fields) : [fields[name]];
  return chosen.flatMap((each) => membersAt(each, rest));
}

function textOfTables(text: string, tables: string[], exceptTable: string): string {
  const isIn = (name: string, table: string) => name === table || name.startsWith(`${table}.`);
  let counts = tables.includes('');
  return text
    .split('\n')
    .filter((line) => {
      const header = /^\s*\[+(.+?)\]+\s*(?:#.*)?$/.exec(line)?.[1];
      const name = header?.replace(/["'\s]/g, '');
      if (name) counts = tables.some((table) => table && isIn(name, table)) && !isIn(name, exceptTable);
      return counts && !line.trimStart().startsWith('#');
    })
    .join('\n');
}
