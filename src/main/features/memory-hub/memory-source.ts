import { basename } from 'node:path';
import type { FileWalk } from '@main/shared/agent-files/file-walk';

/** A location of memory files. Paths are relative to the home directory, or to each folder in `eachIn`. */
export interface MemoryPlace {
  /** File paths or, when `walk` is set, folders to search. */
  paths: string[];
  walk?: FileWalk;
  eachIn?: { folder: string; withLinks?: boolean };
}

/** Ends the search of a place that turns out to be something else, such as a link to a source tree. */
export const MAX_FILES_IN_PLACE = 5000;

/** One agent's memory location, with the labels that the interface shows for it. */
export interface MemorySource extends MemoryPlace {
  agentId: string;
  agentName: string;
  assetModule: 'memories' | 'instructions' | 'soul' | 'rules' | 'playbooks' | 'workflows';
  /** Chinese, in the English interface too. */
  categoryLabel: string;
  /** Returns the group in which a file is shown. `folder` is the file's folder in `eachIn`, if any. */
  project: (folder: string) => string;
  label: (filePath: string) => string;
  scope: 'global' | 'auto' | 'project';
  /** Overrides for remote machines. */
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
    label: label(filePath),
    project: project(folder),
    scope,
  };
}

/** Labels a command file with the name of its slash command. */
export function formatSlashCommandLabel(filePath: string): string {
  const fileName = basename(filePath);
  const command = fileName.replace(/\.(md|txt)$/i, '').trim();
  return command ? `/${command}` : fileName;
}
