/*
 * Shows the agent connect guides in an antd drawer at the end of the action bar's flow. The parent
 * owns `open` and changes it through `onClose`; the guides themselves are loaded lazily inside the
 * body. It is the default export because the action bar imports it dynamically.
 */
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { useUiLocale } from '@ui-base/language/locale-context';
import { useOpenExposure } from '@workspace-ui/analytics/use-exposure-event';
import type { AgentConnectProps } from '@workspace-ui/components/agent-connect/agent-connect-props';
import { loadAgentConnect } from '@workspace-ui/components/agent-connect/load-agent-connect';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { Drawer } from 'antd';
import type { ActionBarLabels } from './action-bar-labels';

export interface AgentConnectDrawerProps {
  id: string;
  open: boolean;
  labels: ActionBarLabels;
  agentConnect: AgentConnectProps;
  onClose(): void;
}

const WIDTH = 480;

/** antd's drawer traps the focus, gives it back, closes on Escape and locks the page's scrolling. */
export default function AgentConnectDrawer({
  id,
  open,
  labels,
  agentConnect,
  onClose,
}: AgentConnectDrawerProps) {
  const locale = useUiLocale();
  const exposureRef = useOpenExposure('file_browser_agent_connect_drawer_show', open);
  // Registers the drawer as an escape layer while it is open, beside antd's own handling of the
  // key.
  useEscapeLayer(open);
  // `destroyOnHidden` unmounts the guides after closing, so their local state starts afresh at the
  // next opening. The body sets `lang` itself because antd renders a drawer in a portal, outside
  // the bar's element.
  return (
    <Drawer
      id={id}
      open={open}
      title={labels.connectAgent}
      size={WIDTH}
      rootClassName="kx-drawer kx-file-browser-action-bar__drawer"
      closable={{
        placement: 'end',
        closeIcon: <RemoveIcon width={16} height={16} />,
        'aria-label': labels.close,
      }}
      destroyOnHidden
      onClose={onClose}
    >
      <div ref={exposureRef} lang={locale} className="kx-drawer__body">
        <LazyComponent load={loadAgentConnect} contentProps={agentConnect} />
      </div>
    </Drawer>
  );
}
