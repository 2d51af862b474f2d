/*
 * Draws the title, the tab strip and the panels below it. The two agent tabs share one panel,
 * filled by `children`, while the optional application tab has its own panel and is controlled by
 * the host. A chosen tab goes through `select`, which sends it either to the host or to
 * `onTabChange`; the active tab then comes back through the props.
 */
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { TabStrip, type TabStripItem } from '@workspace-ui/components/tab-strip/tab-strip';
import { translate } from '@workspace-ui/i18n/translate';
import type { ReactNode } from 'react';
import type { AgentConnectApplicationTab } from '../agent-connect-props';
import type { AgentConnectTabId } from '../catalog/agent-connect-catalog';

interface AgentConnectTabsProps {
  id: string;
  tab: AgentConnectTabId;
  applicationTab?: AgentConnectApplicationTab;
  /** The panel of the two agent tabs. */
  children: ReactNode;
  onTabChange(tab: AgentConnectTabId): void;
}

type TabKey = AgentConnectTabId | 'application';

/** The view's title and tabs, with their panels. */
export function AgentConnectTabs({ id, tab, applicationTab, children, onTabChange }: AgentConnectTabsProps) {
  const emit = useEmitEvent();
  const title = translate('connection_agent', '连接 Agent');
  // Both agent tabs name this panel, since choosing between them changes its content and not the
  // panel.
  const panelId = `${id}-panel`;
  const applicationPanelId = `${id}-application-panel`;
  const tabs: TabStripItem<TabKey>[] = [
    { key: 'mainstream', label: translate('access_to_mainstream_agents', '接入主流 Agent'), panelId },
    { key: 'custom', label: translate('developing_your_own_agent', '开发自己的 Agent'), panelId },
  ];
  // Added last, and only when the host supplies the tab.
  if (applicationTab) {
    tabs.push({
      key: 'application',
      label: translate('connect_apps', '接入应用'),
      badge: applicationTab.badge,
      className: 'kx-agent-connect__tab--application',
      panelId: applicationPanelId,
    });
  }

  // The application tab goes to the host alone: no event is sent and `tab` keeps the last agent
  // tab. Choosing the current agent tab again still calls `onTabChange`, but reports no change.
  const select = (key: TabKey) => {
    if (key === 'application') return applicationTab?.onSelect();
    if (key !== tab) emit('agent_connect_tab_change');
    onTabChange(key);
  };

  // The panels are switched with `hidden` and stay mounted, so state inside the agent panel
  // survives a visit to the application tab. The labels rely on tab ids made of the strip's id and
  // the key: with the id 'x', the custom tab is 'x-tab-custom'.
  return (
    <div className="kx-agent-connect__canvas">
      <div className="kx-agent-connect__header">
        <h2 className="kx-agent-connect__title">{title}</h2>
        <TabStrip
          id={`${id}-tab`}
          label={title}
          items={tabs}
          activeKey={applicationTab?.active ? 'application' : tab}
          className="kx-agent-connect__tabs"
          tabClassName="kx-agent-connect__tab"
          onChange={select}
        />
      </div>
      <div id={panelId} role="tabpanel" aria-labelledby={`${id}-tab-${tab}`} hidden={applicationTab?.active}>
        {children}
      </div>
      {applicationTab && (
        <div
          id={applicationPanelId}
          role="tabpanel"
          aria-labelledby={`${id}-tab-application`}
          hidden={!applicationTab.active}
        >
          {applicationTab.content}
        </div>
      )}
    </div>
  );
}
