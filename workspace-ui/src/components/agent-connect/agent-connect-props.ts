import type { ComponentPropsWithoutRef, ReactNode } from 'react';
import type { AgentConnectTabId } from './catalog/agent-connect-catalog';
import type { GuideSettings } from './guides/guide-addresses';

/** A third tab, whose content and state belong to the host. */
export interface AgentConnectApplicationTab {
  content: ReactNode;
  badge?: ReactNode;
  active?: boolean;
  onSelect(): void;
}

export interface AgentConnectProps
  extends Omit<ComponentPropsWithoutRef<'div'>, 'children' | 'onCopy' | 'onSelect'> {
  /** Gives the addresses of the documentation site and the hosted service. */
  product: GuideSettings;
  /** Shown masked, copied whole. */
  apiKey: string;
  /** Defaults to the hosted service. */
  baseUrl?: string;
  /** Uses the pre-launch gateway in place of `baseUrl`. */
  isPrelaunch?: boolean;
  isEnterprise?: boolean;
  agreementUrl?: string;
  /** True tags every service outside China, false none. By default the catalog decides. */
  showOverseasTag?: boolean;
  activeTabId?: AgentConnectTabId;
  selectedId?: string;
  /** Replaces the list and the detail, as well as the loading and error views. */
  agentPanelPlaceholder?: ReactNode;
  applicationTab?: AgentConnectApplicationTab;
  onTabChange?(tabId: AgentConnectTabId): void;
  onSelect?(item: { id: string; name: string }): void;
  onCopy?(text: string): void;
}
