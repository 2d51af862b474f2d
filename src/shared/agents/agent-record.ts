/**
 * An agent's record has two parts, because the page loads only the profile. An agent without logs or skills
 * says 'none', so that one whose folders were forgotten doesn't compile.
 */

/** How the interface shows an agent. */
export interface AgentProfile {
  name: string;
  /** The name that is shown with its memories and skills, if it is another one. */
  assetOwner?: string;
  /** The name of an image in `renderer/components/icons/agents`. A black one is inverted in the dark theme. */
  mark: { image: string; isBlack: boolean } | 'product-logo';
  activityStrategy: ActivityStrategyId;
  /** The labels that differ from those of most memory plug-ins. */
  hooks: Partial<AgentHookSpec> | 'usual';
  /** The modules that have a tab of their own, beside the memories that all agents have. */
  assetModules: readonly AssetModuleRecord[] | 'none';
  /**
   * The prefix that the agent's memory plug-in adds to a session id, and then those of older plug-ins, under
   * which the server may still hold a session.
   */
  sessionIdPrefixes: readonly [current: string, ...older: string[]] | 'none';
}

/** How the product's memory works inside an agent, and so how its sessions are drawn. */
export type ActivityStrategyId = 'hook-plugin' | 'in-process-plugin' | 'hollowmere-daemon';

/** The labels for the hooks of an agent's memory plug-in. "{id}" stands for the server's session id. */
export interface AgentHookSpec {
  sessionStartHook: string;
  sessionStartApi: string;
  recallHook: string;
  recallApi: string;
  captureHook: string;
  captureApi: string;
  commitHook: string;
  commitApi: string;
}

/** A group of files specific to one kind of agent. */
export type ExclusiveModuleId = 'instructions' | 'rules' | 'soul' | 'playbooks' | 'workflows';

export interface AssetModuleLabels {
  labelZh: string;
  labelEn: string;
  shortLabelZh: string;
  shortLabelEn: string;
}

/** Labels are needed only where they differ from the module's usual ones. */
export interface AssetModuleRecord extends Partial<AssetModuleLabels> {
  id: ExclusiveModuleId;
  /** Shows the tab even when there are no files. */
  alwaysShowTab: boolean;
  benefitZh: string;
  benefitEn: string;
  /** The paths that are scanned, for display only. */
  scannedPathsHint: readonly string[];
}

/**
 * Where an agent is on a machine, and what it stores there. Paths are relative to the home directory, or start
 * with "~" or "/".
 */
export interface AgentPlaces {
  /** Folders with one file for each session. Databases and the like need a scan of their own. */
  logFolders: readonly LogFolder[] | 'own-scan' | 'none';
  memories: readonly MemoryPlace[] | 'none';
  skillFolders: readonly string[] | 'none';
  /** Folders outside the usual PATH in which the agent's programs are installed. */
  toolFolders: ToolFolders | 'none';
  /** How the agent and the product's integration in it are found. */
  integration: AgentIntegration | 'none';
}

export interface LogFolder {
  path: string;
  /** How many levels of folders below it are searched. */
  depth: number;
  /** Matches a log's path below the folder, including the leading "/". It must be valid in Python too. */
  logs: RegExp;
  skippedFolder?: string;
}

/** Text files that an agent reads or writes. */
export type MemoryPlace = MemoryFiles | MemoryFolders;

/** The labels that the interface shows for these files. */
interface MemoryLabels {
  module: 'memories' | ExclusiveModuleId;
  /** Chinese, in the English interface too. */
  category: string;
  /**
   * The group in which the files are shown. "{folder}" stands for the name of the folder in `eachIn`, and
   * "{project}" or "{short project}" for the path of the project after which the agent named it.
   */
  project: string;
  /** Replaces the agent's name. */
  agentName?: string;
  /** Looks for the files in every subfolder of this folder. */
  eachIn?: { folder: string; withLinks?: boolean };
  isOnlyRemote?: boolean;
}

interface MemoryFiles extends MemoryLabels {
  /** The label of each file, by its path. "{folder}" stands for the name of its folder. */
  files: Readonly<Record<string, string>>;
}

export interface MemoryFolders extends MemoryLabels {
  folders: readonly string[];
  depth: number;
  skippedFolder?: string;
  /** Labels each file with the name of its slash command. */
  hasCommands?: boolean;
  scope?: 'project';
  /** Overrides for remote machines. */
  onRemote?: Partial<MemoryFolders>;
}

export interface ToolFolders {
  /** On macOS and Linux. */
  home: readonly string[];
  macApps: readonly string[];
  windows: readonly string[];
}

/** In these paths, "~" is the home directory of the machine that is searched. */
export interface AgentIntegration {
  initials: string;
  description: string;
  kind: 'cli' | 'native' | 'plugin' | 'mcp';
  installMode: 'cli' | 'installer' | 'manual';
  /** The agent's name in the install script, if it isn't the id. */
  installerHarness?: string;
  /** A command for the user to run; we never run it. */
  manualCommand?: string;
  supportsHook: boolean;
  supportsMcp: boolean;
  /** Names to look for on the PATH; the installer needs one of them. */
  commands: string[];
  /** A program whose path has one of these suffixes belongs to another agent. */
  excludeCommandSuffixes?: string[];
  binaryPaths: string[];
  appPaths: string[];
  /** The first path is displayed. For some agents it also receives our MCP server entry. */
  configPaths: [string, ...string[]];
  /** Directories that may outlive an uninstalled agent. */
  detectPaths: string[];
  /** Files and directories that mention the product once it is integrated. */
  hookInspectPaths: string[];
  mcpInspectPaths: string[];
  pluginInspectPaths: string[];
}
