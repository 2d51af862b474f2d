/*
 * Shows a catalogue of items as tabs, with a list beside the instructions for the selected item.
 * The loading state yields a catalogue only when it is ready; until then, or when the current tab
 * has nothing to select, a status view takes the place of the list. The selection hook turns
 * catalogue, tab and item id into the item and guide to show, and clicks go back through it before
 * the caller hears of them. Tab and item can each be controlled by the caller or left to local
 * state.
 */
import './agent-connect-view.css';
import { classNames } from '@ui-base/text/class-names';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { useId, useState } from 'react';
import type { AgentConnectProps } from '../agent-connect-props';
import type { AgentConnectItem, AgentConnectTabId } from '../catalog/agent-connect-catalog';
import type { AgentConnectLoadState } from '../catalog/catalog-store';
import { guideAddresses } from '../guides/guide-addresses';
import { AgentConnectDetail } from '../panel/agent-connect-detail';
import { AgentConnectList } from './agent-connect-list';
import { AgentConnectStatusView } from './agent-connect-status-view';
import { AgentConnectTabs } from './agent-connect-tabs';
import { useAgentConnectSelection } from './use-agent-connect-selection';
import { withOverseasTag } from './with-overseas-tag';

export interface AgentConnectViewProps extends AgentConnectProps {
  state: AgentConnectLoadState;
  onRetry?(): void;
}

/** Lists the catalog's items beside the instructions of the selected one. */
export function AgentConnectView({
  state,
  product,
  apiKey,
  baseUrl,
  isPrelaunch = false,
  isEnterprise = false,
  agreementUrl,
  showOverseasTag,
  activeTabId,
  selectedId,
  agentPanelPlaceholder,
  applicationTab,
  className,
  onRetry,
  onTabChange,
  onSelect,
  onCopy,
  ...attributes
}: AgentConnectViewProps) {
  const id = useId();
  const emit = useEmitEvent();
  const exposureRef = useExposureEvent('agent_connect_show');
  const [ownTab, setOwnTab] = useState<AgentConnectTabId>('mainstream');
  // A tab given by the caller wins over the local one. changeTab still updates the local one, so a
  // controlled view moves only when the caller passes a new activeTabId.
  const tab = activeTabId ?? ownTab;
  const catalog = state.status === 'ready' ? state.catalog : undefined;
  const { selected, guideId, selectItem, selectGuide } = useAgentConnectSelection(catalog, tab, selectedId);
  const { agentDocs, hostedService, prelaunchService } = guideAddresses(product);

  const changeTab = (next: AgentConnectTabId) => {
    setOwnTab(next);
    onTabChange?.(next);
  };
  // The local choice is stored even when selectedId is given, but selectedId keeps deciding what
  // is shown. The caller gets just the id and name.
  const select = (item: AgentConnectItem) => {
    emit('agent_connect_select');
    selectItem(item.id);
    onSelect?.({ id: item.id, name: item.name });
  };

  // A prelaunch view ignores baseUrl and uses the prelaunch address; otherwise baseUrl wins over
  // the hosted one. The key on the detail remounts it for each new item, so no local state carries
  // over from the previous one.
  const guides =
    catalog && selected ? (
      <div
        className={classNames(
          'kx-agent-connect__layout',
          tab === 'custom' && 'kx-agent-connect__layout--custom',
        )}
      >
        <AgentConnectList
          items={catalog[tab]}
          selectedId={selected.id}
          docsBase={agentDocs}
          onSelect={select}
        />
        <AgentConnectDetail
          key={selected.id}
          selected={withOverseasTag(selected, showOverseasTag)}
          options={{
            installerTemplates: catalog.installerTemplates,
            installerCommand: catalog.installerCommand,
            apiKey,
            baseUrl: isPrelaunch ? prelaunchService : (baseUrl ?? hostedService),
            hostedBaseUrl: hostedService,
            guideId,
            isEnterprise,
          }}
          docsBase={agentDocs}
          agreementUrl={agreementUrl}
          onGuideChange={selectGuide}
          onCopy={onCopy}
        />
      </div>
    ) : (
      <AgentConnectStatusView
        loading={state.status === 'loading'}
        embedded={applicationTab !== undefined}
        tabId={tab}
        onRetry={onRetry}
      />
    );
  // A null placeholder counts as absent here, so the guides are shown.
  const panel = agentPanelPlaceholder ?? guides;

  // An application tab keeps the tab bar on screen even without a catalogue. The ref and class
  // name come after the spread attributes, so those can't replace them.
  return (
    <div {...attributes} ref={exposureRef} className={classNames('kx-agent-connect', className)}>
      {catalog || applicationTab ? (
        <AgentConnectTabs id={id} tab={tab} applicationTab={applicationTab} onTabChange={changeTab}>
          {panel}
        </AgentConnectTabs>
      ) : (
        panel
      )}
    </div>
  );
}
