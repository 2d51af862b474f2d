import { basename, dirname } from 'node:path';
import { AGENTS, type AgentId, placesOf } from '@shared/agents';
import type { MemoryFolders, MemoryPlace } from '@shared/agents/agent-record';
import { formatSlashCommandLabel, type MemorySource } from './memory-source';

const TEXTS = '\\.(md|mdc|txt)$';
const HIDDEN = '^(node_modules$|\\.(?!(claude|cursor)$))';

/** The placeholders in a record's labels, filled in with the name of the folder that holds the files. */
const PLACEHOLDERS: Readonly<Record<string, (folder: string) => string>> = {
  '{folder}': (folder) => folder,
  '{project}': projectOfFolder,
  '{short project}': shortProjectOfFolder,
};

/** The memory and instruction files that coding agents store in a home directory. */
export const AGENT_MEMORIES: readonly MemorySource[] = placesOf('memories').flatMap(([agentId, places]) =>
  places.flatMap((place) => sourcesOf(agentId, place)),
);

function sourcesOf(agentId: AgentId, place: MemoryPlace): MemorySource[] {
  if ('files' in place) {
    return Object.entries(place.files).map(([path, label]) => ({
      ...describePlace(agentId, place),
      paths: [path],
      label: (filePath) => fillIn(label, basename(dirname(filePath))),
      scope: 'global',
    }));
  }
  return place.folders.map((folder) => folderSource(agentId, place, folder));
}

function folderSource(agentId: AgentId, place: MemoryFolders, path: string): MemorySource {
  const { module, depth, scope, skippedFolder, hasCommands, onRemote } = place;
  return {
    ...describePlace(agentId, place),
    paths: [path],
    walk: { depth, takes: TEXTS, skips: skippedFolder ? `^${skippedFolder}$|${HIDDEN}` : HIDDEN },
    label: hasCommands ? formatSlashCommandLabel : (filePath) => basename(filePath),
    // Agents write their memories themselves, people the rest.
    scope: scope ?? (module === 'memories' ? 'auto' : 'global'),
    onRemote: onRemote && folderSource(agentId, { ...place, ...onRemote, onRemote: undefined }, path),
  };
}

function describePlace(
  agentId: AgentId,
  { module, category, project, agentName, eachIn, isOnlyRemote }: MemoryPlace,
) {
  const { name, assetOwner = name } = AGENTS[agentId];
  return {
    agentId,
    agentName: agentName ?? assetOwner,
    assetModule: module,
    categoryLabel: category,
    project: (folder: string) => fillIn(project, folder),
    eachIn,
    isOnlyRemote,
  };
}

function fillIn(label: string, folder: string): string {
  return label.replace(/\{[a-z ]+\}/g, (name) => PLACEHOLDERS[name]?.(folder) ?? name);
}

/** The folder is named after the project's path, with "-" for every separator and for a drive's colon. */
function projectOfFolder(folder: string): string {
  return folder.replace(/^-|^([a-z])--/i, (_, drive) => (drive ? `${drive}:/` : '')).replaceAll('-', '/');
}

function shortProjectOfFolder(folder: string): string {
  const path = projectOfFolder(folder).replace(/^\/+|\/+$/g, '');
  return path.slice(-36) || folder;
}
