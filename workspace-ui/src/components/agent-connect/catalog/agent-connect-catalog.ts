export type AgentConnectTabId = 'mainstream' | 'custom';

export interface AgentConnectIconAsset {
  /** The name of a picture on the documentation site. */
  file: string;
  /** The picture is drawn in the colour of the surrounding text. */
  monochrome?: boolean;
}

export interface AgentConnectGuide {
  id: string;
  label: string;
  markdown: string;
}

export interface AgentConnectItem {
  id: string;
  name: string;
  icon: AgentConnectIconAsset;
  detailIcon?: AgentConnectIconAsset;
  description: string;
  markdown: string;
  /** When present, the item shows the installer command instead of its markdown. */
  installerHarness?: string;
  installerInstructions?: { personal: string; enterprise: string };
  tags: string[];
  /** The item is a service outside China. An 'optional' one is tagged only when the host asks for it. */
  overseas?: 'default' | 'optional';
  guides: AgentConnectGuide[];
}

export interface InstallerTemplates {
  installerInstructions: string;
  enterpriseInstallerInstructions: string;
}

export interface AgentConnectCatalog extends Record<AgentConnectTabId, AgentConnectItem[]> {
  version: 1;
  installerCommand: string;
  installerTemplates: InstallerTemplates;
}

/** The default selection of each tab. Every catalog has these items. */
export const DEFAULT_AGENT_CONNECT_ITEMS = { mainstream: 'codex', custom: 'mcp' } as const;
