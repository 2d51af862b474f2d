import { basename } from 'node:path';
import type { FileWalk } from '@main/shared/agent-files/file-walk';

/** Where a machine has files. Paths begin at the home directory, or at each folder in `eachIn`. */
export interface MemoryPlace {
  /** Files themselves, or with `walk` the folders that hold them. */
  paths: string[];
  walk?: FileWalk;
  /** The first so many files of all paths together. */
  limit?: number;
  eachIn?: { folder: string; first?: number; withLinks?: boolean };
}

/** A place of one agent, and how the interface names what is there. */
export interface MemorySource extends MemoryPlace {
  agentId: string;
  agentName: string;
  assetModule: 'memories' | 'instructions' | 'soul' | 'rules' | 'playbooks' | 'workflows';
  /** Chinese, in the English interface too. */
  categoryLabel: string;
  /** The group in which files are shown; it may be named after their folder in `eachIn`. */
  project: string | ((folder: string) => string);
  label: string | ((filePath: string) => string);
  scope: 'global' | 'auto' | 'project';
  /** What is different on other machines. */
  onRemote?: Partial<MemorySource>;
  isOnlyRemote?: boolean;
}

export type MemoryCandidate = Pick<
  MemorySource,
  'agentId' | 'agentName' | 'assetModule' | 'categoryLabel' | 'scope'
> & { filePath: string; label: string; project: string };

export function makeCandidate(source: MemorySource, filePath: string, folder: string): MemoryCandidate {
  const { agentId, agentName, assetModule, categoryLabel, label, project, scope } = source;
  return {
    agentId,
    agentName,
    assetModule,
    categoryLabel,
    filePath,
    label: typeof label === 'string' ? label : label(filePath),
    project: typeof project === 'string' ? project : project(folder),
    scope,
  };
}

/** A file that defines a command is called like the command. */
export function formatSlashCommandLabel(filePath: string): string {
  const fileName = basename(filePath);
  const command = fileName.replace(/\.(md|txt)$/i, '').trim();
  return command ? `/${command}` : fileName;
}
